// Views that users have saved with the document.
import { type Matrix4, Vector3 } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import { accepted, expectList, formOf, httpClient } from '../../../common/httpClient.ts';
import { type AnnotationView, viewManager } from '../../model/annotations/viewManager.ts';
import { scene } from '../../scene/currentScene.ts';
import { placementMatrix } from '../../scene/placement.ts';
import { openPlace } from '../openPlace.ts';

interface ViewRecord {
  ID: number;
  Name: string;
  CategoryName: string;
  Matrix: readonly number[];
  RelPMI: readonly number[];
  Zoom?: number;
}

const viewOf = ({ ID, Name, CategoryName, Matrix, RelPMI, Zoom }: ViewRecord): AnnotationView => ({
  id: ID,
  viewName: Name,
  categoryName: CategoryName,
  viewMatrix: lookingAt(placementMatrix(Matrix)),
  relPMIList: RelPMI,
  zoom: Zoom,
});

/** A saved view tells where the camera was. What it looked at lies in front of that. */
function lookingAt(camera: Matrix4): Matrix4 {
  const distance = scene ? scene.camera.position.distanceTo(scene.cameraControl.target) : 0;
  const towardsCamera = new Vector3().setFromMatrixColumn(camera, 2);
  return camera.setPosition(
    new Vector3().setFromMatrixPosition(camera).addScaledVector(towardsCamera, -distance),
  );
}

export async function getCustomViewsByDocId(): Promise<void> {
  const { documentId, nodeId } = openPlace();
  if (!documentId || !nodeId) return;
  const reply = await accepted(httpClient.get(`/customView/${documentId}/${nodeId}`));
  if (openPlace().documentId === documentId)
    viewManager.addCustomViews(expectList<ViewRecord>(reply).map(viewOf));
}

/** Saves what the camera shows. */
export async function createCustomView(viewName = ''): Promise<void> {
  if (!scene) return;
  const { camera } = scene;
  const { documentId, nodeId: versionId } = openPlace();
  const form = formOf({
    documentId,
    versionId,
    customViewName: viewName,
    matrixElements: camera.matrix.elements.join(','),
    zoom: camera.zoom,
  });
  await accepted(httpClient.post('/createCustomView', form, true));
  await getCustomViewsByDocId();
}

// Nobody waits for them: the part can be seen without.
eventBus.on('loadFinishDoc', () => {
  getCustomViewsByDocId().catch(error => console.warn('custom views', error));
});
