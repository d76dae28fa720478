import { AmbientLight, type Camera, DirectionalLight, HemisphereLight, type Light, type Scene } from 'three';

// Intensities are shares of a surface's own colour. The renderer counts in physical units, where a matt surface
// returns only 1/π of the light that falls on it.
const share = (intensity: number) => intensity * Math.PI;

const lights: readonly { make: () => Light; position?: [number, number, number] }[] = [
  { make: () => new AmbientLight(0xffffff, share(0.2)) },
  { make: () => new HemisphereLight(0xf0f0f0, 0xf0f0f0, share(0.3)), position: [0, 10, 0] },
  { make: () => new HemisphereLight(0xf0f0f0, 0xf0f0f0, share(0.3)), position: [0, -10, 0] },
  { make: () => new DirectionalLight(0xf0f0f0, share(0.2)), position: [0, 5, 20] },
  { make: () => new DirectionalLight(0xf0f0f0, share(0.16)), position: [-20, 10, -20] },
  { make: () => new DirectionalLight(0xf0f0f0, share(0.16)), position: [20, 10, -20] },
  { make: () => new DirectionalLight(0xf0f0f0, share(0.2)), position: [0, -25, -20] },
];

/** The workspace's light. It stands still in the world, so a turned model shows its shape by its shades. */
export class LightingRig {
  private readonly scene: Scene;
  readonly camera: Camera;

  constructor(scene: Scene, camera: Camera) {
    this.scene = scene;
    this.camera = camera;
  }

  setupLighting(): void {
    for (const { make, position } of lights) {
      const light = make();
      if (position) light.position.set(...position);
      this.scene.add(light);
      light.updateMatrixWorld();
    }
  }
}
