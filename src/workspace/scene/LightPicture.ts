import {
  type Camera,
  Mesh,
  MeshPhongMaterial,
  PlaneGeometry,
  Scene,
  type WebGLProgramParametersWithUniforms,
  type WebGLRenderer,
  WebGLRenderTarget,
} from 'three';
import { Effect } from './colors.ts';
import { LightingRig } from './LightingRig.ts';
import { seenLight } from './materials/MetalMaterial.ts';

const size = 128;

/** Works out once a frame how a body's surface looks in each direction, so that no pixel asks every lamp. */
export class LightPicture {
  private readonly target = new WebGLRenderTarget(size, size, { depthBuffer: false });
  private readonly scene = new Scene();
  private readonly directions = new Mesh(new PlaneGeometry(2, 2), new DirectionMaterial());

  constructor(camera: Camera) {
    this.directions.frustumCulled = false;
    this.scene.add(this.directions);
    new LightingRig(this.scene, camera).setupLighting();
  }

  draw(renderer: WebGLRenderer, camera: Camera): void {
    const { autoClear } = renderer;
    const target = renderer.getRenderTarget();
    renderer.autoClear = false;
    renderer.setRenderTarget(this.target);
    renderer.render(this.scene, camera);
    renderer.setRenderTarget(target);
    renderer.autoClear = autoClear;
    seenLight.value = this.target.texture;
  }

  /** Frees the graphics card's memory. The program stays. */
  rest(): void {
    this.target.dispose();
    this.directions.geometry.dispose();
  }

  dispose(): void {
    this.rest();
    this.directions.material.dispose();
  }
}

/**
 * Lights a white surface that has every direction somewhere. The alpha is how much of the surface's own colour shows,
 * the rest is gloss. The lamps alone are so even that a top would look like a side. So it also reflects a room with a
 * window at the upper left, which stays with the viewer as if he turned the part in his hand.
 */
class DirectionMaterial extends MeshPhongMaterial {
  constructor() {
    const { SPECULAR: specular, SHININESS: shininess, REFLECTIVITY: reflectivity } = Effect.METAL;
    super({ specular, shininess, reflectivity });
  }

  override onBeforeCompile(shader: WebGLProgramParametersWithUniforms): void {
    shader.uniforms.reflectivity = { value: this.reflectivity };
    shader.vertexShader = shader.vertexShader
      .replace('void main() {', 'varying vec2 place;\nvoid main() {\nplace = position.xy;')
      .replace(
        '#include <project_vertex>',
        'vec4 mvPosition = vec4(0.0);\ngl_Position = vec4(place, 0.0, 1.0);',
      );
    shader.fragmentShader = shader.fragmentShader
      .replace('void main() {', 'varying vec2 place;\nuniform float reflectivity;\nvoid main() {')
      .replace(
        '#include <normal_fragment_begin>',
        `float fromMiddle = min(dot(place, place), 0.999);
        vec3 normal = vec3(2.0 * place * sqrt(1.0 - fromMiddle), 1.0 - 2.0 * fromMiddle);`,
      )
      .replace(
        '#include <opaque_fragment>',
        `const vec3 window = vec3(-0.53, 0.73, 0.43);
        float room = mix(1.0, 0.5 + 0.5 * dot(normal, window), reflectivity);
        float shine = 0.5 + 0.5 * dot(reflect(vec3(0.0, 0.0, -1.0), normal), window);
        vec3 gloss = reflectedLight.directSpecular + specular * (0.4 * pow(shine, 2.0) + 0.8 * pow(shine, 20.0));
        gl_FragColor = vec4(gloss, room * (reflectedLight.directDiffuse.g + reflectedLight.indirectDiffuse.g));
        // Without this a white body would be overexposed.
        gl_FragColor /= max(1.0, gl_FragColor.a + gl_FragColor.b);`,
      );
  }
}
