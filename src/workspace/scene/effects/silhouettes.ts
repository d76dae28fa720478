// A cylinder has no edges along its side, so where faces are see-through or not drawn, only its two circles would be
// left. There the edges are joined by all lines in which triangles meet at an angle. Of those, `SilhouetteMaterial`
// shows the ones where the model turns away from the viewer.
import { Box3, BufferAttribute, BufferGeometry } from 'three';
import { roomIn } from '../materials/EdgeMaterial.ts';
import type { FaceMesh } from '../merging/faceMesh.ts';
import { joinGeometries } from '../merging/joinGeometries.ts';
import { type Bends, findBends } from './bends.ts';

const plain = new WeakMap<BufferGeometry, BufferGeometry>();

/** Just the edges, whatever a render mode has added to them. */
export const plainEdges = (edges: BufferGeometry): BufferGeometry => plain.get(edges) ?? edges;

/** The caller has to dispose of the result. */
export function withSilhouettes(edges: BufferGeometry, faces: readonly FaceMesh[]): BufferGeometry {
  const position = edges.getAttribute('position').array as Float32Array;
  const none = new Float32Array(position.length);
  const own = linesOf({ position, leftNormal: none, rightNormal: none }, edges).setIndex(edges.index);
  const room = edges.attributes.room as BufferAttribute | undefined;
  if (room) own.setAttribute('room', room);
  const joined = joinGeometries(
    [own, ...faces.map(bendsOf)],
    ['position', 'leftNormal', 'rightNormal', 'room'],
  );
  plain.set(joined, edges);
  return joined;
}

/** They lie where the other geometry does, and have as much room as that. */
function linesOf(numbers: Bends, { boundingBox }: BufferGeometry): BufferGeometry {
  const geometry = Object.assign(new BufferGeometry(), { boundingBox });
  for (const [name, array] of Object.entries(numbers))
    geometry.setAttribute(name, new BufferAttribute(array, 3));
  const rooms = new Float32Array(numbers.position.length / 3).fill(roomIn(boundingBox ?? new Box3()));
  return geometry.setAttribute('room', new BufferAttribute(rooms, 1));
}

function bendsOf({ geometry }: FaceMesh): BufferGeometry {
  const { attributes, index } = geometry;
  const points = attributes.position?.array as Float32Array;
  const bends = findBends(points, index?.array ?? new Uint32Array(points.length / 3).map((_, i) => i));
  const ends = new Uint32Array(bends.position.length / 3).map((_, i) => i);
  return linesOf(bends, geometry).setIndex(new BufferAttribute(ends, 1));
}
