import {
  BufferAttribute,
  BufferGeometry,
  LineBasicMaterial,
  type Plane,
  Vector4,
  type WebGLProgramParametersWithUniforms,
} from 'three';
import { Colors } from '../colors.ts';

const corners = ['position', 'second', 'third'] as const;

/** A line for each triangle, which `CutLineMaterial` lays where a plane cuts it: both its ends know all corners. */
export function cutLines({ attributes, index }: BufferGeometry): BufferGeometry {
  const points = attributes.position?.array ?? [];
  const order = index?.array ?? [];
  const lines = new BufferGeometry();
  for (const [corner, name] of corners.entries()) {
    const ends = new Float32Array(2 * order.length);
    for (let at = 0; at < order.length; at += 3) {
      const from = 3 * (order[at + corner] as number);
      for (let i = 0; i < 3; i++) ends[2 * at + i] = ends[2 * at + 3 + i] = points[from + i] as number;
    }
    lines.setAttribute(name, new BufferAttribute(ends, 3));
  }
  return lines;
}

/** The graphics card finds the lines anew in each frame, so dragging the plane costs nothing more. */
export class CutLineMaterial extends LineBasicMaterial {
  private readonly cut = { value: new Vector4() };

  constructor() {
    super({ color: Colors.EDGE.NORMAL });
  }

  follow({ normal: { x, y, z }, constant }: Plane): void {
    this.cut.value.set(x, y, z, constant);
  }

  override onBeforeCompile(shader: WebGLProgramParametersWithUniforms): void {
    shader.uniforms.cut = this.cut;
    shader.vertexShader = shader.vertexShader
      .replace(
        'void main() {',
        'attribute vec3 second;\nattribute vec3 third;\nuniform vec4 cut;\nvoid main() {',
      )
      .replace(
        '#include <begin_vertex>',
        `mat4 toWorld = modelMatrix;
        #ifdef USE_INSTANCING
          toWorld *= instanceMatrix;
        #endif
        vec4 plane = cut * toWorld;
        vec4 a = vec4(position, dot(plane, vec4(position, 1.0)));
        vec4 b = vec4(second, dot(plane, vec4(second, 1.0)));
        vec4 c = vec4(third, dot(plane, vec4(third, 1.0)));
        // One corner lies alone on its side of the plane.
        bvec3 isBehind = lessThan(vec3(a.w, b.w, c.w), vec3(0.0));
        bool isCut = any(isBehind) && !all(isBehind);
        bool isFirst = gl_VertexID % 2 == 0;
        vec4 alone = isBehind.x == isBehind.y ? c : isBehind.x == isBehind.z ? b : a;
        vec4 other = isBehind.x == isBehind.y ? (isFirst ? a : b)
          : isBehind.x == isBehind.z ? (isFirst ? a : c) : (isFirst ? b : c);
        vec3 transformed = isCut ? mix(alone, other, alone.w / (alone.w - other.w)).xyz : position;`,
      )
      .replace(
        '#include <project_vertex>',
        `#include <project_vertex>
        if (!isCut) gl_Position = vec4(0.0, 0.0, 2.0, 1.0);`,
      );
  }
}
