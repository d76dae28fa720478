import {
  type Box3,
  CustomBlending,
  LineBasicMaterial,
  type LineBasicMaterialParameters,
  OneFactor,
  OneMinusSrcAlphaFactor,
  SrcAlphaFactor,
  Vector3,
  type WebGLProgramParametersWithUniforms,
} from 'three';

/** Half the height of the picture in pixels. */
export const halfPicture = { value: 500 };

/** What is left of lines that fade. Where no faces are drawn, nothing else shows a small body. */
export const leastStrength = { value: 0 };

const size = new Vector3();

/** How much room the lines of a body have: its thickness if it is long, its width if it is flat. */
export function roomIn(box: Box3): number {
  const [, middle = 0] = box
    .getSize(size)
    .toArray()
    .sort((a, b) => a - b);
  return Number.isFinite(middle) ? middle : 0;
}

/**
 * Lines of the model. They fade where they stand closer than a few pixels, because they would hide what they outline. A
 * geometry without the attribute `room` keeps its lines.
 */
export class EdgeMaterial extends LineBasicMaterial {
  constructor(parameters?: LineBasicMaterialParameters) {
    // Drawn among what isn't see-through, so that nothing has to be sorted.
    super({
      blending: CustomBlending,
      blendSrc: SrcAlphaFactor,
      blendDst: OneMinusSrcAlphaFactor,
      blendSrcAlpha: OneFactor,
      blendDstAlpha: OneMinusSrcAlphaFactor,
      ...parameters,
    });
  }

  override onBeforeCompile(shader: WebGLProgramParametersWithUniforms): void {
    Object.assign(shader.uniforms, { halfPicture, leastStrength });
    shader.vertexShader = shader.vertexShader
      .replace(
        'void main() {',
        `attribute float room;
        uniform float halfPicture;
        uniform float leastStrength;
        varying float strength;
        void main() {`,
      )
      .replace(
        '#include <project_vertex>',
        `float pixels = room * projectionMatrix[1][1] * halfPicture;
        strength = room > 0.0 ? mix(leastStrength, 1.0, smoothstep(3.0, 14.0, pixels)) : 1.0;
        #include <project_vertex>`,
      );
    shader.fragmentShader = shader.fragmentShader
      .replace('void main() {', 'varying float strength;\nvoid main() {')
      .replace('#include <opaque_fragment>', '#include <opaque_fragment>\ngl_FragColor.a *= strength;');
  }
}
