import { InstancedMesh, Mesh, type Object3D } from 'three';

/** How many triangles are drawn of the model. Those of a part count at each of its places. */
export function countTriangles(model: Object3D): number {
  let corners = 0;
  model.traverseVisible(object => {
    if (!(object instanceof Mesh)) return;
    const { index, attributes } = object.geometry;
    const places = object instanceof InstancedMesh ? object.count : 1;
    corners += places * ((index ?? attributes.position)?.count ?? 0);
  });
  return corners / 3;
}
