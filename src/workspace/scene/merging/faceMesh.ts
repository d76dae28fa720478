import { type BufferGeometry, Mesh, type MeshPhongMaterial, type Object3D } from 'three';

/** Faces of a body, or of a part at all its places. */
export type FaceMesh = Mesh<BufferGeometry> & {
  /** The material that it was built with, whatever the render mode shows. */
  material0: MeshPhongMaterial;
  /** Its faces have a colour of their own. */
  colored?: boolean;
};

export const isFaceMesh = (object: Object3D): object is FaceMesh =>
  object instanceof Mesh && 'material0' in object && object.material0 !== undefined;
