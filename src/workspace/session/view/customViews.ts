// Views that users have saved with the document.
import { Matrix4, Vector3 } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import { acceptedBare, expectList, formOf, httpClient } from '../../../common/httpClient.ts';
import { newestOnly, watch } from '../../../common/watch.ts';
import { type AnnotationView, viewManager } from '../../model/annotations/viewManager.ts';
import { scene } from '../../scene/currentScene.ts';
import { placementMatrix } from '../../scene/placement.ts';
import { openPlace } from '../documents/openPlace.ts';
import { unanswered } from '../unanswered.ts';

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
  viewMatrix: Zoom === undefined ? placementMatrix(Matrix) : lookingAt(placementMatrix(Matrix)),
  relPMIList: RelPMI,
  zoom: Zoom,
});

/**
 * A view of the model tells what is looked at. A saved view tells only where the camera was, so the target lies in
 * front of it.
 */
function lookingAt(camera: Matrix4): Matrix4 {
  const view = scene?.cameraTransition.view;
  const distance = view?.position.distanceTo(view.target) ?? 0;
  const towardsCamera = new Vector3().setFromMatrixColumn(camera, 2);
  return camera.setPosition(
    new Vector3().setFromMatrixPosition(camera).addScaledVector(towardsCamera, -distance),
  );
}

const begin = newestOnly();

/** The answer replaces the views that came with the model, unless nobody has saved any. */
export async function getCustomViewsByDocId(): Promise<readonly AnnotationView[]> {
  const { documentId, nodeId } = openPlace();
  if (!documentId || !nodeId) return [];
  const isNewest = begin();
  const isOpen = watch(() => openPlace().documentId);
  const reply = await acceptedBare(httpClient.get(`/customView/${documentId}/${nodeId}`));
  const views = expectList<ViewRecord>(reply).map(viewOf);
  if (isNewest() && isOpen() && views.length > 0) viewManager.customViews = views;
  return views;
}

/**
 * Saves what the camera shows, or is about to show. It gets the next free name, also if co-editors have saved views
 * meanwhile.
 */
export function saveNextView(): Promise<string> {
  const shown = scene?.cameraTransition.view;
  const isOpen = watch(() => openPlace().documentId);
  const save = async () => {
    // If the list has been opened again meanwhile, it waits for a newer answer.
    const answered = await getCustomViewsByDocId();
    if (!isOpen()) throw new Error('the document was closed');
    return createCustomView(`视图${viewManager.getViewIndex(answered)}`, shown);
  };
  return unanswered.add(save());
}

/** The view is listed at once. Gives the name that it has got: a co-editor may have taken this one in the same moment. */
export async function createCustomView(viewName = '', shown = scene?.cameraTransition.view): Promise<string> {
  if (!shown) return viewName;
  const { position, target, up, zoom } = shown;
  const { documentId, nodeId: versionId } = openPlace();
  const camera = new Matrix4().lookAt(position, target, up).setPosition(position);
  const viewMatrix = camera.clone().setPosition(target);
  const saved = { id: 0, viewName, categoryName: '', viewMatrix, relPMIList: [], zoom };
  viewManager.unsaved = [...viewManager.unsaved, saved];
  const form = formOf({
    documentId,
    versionId,
    customViewName: viewName,
    matrixElements: camera.elements.join(','),
    zoom,
  });
  try {
    const told = await acceptedBare<{ Name?: string }>(httpClient.change('/createCustomView', form));
    const { Name: given = viewName } = told ?? {};
    // The user may have left the document.
    if (viewManager.unsaved.includes(saved))
      viewManager.customViews = [...viewManager.customViews, { ...saved, viewName: given }];
    loadViews();
    return given;
  } finally {
    viewManager.unsaved = viewManager.unsaved.filter(view => view !== saved);
  }
}

/** Nobody waits for the views, because the part can be seen without them. */
export const loadViews = (): Promise<unknown> =>
  getCustomViewsByDocId().catch(error => console.warn('custom views', error));

eventBus.on('loadFinishDoc', loadViews);
eventBus.on('loadAnew', loadViews);
