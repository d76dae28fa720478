import {
  type Camera,
  Color,
  type Group,
  Mesh,
  type Object3D,
  Scene,
  Vector2,
  type WebGLRenderer,
  WebGLRenderTarget,
} from 'three';
import { Colors } from '../colors.ts';
import { LightingRig } from '../LightingRig.ts';
import { PictureCover } from './PictureCover.ts';

/** In pixels of the screen. */
const thickness = 3;

/** For faces that have an outline but aren't seen themselves. */
export const outlineLayer = 1;

/**
 * Draws a line around what the user has selected in a panel, also where something stands before it: he then finds a bolt
 * in an assembly. What is selected is drawn once more, apart, and the line runs where that picture ends.
 */
export class SelectionOutline {
  /** True if the user has selected it in a panel. */
  isShown = false;
  /** Not called yet: for a list that points out its rows before they are selected. */
  highlighted: Object3D | null = null;
  private readonly selected: Group;
  private readonly shapes = new WebGLRenderTarget(1, 1, { depthBuffer: false, samples: 4 });
  private readonly stage = bareScene();
  private readonly lights: readonly Object3D[];
  private readonly line = new LineAround(this.shapes);
  private readonly size = new Vector2();

  constructor(selected: Group, camera: Camera) {
    this.selected = selected;
    // With other lights than the scene's, the renderer would compile another program for each material.
    new LightingRig(this.stage, camera).setupLighting();
    this.lights = this.stage.children;
  }

  /** Draws over the frame that is there already. */
  draw(renderer: WebGLRenderer, camera: Camera): void {
    const { OUTLINE, HIGHLIGHT_OUTLINE } = Colors.GENERAL;
    if (this.isShown) this.drawAround(this.selected, OUTLINE, renderer, camera);
    if (this.highlighted) this.drawAround(this.highlighted, HIGHLIGHT_OUTLINE, renderer, camera);
  }

  private drawAround(object: Object3D, color: number, renderer: WebGLRenderer, camera: Camera): void {
    const faces = facesIn(object);
    if (faces.length === 0) return;
    this.line.color.set(color);
    const target = renderer.getRenderTarget();
    const clearAlpha = renderer.getClearAlpha();
    const { width, height } = renderer.getSize(this.size);
    this.shapes.setSize(width, height);
    // They stay where they stand in the scene, with their materials: a section view cuts them here too.
    this.stage.children = [...this.lights, ...faces];
    renderer.setRenderTarget(this.shapes);
    renderer.setClearAlpha(0);
    camera.layers.enable(outlineLayer);
    renderer.render(this.stage, camera);
    camera.layers.disable(outlineLayer);
    renderer.setRenderTarget(target);
    renderer.setClearAlpha(clearAlpha);
    this.line.draw(renderer);
    this.stage.children = [];
  }

  dispose(): void {
    this.shapes.dispose();
    this.line.dispose();
  }
}

/** Is seen only beside the shapes' rim. */
class LineAround extends PictureCover {
  readonly color = new Color();

  constructor({ texture }: WebGLRenderTarget) {
    super(
      { shapes: texture },
      `uniform sampler2D shapes;
      uniform vec3 color;
      varying vec2 place;
      float shape(float x, float y) {
        vec2 step = ${(thickness / 2).toFixed(1)} / vec2(textureSize(shapes, 0));
        return min(1.0, 2.0 * texture2D(shapes, place + step * vec2(x, y)).a);
      }
      void main() {
        vec4 straight = vec4(shape(1.0, 0.0), shape(-1.0, 0.0), shape(0.0, 1.0), shape(0.0, -1.0));
        vec4 across = vec4(shape(0.7, 0.7), shape(-0.7, 0.7), shape(0.7, -0.7), shape(-0.7, -0.7));
        vec4 most = max(straight, across);
        vec4 least = min(straight, across);
        float inside = max(max(most.x, most.y), max(most.z, most.w));
        float outside = 1.0 - min(min(least.x, least.y), min(least.z, least.w));
        gl_FragColor = vec4(color, inside * outside);
      }`,
    );
    this.transparent = true;
    this.uniforms.color = { value: this.color };
  }
}

function bareScene(): Scene {
  const scene = new Scene();
  scene.matrixWorldAutoUpdate = false;
  return scene;
}

/** Lines and points are seen well enough by themselves. Wide lines are meshes too. */
function facesIn(root: Object3D): Object3D[] {
  const faces: Object3D[] = [];
  root.traverseVisible(object => {
    if (object instanceof Mesh && !('isLineSegments2' in object)) faces.push(object);
  });
  return faces;
}
