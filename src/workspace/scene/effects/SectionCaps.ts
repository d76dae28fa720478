// Closes what the section planes cut open. Inside a solid a ray from the plane on meets one more of its back faces than
// of its front faces. So the faces that a plane leaves are counted for each pixel, without being seen, and where the
// count isn't zero a large square in the plane is drawn.
import {
  BackSide,
  type BufferGeometry,
  type ColorRepresentation,
  DecrementWrapStencilOp,
  DoubleSide,
  FrontSide,
  Group,
  IncrementWrapStencilOp,
  InstancedMesh,
  LineSegments,
  type Material,
  type Matrix4,
  Mesh,
  MeshBasicMaterial,
  MeshPhongMaterial,
  NotEqualStencilFunc,
  type Plane,
  PlaneGeometry,
  ReplaceStencilOp,
  type Sphere,
  type StencilOp,
  Vector3,
  type WebGLRenderer,
} from 'three';
import { StencilColors } from '../colors.ts';
import { RenderOrder } from '../enums.ts';
import { offset } from '../materials/pens.ts';
import { InstancedLineSegments } from '../merging/InstancedLineSegments.ts';
import { CutLineMaterial, cutLines } from './CutLines.ts';

/** The closed surface of a body, or of a part at all its places. */
export interface Solid {
  geometry: BufferGeometry;
  places?: readonly Matrix4[];
}

/** What gets caps of one colour; without one they take that of their plane. */
export interface CapColor {
  color?: ColorRepresentation;
  solids: readonly Solid[];
}

interface Cap {
  plane: Plane;
  others: readonly Plane[];
  mesh: Mesh<BufferGeometry, Material>;
  /** Around the cut of each body. */
  outline: CutLineMaterial;
}

const onAllOutcomes = (operation: StencilOp) => ({
  stencilWrite: true,
  stencilFunc: NotEqualStencilFunc,
  stencilRef: 0,
  stencilFail: operation,
  stencilZFail: operation,
  stencilZPass: operation,
});
const unseen = { colorWrite: false, depthTest: false, depthWrite: false };
const counts = [
  new MeshBasicMaterial({ side: BackSide, ...unseen, ...onAllOutcomes(IncrementWrapStencilOp) }),
  new MeshBasicMaterial({ side: FrontSide, ...unseen, ...onAllOutcomes(DecrementWrapStencilOp) }),
];
const capLook = new MeshPhongMaterial({
  side: DoubleSide,
  specular: 0x000000,
  ...offset(1, 1),
  ...onAllOutcomes(ReplaceStencilOp),
});

/** The next solid or plane needs a fresh count. */
const clearCount = (renderer: WebGLRenderer) => renderer.clearStencil();

export class SectionCaps extends Group {
  private caps: Cap[] = [];
  /** The lines of each surface. Large ones take a while to make. */
  private readonly lines = new Map<BufferGeometry, BufferGeometry>();
  private intersection = false;
  private readonly middle = new Vector3();

  /** `around` is a sphere around everything that can be cut. */
  build(planes: readonly Plane[], colors: readonly CapColor[], around: Sphere, intersection: boolean): void {
    this.dispose();
    this.middle.copy(around.center);
    this.intersection = intersection;
    this.keepLines(planes.length > 0 ? colors.flatMap(({ solids }) => solids) : []);
    if (planes.length === 0) return;
    const square = new PlaneGeometry(2 * around.radius, 2 * around.radius);
    for (const { color, solids } of colors) {
      const outlined = solids.map(solid => ({ ...solid, geometry: this.linesOf(solid.geometry) }));
      for (const [place, plane] of planes.entries()) {
        const order = this.caps.length;
        for (const count of counts) for (const solid of solids) this.add(counter(solid, count, plane, order));
        const look = capLook.clone();
        look.color.set(color ?? StencilColors[place % StencilColors.length] ?? '');
        const others = planes.filter(other => other !== plane);
        look.clippingPlanes = others.map(other => other.clone());
        const mesh = new Mesh(square, look);
        mesh.renderOrder = order + RenderOrder.ClipCoverRenderGap;
        mesh.onAfterRender = clearCount;
        const outline = new CutLineMaterial();
        outline.clippingPlanes = look.clippingPlanes;
        this.add(mesh, ...outlined.map(solid => outlineOf(solid, outline)));
        this.caps.push({ plane, others, mesh, outline });
      }
    }
    this.follow();
  }

  private linesOf(surface: BufferGeometry): BufferGeometry {
    const lines = this.lines.get(surface) ?? cutLines(surface);
    this.lines.set(surface, lines);
    return lines;
  }

  private keepLines(solids: readonly Solid[]): void {
    const kept = new Set(solids.map(({ geometry }) => geometry));
    for (const [surface, lines] of this.lines) {
      if (kept.has(surface)) continue;
      lines.dispose();
      this.lines.delete(surface);
    }
  }

  /** To be called when the planes have moved. */
  follow(): void {
    for (const { plane, others, mesh, outline } of this.caps) {
      outline.follow(plane);
      plane.projectPoint(this.middle, mesh.position);
      mesh.lookAt(ahead.copy(mesh.position).sub(plane.normal));
      mesh.updateMatrixWorld();
      // A cap ends where another plane cuts it away or, in an intersection, where another one leaves the model whole.
      for (const [i, border] of (mesh.material.clippingPlanes ?? []).entries()) {
        border.copy(others[i] ?? border);
        if (this.intersection) border.negate();
      }
    }
  }

  override dispose(): void {
    for (const object of this.children as Mesh<BufferGeometry, Material>[]) {
      object.material.dispose();
      if (object instanceof InstancedMesh || object instanceof InstancedLineSegments) object.dispose();
    }
    this.caps[0]?.mesh.geometry.dispose();
    this.caps = [];
    this.clear();
  }
}

const ahead = new Vector3();

function counter({ geometry, places }: Solid, count: Material, plane: Plane, order: number): Mesh {
  const look = count.clone();
  look.clippingPlanes = [plane];
  const mesh = places
    ? placedAt(places, new InstancedMesh(geometry, look, places.length))
    : new Mesh(geometry, look);
  mesh.renderOrder = order + RenderOrder.ClipStencilRenderGap;
  return mesh;
}

function outlineOf({ geometry, places }: Solid, look: CutLineMaterial): LineSegments {
  const outline = places
    ? placedAt(places, new InstancedLineSegments(geometry, look, places.length))
    : new LineSegments(geometry, look);
  outline.frustumCulled = false;
  return outline;
}

function placedAt<T extends InstancedMesh | InstancedLineSegments>(places: readonly Matrix4[], object: T): T {
  for (const [slot, place] of places.entries()) object.setMatrixAt(slot, place);
  return object;
}
