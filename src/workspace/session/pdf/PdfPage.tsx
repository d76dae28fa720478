import {
  type PDFDocumentProxy,
  type PDFPageProxy,
  RenderingCancelledException,
} from 'pdfjs-dist/legacy/build/pdf.mjs';
import { useEffect, useRef, useState } from 'react';
import { LoadFailure } from '../../../common/widgets/LoadFailure.tsx';
import { Spinner } from '../../../common/widgets/Spinner.tsx';
import styles from './PdfView.module.css';

/** Beyond this many pixels a phone refuses the canvas. */
const mostPixels = 12_000_000;

type Props = {
  pdf: PDFDocumentProxy;
  number: number;
  /** The width of the view around it. When that or the sharpness changes, the page is drawn anew. */
  width: number;
  /** How many pixels the screen has in a unit of the page. */
  sharpness: number;
};

type Picture = 'awaited' | 'shown' | 'failed';

/** One page, drawn while it is near the view and as finely as it is shown. */
export function PdfPage({ pdf, number, width, sharpness }: Props) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const [page, setPage] = useState<PDFPageProxy>();
  const [picture, setPicture] = useState<Picture>('awaited');
  const near = useNear(canvas);

  useEffect(() => {
    pdf.getPage(number).then(setPage, error => {
      console.error('PDF page', number, error);
      setPicture('failed');
    });
  }, [pdf, number]);

  useEffect(() => {
    if (!canvas.current || !page || !width) return;
    // The old picture stays when a finer one fails.
    const tell = (next: Picture) => setPicture(now => (now === 'shown' ? now : next));
    if (near) return draw(page, canvas.current, sharpness, tell);
    // A long document would fill the memory with pages that nobody sees.
    canvas.current.width = 0;
    setPicture('awaited');
  }, [page, near, width, sharpness]);

  const size = page?.getViewport({ scale: 1 }) ?? { width: 210, height: 297 };
  return (
    <div
      className={styles.page}
      data-open={page !== undefined}
      style={{ aspectRatio: size.width / size.height }}
    >
      <canvas ref={canvas} />
      {/* On the first page it goes on from the spinner that turned while the file came in. */}
      {picture === 'awaited' && <Spinner size={50} colour="var(--primary)" follows={number === 1} />}
      {picture === 'failed' && <LoadFailure reason="此页无法显示" />}
    </div>
  );
}

/** The old picture stands until the new one is finished. The result stops the drawing. */
function draw(
  page: PDFPageProxy,
  canvas: HTMLCanvasElement,
  sharpness: number,
  tell: (picture: Picture) => void,
): () => void {
  const { width, height } = page.getViewport({ scale: 1 });
  const shown = (canvas.clientWidth / width) * sharpness;
  const viewport = page.getViewport({ scale: Math.min(shown, Math.sqrt(mostPixels / (width * height))) });
  const picture = document.createElement('canvas');
  picture.width = viewport.width;
  picture.height = viewport.height;
  const drawing = page.render({ canvas: picture, viewport });
  drawing.promise
    .then(() => {
      canvas.width = picture.width;
      canvas.height = picture.height;
      canvas.getContext('2d')?.drawImage(picture, 0, 0);
      tell('shown');
    })
    .catch(error => {
      // A page that leaves the window stops drawing, which it reports as a failure.
      if (error instanceof RenderingCancelledException) return;
      console.error('PDF page', error);
      tell('failed');
    })
    .finally(() => {
      picture.width = 0;
    });
  return () => drawing.cancel();
}

/** Whether the element is less than half a view out of sight. More pages at once would hold up the one in view. */
export function useNear(element: React.RefObject<HTMLElement | null>): boolean {
  const [near, setNear] = useState(false);
  useEffect(() => {
    if (!element.current) return;
    // Around the window the margin would add nothing, because the view cuts off what it doesn't show.
    const root = element.current.closest(`.${styles.view}`);
    const watcher = new IntersectionObserver(entries => setNear(entries.at(-1)?.isIntersecting ?? false), {
      root,
      rootMargin: '50%',
    });
    watcher.observe(element.current);
    return () => watcher.disconnect();
  }, [element]);
  return near;
}
