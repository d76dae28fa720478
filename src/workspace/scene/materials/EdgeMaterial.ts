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
    shader.uniforms.halfPicture = halfPicture;
    shader.vertexShader = shader.vertexShader
      .replace(
        'void main() {',
        'attribute float room;\nuniform float halfPicture;\nvarying float strength;\nvoid main() {',
      )
      .replace(
        '#include <project_vertex>',
        `#include <project_vertex>
        strength = room > 0.0 ? smoothstep(3.0, 14.0, room * projectionMatrix[1][1] * halfPicture) : 1.0;`,
      );
    shader.fragmentShader = shader.fragmentShader
      .replace('void main() {', 'varying float strength;\nvoid main() {')
      .replace('#include <opaque_fragment>', '#include <opaque_fragment>\ngl_FragColor.a *= strength;');
  }
}
