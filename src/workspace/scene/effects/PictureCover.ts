import { Camera, Mesh, PlaneGeometry, Scene, ShaderMaterial, type Texture, type WebGLRenderer } from 'three';

const nobody = new Camera();

/** Draws something over each pixel of the picture. The shader gets its `place`, from 0 to 1 both ways. */
export class PictureCover extends ShaderMaterial {
  private readonly stage = new Scene();
  private readonly picture = new PlaneGeometry(2, 2);

  constructor(textures: Record<string, Texture>, fragmentShader: string) {
    super({
      uniforms: Object.fromEntries(Object.entries(textures).map(([name, value]) => [name, { value }])),
      depthTest: false,
      depthWrite: false,
      vertexShader: `
        varying vec2 place;
        void main() {
          place = uv;
          gl_Position = vec4(position.xy, 0.0, 1.0);
        }`,
      fragmentShader,
    });
    const cover = new Mesh(this.picture, this);
    cover.frustumCulled = false;
    this.stage.add(cover);
  }

  draw(renderer: WebGLRenderer): void {
    const { autoClear } = renderer;
    renderer.autoClear = false;
    renderer.render(this.stage, nobody);
    renderer.autoClear = autoClear;
  }

  /** The next call of `draw` uploads anew what it needs. */
  rest(): void {
    this.picture.dispose();
  }

  override dispose(): void {
    super.dispose();
    this.rest();
  }
}
