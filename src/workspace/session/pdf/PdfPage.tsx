import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import { useEffect, useRef, useState } from 'react';
import styles from './PdfView.module.css';

/** Beyond this many pixels a phone refuses the canvas. */
const mostPixels = 12_000_000;

type Props = { pdf: PDFDocumentProxy; number: number; zoom: number };

/** One page, drawn while it is near the window and as finely as it is shown. */
export function PdfPage({ pdf, number, zoom }: Props) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const [page, setPage] = useState<PDFPageProxy>();
  const near = useNear(canvas);

  useEffect(() => {
    pdf.getPage(number).then(setPage, error => console.error('PDF page', number, error));
  }, [pdf, number]);

  useEffect(() => {
    if (!canvas.current || !page || !near) return;
    const { width, height } = page.getViewport({ scale: 1 });
    const shown = (canvas.current.clientWidth / width) * devicePixelRatio;
    const scale = Math.min(shown * zoom, Math.sqrt(mostPixels / (width * height)));
    const viewport = page.getViewport({ scale });
    canvas.current.width = viewport.width;
    canvas.current.height = viewport.height;
    const drawing = page.render({ canvas: canvas.current, viewport });
    // A page that left the window stops drawing, which it reports as a failure.
    drawing.promise.catch(() => {});
    return () => drawing.cancel();
  }, [page, near, zoom]);

  const { width = 210, height = 297 } = page?.getViewport({ scale: 1 }) ?? {};
  return <canvas ref={canvas} className={styles.page} style={{ aspectRatio: width / height }} />;
}

function useNear(element: React.RefObject<Element | null>): boolean {
  const [near, setNear] = useState(false);
  useEffect(() => {
    if (!element.current) return;
    const watcher = new IntersectionObserver(entries => setNear(entries.at(-1)?.isIntersecting ?? false), {
      rootMargin: '100%',
    });
    watcher.observe(element.current);
    return () => watcher.disconnect();
  }, [element]);
  return near;
}
