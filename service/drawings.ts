// Documents that are shown as pages: PDF files that people bring, and drawings that the service makes of a model.
import { randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { convert } from './cad/convert.ts';
import type { Data } from './data.ts';
import { replaceFiles } from './deletion.ts';
import { documentsOf, findDocument, shown } from './documents.ts';
import { drawApart } from './drawing/drawApart.ts';
import type { Order } from './drawing/drawing.ts';
import { filesOf } from './keptFiles.ts';
import { Refusal } from './model/commands/command.ts';
import type { OpenModels } from './openModels.ts';
import { renewPicture } from './pictures.ts';
import type { ProjectDocument } from './records.ts';
import { fieldsIn, objectIn } from './requestBody.ts';
import { fieldsOf, type LocalServer, refuse } from './server.ts';
import { userPaths } from './users.ts';

const chosen = { drawingSize: 'number', drawingType: 'number', hiddenLinesVisible: 'number' } as const;

/** The drawings that are being made, by their ids. */
const underWay = new Map<string, Promise<unknown>>();

/** Resolves once those of the documents that are being drawn are done, or have failed. */
export const drawingsMade = (documents: readonly ProjectDocument[]): Promise<unknown> =>
  Promise.allSettled(documents.map(({ id }) => underWay.get(id)));

export function drawingPaths(server: LocalServer, data: Data, opened: OpenModels): void {
  const { onForm } = userPaths(server, data);

  /** The samples come with the service. What was uploaded for a model is no page, and reading it needs another right. */
  async function pagesOf(documentId = ''): Promise<Buffer<ArrayBuffer> | undefined> {
    const { imported, documentType = '' } = findDocument(data, documentId) ?? {};
    if (!imported || !['PdfDocument', 'DrawingDocument'].includes(documentType)) return undefined;
    const own = data.files.read(filesOf(imported).upload);
    return own ? Buffer.from(own) : readFile(`service/pdf/${imported}.pdf`).catch(() => undefined);
  }
  for (const path of ['loadPdf', 'loadDrawingPdf'])
    server.on(`GET /prod/${path}/:document`, 'Read', async ({ params }) => {
      const content = await pagesOf(params.document);
      if (!content) return new Response(null, { status: 404 });
      return new Response(content, { headers: { 'Content-Type': 'application/pdf' } });
    });

  /** Without a model only the sheet is drawn. */
  async function draw(drawingId = '', parameters = '{}', modelId?: string) {
    const drawing = findDocument(data, drawingId);
    if (!drawing) return refuse(404, '文档不存在');
    const { aliasName, documentName } = findDocument(data, modelId ?? '') ?? drawing;
    const choice = fieldsIn(objectIn(parameters), chosen);
    try {
      const model = modelId === undefined ? undefined : opened(modelId).whole;
      const drawn = keep(drawingId, { name: aliasName ?? documentName, choice, model }, modelId);
      underWay.set(drawingId, drawn);
      return await drawn;
    } catch (error) {
      if (error instanceof Refusal) return refuse(409, error.message);
      console.error(`drawing of ${documentName}`, error);
      return refuse(500, '工程图生成失败，请稍后再试！');
    } finally {
      underWay.delete(drawingId);
    }
  }

  async function keep(drawingId: string, order: Order, drawnFrom?: string) {
    const { pages, picture } = await drawApart(order);
    const imported = randomUUID();
    await data.files.write(filesOf(imported).upload, pages);
    if (picture) await data.files.write(filesOf(imported).picture, picture);
    const files = { imported, drawnFrom, thumbnail: picture ? imported : '' };
    return replaceFiles(data, drawingId, files) || refuse(404, '文档不存在');
  }

  onForm('generateDrawingFromModelDoc', 'Write', (_, { drawingDocId, drawingParamsStr, modelDocId = '' }) =>
    draw(drawingDocId, drawingParamsStr, modelDocId),
  );
  onForm('generateEmptyDrawing', 'Write', (_, { drawingDocId, drawingParamsStr }) =>
    draw(drawingDocId, drawingParamsStr),
  );

  server.on('POST /prod/GetModelDocFromDrawingDoc', 'Read', async call => {
    const drawing = findDocument(data, (await fieldsOf(call)).drawingDocId ?? '');
    const model = drawing && documentsOf(data, drawing.projectId).find(({ id }) => id === drawing.drawnFrom);
    return model && shown(model, call);
  });
  onForm('GenerateDrawingPreview', 'Write', async (_, { documentId = '' }) => {
    const pages = await pagesOf(documentId);
    if (!pages) return refuse(404, '文档不存在');
    const name = 'sheet.pdf';
    const { thumbnail = [] } = await convert(new Map([[name, pages]]), name);
    const picture = `data:image/png;base64,${Buffer.from(thumbnail).toString('base64')}`;
    await renewPicture(data, documentId, picture);
    return Response.json(picture);
  });
}
