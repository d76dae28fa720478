import { LineBasicMaterial, type WebGLProgramParametersWithUniforms } from 'three';

/**
 * Shows a line only where one of its two triangles faces the viewer and the other doesn't. A line without triangles
 * always shows.
 */
export class SilhouetteMaterial extends LineBasicMaterial {
  override onBeforeCompile(shader: WebGLProgramParametersWithUniforms): void {
    shader.vertexShader = shader.vertexShader
      .replace('void main() {', 'attribute vec3 leftNormal;\nattribute vec3 rightNormal;\nvoid main() {')
      .replace(
        '#include <project_vertex>',
        `#include <project_vertex>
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
