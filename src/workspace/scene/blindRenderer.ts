import { WebGLRenderer } from 'three';

const answers: Record<string, unknown> = {
  VERSION: 'WebGL 2.0',
  SHADING_LANGUAGE_VERSION: 'WebGL GLSL ES 3.00',
  SCISSOR_BOX: [0, 0, 1000, 1000],
  VIEWPORT: [0, 0, 1000, 1000],
  ACTIVE_UNIFORMS: 0,
  ACTIVE_ATTRIBUTES: 0,
};
const calls: Record<string, (...given: string[]) => unknown> = {
  getContextAttributes: () => ({}),
  getParameter: name => answers[name ?? ''] ?? 16,
  // It would bring ways to draw into textures of its own.
  getExtension: name => (name === 'WEBGL_multisampled_render_to_texture' ? null : {}),
  getProgramParameter: (_, name) => answers[name ?? ''] ?? true,
  getShaderPrecisionFormat: () => ({ precision: 23 }),
  getSupportedExtensions: () => [],
  getProgramInfoLog: () => '',
  getShaderInfoLog: () => '',
  isContextLost: () => false,
};
const context = new Proxy({} as WebGL2RenderingContext, {
  get: (_, name: string) => (/^[A-Z]/.test(name) ? name : (calls[name] ?? (() => ({})))),
});

/** A renderer that does everything but draw, so that benches measure the script alone. */
export function blindRenderer(): WebGLRenderer {
  const ignore = () => {};
  const canvas = {
    width: 1000,
    height: 1000,
    style: {},
    addEventListener: ignore,
    removeEventListener: ignore,
  };
  return new WebGLRenderer({ canvas: canvas as unknown as HTMLCanvasElement, context });
}
