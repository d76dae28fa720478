import {
  DoubleSide,
  LoadingManager,
  type Material,
  Mesh,
  MeshPhongMaterial,
  NoColorSpace,
  Texture,
} from 'three';
import { MTLLoader } from 'three/addons/loaders/MTLLoader.js';
import { OBJLoader } from 'three/addons/loaders/OBJLoader.js';
import { formOf, httpClient } from '../../../common/httpClient.ts';
import { whileMoving } from '../../../common/within.ts';
import { baseURL } from '../../../settings.ts';
import { scene, setScene } from '../../scene/currentScene.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { SceneBoundingBox } from '../../scene/registry/sceneBoundingBox.ts';
import { WorkspaceScene } from '../../scene/WorkspaceScene.ts';
import { opening } from '../opening.ts';

/**
 * Whoever shares a scan decides which pictures its material file names. Any other address would be called in the name of
 * the user who looks at it.
 */
const onlyFrom = (folder: string) =>
  new LoadingManager().setURLModifier(url => (new URL(url).href.startsWith(folder) ? url : 'data:,'));

/**
 * Photos come after the model, or never. A material that waits for one would be black, so it has its plain colour meanwhile.
 * The result shows those that have come.
 */
function withoutPhotos(materials: readonly Material[]): () => void {
  const photos = materials.flatMap(material =>
    Object.entries(material).flatMap(([use, photo]) =>
      photo instanceof Texture ? { material, use, photo } : [],
    ),
  );
  for (const { material, use, photo } of photos) {
    Object.assign(material, { [use]: null });
    // The renderer puts out all colours as they come in.
    photo.colorSpace = NoColorSpace;
    // Many programs write black, or a grey, beside a photo. It would darken the photo.
    if (use === 'map' && hasColor(material) && material.color.getHex() === 0) material.color.set('white');
  }
  return () => {
    for (const { material, use, photo } of photos) {
      if (!photo.image) continue;
      Object.assign(material, { [use]: photo, needsUpdate: true });
      if (use === 'map' && hasColor(material)) material.color.set('white');
    }
    scene?.render();
  };
}

const hasColor = (material: Material) => material instanceof MeshPhongMaterial;

type MeshFiles = { modelFileName?: string; mtlFileName?: string };

/** Shows a mesh document. Its model comes as a file: the kernel knows nothing of it. */
export async function showMesh(projectId: string, documentId: string, wanted: () => boolean): Promise<void> {
  const form = formOf({ projectId, documentId });
  const { modelFileName, mtlFileName } = await httpClient.post<MeshFiles>('/loadMeshModel', form, true);
  if (!modelFileName) throw new Error('the service named no model file');
  const folder = `${baseURL}/${projectId}/`;
  const address = (file: string) => folder + file;

  const loader = new OBJLoader().setWithCredentials(true);
  if (mtlFileName) {
    const files = onlyFrom(folder);
    const library = new MTLLoader(files).setWithCredentials(true);
    // Scans are open surfaces: their inside shows too.
    library.setMaterialOptions({ side: DoubleSide });
    const materials = await whileMoving(moved => library.loadAsync(address(mtlFileName), moved));
    materials.preload();
    files.onProgress = withoutPhotos(Object.values(materials.materials));
    loader.setMaterials(materials);
  }
  const model = await whileMoving(moved => loader.loadAsync(address(modelFileName), moved));
  if (!wanted()) return;
  if (!mtlFileName)
    model.traverse(object => {
      if (object instanceof Mesh) object.material = materialStore.getMaterial('ShadedMaterialSet', 'normal');
    });

  setScene(new WorkspaceScene());
  scene?.entityGroup.add(model);
  scene?.updateMatrixWorld();
  SceneBoundingBox.calcSceneBoundingBox();
  scene?.render();
  opening.finish();
}
