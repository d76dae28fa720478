import {
  type Box3,
  BufferAttribute,
  BufferGeometry,
  InterleavedBuffer,
  InterleavedBufferAttribute,
  type Plane,
  Vector4,
  type WebGLProgramParametersWithUniforms,
} from 'three';
import { Colors } from '../colors.ts';
import { EdgeMaterial, roomIn } from '../materials/EdgeMaterial.ts';

/**
 * Makes a line for each triangle. `CutLineMaterial` lays it where a plane cuts the triangle, so both ends of a line
 * know all three corners.
 */
export function cutLines({ attributes, index, boundingBox, boundingSphere }: BufferGeometry): BufferGeometry {
  const points = attributes.position?.array ?? [];
  const order = index?.array ?? [];
  // The numbers of a corner follow each other. The corners of an end lie one after the other.
  const ends = new Float32Array(6 * order.length);
  for (let i = 0, at = 0; i < order.length; i += 1) {
    const from = 3 * (order[i] as number);
    for (let axis = 0; axis < 3; axis += 1, at += 1) ends[at] = ends[at + 9] = points[from + axis] as number;
    // Skips the other end.
    if (i % 3 === 2) at += 9;
  }
  const numbers = new InterleavedBuffer(ends, 9);
  const lines = new BufferGeometry();
  for (const [place, corner] of ['position', 'second', 'third'].entries())
    lines.setAttribute(corner, new InterleavedBufferAttribute(numbers, 3, 3 * place));
  lines.setAttribute('room', new BufferAttribute(roomsOf(order, attributes.room?.array, boundingBox), 1));
  lines.boundingSphere = boundingSphere;
  return lines;
}

/** Both ends of a line have the room of the body that is cut there. */
function roomsOf(
  order: ArrayLike<number>,
  rooms: ArrayLike<number> | undefined,
  whole: Box3 | null,
): Float32Array {
  const found = new Float32Array((2 * order.length) / 3);
  if (!rooms) return found.fill(whole ? roomIn(whole) : 0);
  for (let end = 0; end < found.length; end += 1)
    found[end] = rooms[order[3 * (end >> 1)] as number] as number;
  return found;
}

/** The graphics card finds the lines anew in each frame, so dragging the plane costs nothing extra. */
export class CutLineMaterial extends EdgeMaterial {
  private readonly cut = { value: new Vector4() };

  constructor() {
    super({ color: Colors.EDGE.NORMAL });
  }

  follow({ normal: { x, y, z }, constant }: Plane): void {
    this.cut.value.set(x, y, z, constant);
  }

  override onBeforeCompile(shader: WebGLProgramParametersWithUniforms): void {
    super.onBeforeCompile(shader);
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
