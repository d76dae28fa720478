import {
  BufferGeometry,
  DoubleSide,
  Group,
  LineBasicMaterial,
  LineLoop,
  Mesh,
  MeshBasicMaterial,
  type Plane,
  PlaneGeometry,
  type Sphere,
  Vector3,
} from 'three';

const color = 0x00ffff;
const corners = [
  [-1, -1],
  [1, -1],
  [1, 1],
  [-1, 1],
].map(([x, y]) => new Vector3(x, y));
const ahead = new Vector3();

/** Shows where a section plane lies, also beside the model. */
export class PlaneMarker extends Group {
  private readonly parts = [
    new LineLoop(new BufferGeometry().setFromPoints(corners), new LineBasicMaterial({ color })),
    new Mesh(
      new PlaneGeometry(2, 2),
      new MeshBasicMaterial({ color, opacity: 0.1, transparent: true, side: DoubleSide, depthWrite: false }),
    ),
  ];

  constructor() {
    super();
    this.add(...this.parts);
  }

  /** `around` holds what is cut. */
  place(plane: Plane, isVisible: boolean, { center, radius }: Sphere): void {
    this.visible = isVisible;
    plane.projectPoint(center, this.position);
    // On the side that is cut away: in the plane itself the cap would hide it in patches.
    this.position.addScaledVector(plane.normal, -radius / 500);
    this.scale.setScalar(1.2 * radius);
    this.lookAt(ahead.copy(this.position).sub(plane.normal));
    this.updateMatrixWorld();
  }

  override dispose(): void {
    this.removeFromParent();
    for (const { geometry, material } of this.parts) {
      geometry.dispose();
      material.dispose();
    }
  }
}
