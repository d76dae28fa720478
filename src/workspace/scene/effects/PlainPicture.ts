import { Vector2, type WebGLRenderer, WebGLRenderTarget } from 'three';
import { PictureCover } from './PictureCover.ts';

/**
 * Draws without smooth edges, in a third of the time where the processor draws. A canvas is smooth for its whole life, so
 * the picture is made beside it and then copied.
 */
export class PlainPicture {
  /** The caps of a section need the stencil. */
  private readonly target = new WebGLRenderTarget(1, 1, { stencilBuffer: true });
  private readonly copy = new PictureCover(
    { picture: this.target.texture },
    `uniform sampler2D picture;
    void main() {
      gl_FragColor = vec4(texelFetch(picture, ivec2(gl_FragCoord.xy), 0).rgb, 1.0);
    }`,
  );
  private readonly size = new Vector2();

  draw(renderer: WebGLRenderer, draw: () => void): void {
    const { width, height } = renderer.getDrawingBufferSize(this.size);
    this.target.setSize(width, height);
    renderer.setRenderTarget(this.target);
    draw();
    renderer.setRenderTarget(null);
    this.copy.draw(renderer);
  }

  /** Frees the graphics card's memory. The program stays, or the next movement would begin with compiling it. */
  rest(): void {
    this.target.dispose();
    this.copy.rest();
  }

  dispose(): void {
    this.target.dispose();
    this.copy.dispose();
  }
}
