// Has the service make an engineering drawing: a new document, and then what stands on its sheet.
import { formOf, httpClient, Refusal } from '../../../common/httpClient.ts';
import { failingAs } from '../../../common/notice.ts';
import { userSession } from '../../../common/userSession.ts';
import { appManager } from '../appManager.ts';
import { syncHub } from '../coeditors/syncHub.ts';
import { type Document, DocumentType, rootCode } from '../documents/Document.ts';
import { documentController } from '../documents/documentController.ts';
import { openPlace } from '../documents/openPlace.ts';
import { unanswered } from '../unanswered.ts';

export const sheets = [
  { name: 'ISO_A0', drawingSize: 4, drawingType: 0 },
  { name: 'ISO_A1', drawingSize: 3, drawingType: 0 },
  { name: 'ISO_A2', drawingSize: 2, drawingType: 0 },
  { name: 'ISO_A3', drawingSize: 1, drawingType: 0 },
  { name: 'ISO_A4', drawingSize: 0, drawingType: 0 },
  { name: 'ISO_A4_Portrait', drawingSize: 0, drawingType: 1 },
] as const;

export type Choice = {
  sheet: (typeof sheets)[number];
  /** Four standard views of the model, or an empty sheet. */
  hasViews: boolean;
  hiddenLines: boolean;
};

const failure = '工程图生成失败，请稍后再试！';
/** Documents that the service has refused to fill, by the model that they are for. The next attempt fills them. */
const unfilled = new Map<string, Document>();
userSession.onEnd(() => unfilled.clear());

export async function generateDrawing(choice: Choice): Promise<void> {
  const { projectId } = appManager;
  const { documentId: modelDocId, nodeId: versionId } = openPlace();
  // Somebody may have deleted it meanwhile.
  const refused = documentController.getDocumentById(unfilled.get(modelDocId)?.id);
  unfilled.delete(modelDocId);
  // Whoever leaves now would leave a document whose sheet nobody asks for.
  const document = refused ?? (await unanswered.add(createSheet(projectId)));
  const form = {
    projectId,
    drawingDocId: document.id,
    drawingParamsStr: JSON.stringify(parametersOf(choice)),
  };
  const reply = choice.hasViews
    ? await httpClient.change('/generateDrawingFromModelDoc', formOf({ ...form, versionId, modelDocId }))
    : await httpClient.change('/generateEmptyDrawing', formOf(form));
  const reason = refusalIn(reply);
  if (!reason) return;
  unfilled.set(modelDocId, document);
  throw new Refusal(reason);
}

async function createSheet(projectId: string): Promise<Document> {
  const name = `Drawing ${documentController.documentList.length}`;
  const type = DocumentType.DrawingDocument;
  const created = documentController.createDocument(projectId, name, type, rootCode);
  const document = await failingAs(failure, created);
  syncHub.syncCreateDocument(document);
  return document;
}

function parametersOf({ sheet: { drawingSize, drawingType }, hiddenLines }: Choice) {
  return {
    drawingSize,
    drawingType,
    drawingStandard: 'ISO',
    normal: '0.0, -1.0, 0.0',
    up: '0.0, 0.0, 1.0',
    isAddDriveDim: 0,
    hiddenLinesVisible: hiddenLines ? 1 : 0,
  };
}

/** Any value but an empty one is success, unless it is the envelope of a refusal. */
function refusalIn(reply: unknown): string {
  const { code = 200, message = '' } = (reply || { code: 0 }) as { code?: number; message?: string };
  return code === 200 ? '' : message || failure;
}
