import {
  GlobalWorkerOptions,
  getDocument,
  type PDFDocumentLoadingTask,
} from 'pdfjs-dist/legacy/build/pdf.mjs';
import workerUrl from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?url';

GlobalWorkerOptions.workerSrc = workerUrl;
const files = new URL(`${import.meta.env.BASE_URL}pdf/`, document.baseURI).href;

const mostPixels = 64_000_000;

/** The file comes from the service, which needs the session cookie. */
export function openPdf(url: string): PDFDocumentLoadingTask {
  return getDocument({
    url,
    withCredentials: true,
    // A file of some kilobytes can hold a picture that no phone has the memory for. It is left out.
    maxImageSize: mostPixels,
    cMapUrl: `${files}cmaps/`,
    standardFontDataUrl: `${files}standard_fonts/`,
    wasmUrl: `${files}wasm/`,
  });
}
