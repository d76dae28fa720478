import type { PDFPageProxy } from 'pdfjs-dist';
import { ground } from './size.ts';

/** A drawing fits in whole, of a text only the beginning is seen. */
export async function drawPage(page: PDFPageProxy, canvas: HTMLCanvasElement): Promise<void> {
  const pen = canvas.getContext('2d');
  if (!pen) throw new Error('no canvas');
  const own = page.getViewport({ scale: 1 });
  const isLandscape = own.width > own.height;
  const scale = isLandscape
    ? Math.min((canvas.height * 0.88) / own.height, (canvas.width * 0.93) / own.width)
    : (canvas.width * 0.6) / own.width;
  const offsetX = (canvas.width - own.width * scale) / 2;
  const offsetY = isLandscape ? (canvas.height - own.height * scale) / 2 : canvas.height * 0.06;
  pen.fillStyle = ground;
  pen.fillRect(0, 0, canvas.width, canvas.height);
  pen.fillStyle = '#ffffff';
  pen.fillRect(offsetX, offsetY, own.width * scale, own.height * scale);
  const viewport = page.getViewport({ scale, offsetX, offsetY });
  await page.render({ canvas, viewport, background: 'transparent' }).promise;
}
