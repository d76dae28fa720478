import { Color, MeshPhongMaterial, type Texture, type WebGLProgramParametersWithUniforms } from 'three';
import { Colors } from '../colors.ts';

/** The latest drawing of `LightPicture`, for all bodies. */
export const seenLight: { value: Texture | null } = { value: null };

/** 1 where round parts get an outline. Some render modes draw lines there, and one shows no lines at all. */
export const rimStrength = { value: 1 };

/**
 * How much of an outline a pixel shows. Towards the rim of a round part its surface turns away, ever faster, so the
 * change from pixel to pixel tells how many pixels are left. Where a part is only a few pixels wide, all of it would be
 * rim.
 */
const rim = `float turn = fwidth(normal.z);
  float left = abs(normal.z) / max(2.0 * turn, 1e-6);
  float rim = rimStrength * clamp(1.6 - left, 0.0, 1.0) * (1.0 - smoothstep(0.2, 0.42, turn)) * step(1.0, diffuseColor.a);`;

/** Where in the light picture a direction stands. All of them lie on a disc, those that face the viewer inside. */
const toPicture = 'normal.xy * inversesqrt(8.0 * (1.0 + max(normal.z, -0.99))) + 0.5';

/**
 * The surface of a body. What a point of it shows depends on its direction alone, because the camera is orthographic and
 * all lights are far away. So each pixel looks up its light, which `LightPicture` has worked out for all directions.
 */
export class MetalMaterial extends MeshPhongMaterial {
  override onBeforeCompile(shader: WebGLProgramParametersWithUniforms): void {
    Object.assign(shader.uniforms, {
      seenLight,
      rimStrength,
      rimColor: { value: new Color(Colors.EDGE.NORMAL) },
    });
    shader.vertexShader = shader.vertexShader.replace(
      '#include <defaultnormal_vertex>',
      `#include <defaultnormal_vertex>
      #ifdef USE_INSTANCING
        // The renderer takes front for back at a mirrored place, so the direction would point away from the viewer.
        transformedNormal *= sign(determinant(mat3(instanceMatrix)));
      #endif`,
    );
    shader.fragmentShader = shader.fragmentShader
      .replace(
        'void main() {',
        'uniform sampler2D seenLight;\nuniform float rimStrength;\nuniform vec3 rimColor;\nvoid main() {',
      )
      .replace(
        '#include <opaque_fragment>',
        `#include <opaque_fragment>
        ${rim}
        gl_FragColor.rgb = mix(gl_FragColor.rgb, rimColor, rim);`,
      )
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
