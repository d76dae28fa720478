import type { WebGLProgramParametersWithUniforms } from 'three';
import { EdgeMaterial } from './EdgeMaterial.ts';

/** 1 where faces are see-through. There a line sinks behind them as it fades, or it would go on hiding them. */
export const sinking = { value: 0 };

/**
 * Shows a line only where one of its two triangles faces the viewer and the other doesn't. A line without triangles
 * always shows.
 */
export class SilhouetteMaterial extends EdgeMaterial {
  override onBeforeCompile(shader: WebGLProgramParametersWithUniforms): void {
    super.onBeforeCompile(shader);
    shader.uniforms.sinking = sinking;
    shader.vertexShader = shader.vertexShader
      .replace(
        'void main() {',
        'attribute vec3 leftNormal;\nattribute vec3 rightNormal;\nuniform float sinking;\nvoid main() {',
      )
      .replace(
        '#include <project_vertex>',
        `#include <project_vertex>
        gl_Position.z = mix(gl_Position.z, gl_Position.w, sinking * (1.0 - strength));
        mat4 toView = modelViewMatrix;
        #ifdef USE_INSTANCING
          toView *= instanceMatrix;
        #endif
        float left = (toView * vec4(leftNormal, 0.0)).z;
        float right = (toView * vec4(rightNormal, 0.0)).z;
        if (left * right > 0.0) gl_Position = vec4(0.0, 0.0, 2.0, 1.0);`,
      );
  }
}
