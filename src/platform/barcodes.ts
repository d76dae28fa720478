import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';
import wasmFile from 'zxing-wasm/reader/zxing_reader.wasm?url';

// By default the library loads this file from the internet, which phones in a company's network may not reach.
prepareZXingModule({ overrides: { locateFile: () => wasmFile } });

/** The texts of the QR codes and article numbers in a picture. */
export async function readCodes(picture: Blob | ImageData): Promise<string[]> {
  const found = await readBarcodes(picture, { formats: ['QRCode', 'EAN13'], tryHarder: true });
  return found.map(({ text }) => text);
}

const pause = 120;

/** Tells what codes the camera sees, picture by picture, until `signal` ends it. */
export async function watchCodes(
  video: HTMLVideoElement,
  signal: AbortSignal,
  tell: (codes: string[]) => void,
): Promise<void> {
  const context = new OffscreenCanvas(0, 0).getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('no canvas');
  while (!signal.aborted) {
    if (video.videoWidth > 0 && !document.hidden) {
      const codes = await readCodes(grab(video, context));
      if (!signal.aborted) tell(codes);
    }
    await new Promise(resolve => setTimeout(resolve, pause));
  }
}

/** In pixels. A code that fills a fair part of the picture can be read at this size. */
const longSide = 800;

function grab(video: HTMLVideoElement, context: OffscreenCanvasRenderingContext2D): ImageData {
  const { canvas } = context;
  const scale = Math.min(1, longSide / Math.max(video.videoWidth, video.videoHeight));
  canvas.width = Math.round(video.videoWidth * scale);
  canvas.height = Math.round(video.videoHeight * scale);
  context.drawImage(video, 0, 0, canvas.width, canvas.height);
  return context.getImageData(0, 0, canvas.width, canvas.height);
}
