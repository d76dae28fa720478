// The first page of a PDF, as its picture in the lists.
import { resolve } from 'node:path';
import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { PNG } from 'pngjs';
import { Unreadable } from '../CadModel.ts';
import { drawPage } from './drawPage.ts';
import { height, width } from './size.ts';

/** Some machines have no canvas. They read all files but PDF. */
const canvas = await import('@napi-rs/canvas').catch(() => undefined);
const library = canvas && (await import('pdfjs-dist/legacy/build/pdf.mjs'));

// Many files count on a Chinese font of the machine. By its usual name the canvas finds one without Chinese.
[
  'PingFang SC',
  'Microsoft YaHei',
  'Noto Sans CJK SC',
  'Noto Sans CJK JP',
  'Noto Sans SC',
  'WenQuanYi Zen Hei',
  'Droid Sans Fallback',
].find(name => canvas?.GlobalFonts.setAlias(name, 'sans-serif'));

const folder = (name: string) => `${resolve('node_modules/pdfjs-dist', name)}/`;

/** `tell` is called once the first page is there: a damaged file may open without one. */
export async function drawPdf(content: Uint8Array = new Uint8Array(), tell = () => {}): Promise<Uint8Array> {
  if (!library) throw new Error('no canvas');
  const opening = library.getDocument({
    data: new Uint8Array(content),
    cMapUrl: folder('cmaps'),
    standardFontDataUrl: folder('standard_fonts'),
    wasmUrl: folder('wasm'),
  }).promise;
  const page = await opening.then(firstPage).catch(error => {
    throw new Unreadable(error?.name === 'PasswordException' ? 'LOCKED' : 'DAMAGED');
  });
  tell();
  const canvases = (await opening).canvasFactory as {
    create(width: number, height: number): { canvas: HTMLCanvasElement };
  };
  const { canvas } = canvases.create(width, height);
  await drawPage(page, canvas);
  const picture = new PNG({ width, height });
  picture.data.set(canvas.getContext('2d')?.getImageData(0, 0, width, height).data ?? []);
  return PNG.sync.write(picture, { colorType: 2 });
}

async function firstPage(pdf: PDFDocumentProxy): Promise<PDFPageProxy> {
  const page = await pdf.getPage(1);
  // Where the library finds no page, it may give out an empty one that isn't in the file.
  const isThere = page.ref !== null || (await page.getOperatorList()).fnArray.length > 0;
  if (!isThere) throw new Error('no page');
  return page;
}
