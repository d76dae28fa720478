import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { DocumentLoader } from '../../model/DocumentLoader.ts';
import { scene, setScene } from '../../scene/currentScene.ts';
import { EntityType } from '../../scene/enums.ts';
import { SceneBoundingBox } from '../../scene/registry/sceneBoundingBox.ts';
import { WorkspaceScene } from '../../scene/WorkspaceScene.ts';
import { DocumentType } from '../documents/Document.ts';
import { documentController } from '../documents/documentController.ts';
import { opening } from '../opening.ts';

const types: Partial<Record<number, DocumentType>> = {
  [EntityType.PART]: DocumentType.PartDocument,
  [EntityType.ASSEMBLY]: DocumentType.AssemblyDocument,
};

/** Builds what a load reply holds; the view shows all of it, hidden bodies included. */
export function showLoadedModel(message: Message | undefined): void {
  if (!scene || scene.disposed) setScene(new WorkspaceScene());
  if (!message) return;
  takeType(message);
  DocumentLoader.parseModelData(message);
  SceneBoundingBox.calcSceneBoundingBox(true);
  // A 3D view that isn't there yet does that itself when it appears.
  if (scene?.renderer) scene.cameraTransition.zoomToFit();
}

/** An import that the service has read anew since the list was loaded may have become a part. */
function takeType(message: Message): void {
  const type = types[ModelDataReader.getEntityType(message) ?? EntityType.UNKNOWN];
  const { activeDocument } = documentController;
  if (!type || !activeDocument) return;
  activeDocument.type = type;
  opening.takeType(type);
}

export const unreadable = '加载失败，请稍后再试！';

/**
 * Why the service sends no model. Gives nothing when there is one, or when it has lost the model and so offers to
 * load it anew.
 */
export function refusalOf(message: Message | undefined): string | undefined {
  if (ModelDataReader.getConnectionLost(message) || ModelDataReader.getData(message)) return undefined;
  if (ModelDataReader.getStatus(message) === 0) return undefined;
  return ModelDataReader.getDescription(ModelDataReader.getError(message)) || unreadable;
}
