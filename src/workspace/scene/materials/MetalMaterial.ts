import { MeshPhongMaterial, type Texture, type WebGLProgramParametersWithUniforms } from 'three';

/** The latest drawing of `LightPicture`, for all bodies. */
export const seenLight: { value: Texture | null } = { value: null };

/** Where in the light picture a direction stands. All of them lie on a disc, those that face the viewer inside. */
const toPicture = 'normal.xy * inversesqrt(8.0 * (1.0 + max(normal.z, -0.99))) + 0.5';

/**
 * The surface of a body. What a point of it shows depends on its direction alone, because the camera is orthographic and
 * all lights are far away. So each pixel looks up its light, which `LightPicture` has worked out for all directions.
 */
export class MetalMaterial extends MeshPhongMaterial {
  override onBeforeCompile(shader: WebGLProgramParametersWithUniforms): void {
    shader.uniforms.seenLight = seenLight;
    shader.vertexShader = shader.vertexShader.replace(
      '#include <defaultnormal_vertex>',
      `#include <defaultnormal_vertex>
      #ifdef USE_INSTANCING
        // The renderer takes front for back at a mirrored place, so the direction would point away from the viewer.
        transformedNormal *= sign(determinant(mat3(instanceMatrix)));
      #endif`,
    );
    shader.fragmentShader = shader.fragmentShader
      .replace('void main() {', 'uniform sampler2D seenLight;\nvoid main() {')
      .replace('#include <lights_phong_fragment>', '')
      .replace('#include <lights_fragment_maps>', '')
      .replace('#include <lights_fragment_end>', '')
      .replace(
        '#include <lights_fragment_begin>',
        `vec4 light = texture2D(seenLight, ${toPicture});
        reflectedLight.directDiffuse = light.a * diffuseColor.rgb;
        reflectedLight.directSpecular = light.rgb;`,
      );
  }
}
