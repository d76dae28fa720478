import type { PDFDocumentProxy } from 'pdfjs-dist';
import { useEffect, useReducer, useRef, useState, useSyncExternalStore } from 'react';
import { onSharpness } from '../../../common/onSharpness.ts';
import { LoadFailure } from '../../../common/widgets/LoadFailure.tsx';
import { LoadingCover } from '../../../common/widgets/LoadingCover.tsx';
import { whileMoving } from '../../../common/within.ts';
import { baseURL } from '../../../settings.ts';
import { DocumentType } from '../documents/Document.ts';
import { tellOfPages, tellOfWholePages } from '../following/tellOfPages.ts';
import { openPdf } from './openPdf.ts';
import { PdfPage, useNear } from './PdfPage.tsx';
import styles from './PdfView.module.css';
import { useZoom } from './useZoom.ts';

type Props = {
  id: string;
  type: string;
  /** Another one each time the document is opened. */
  opened: object;
};

/** The pages of a PDF document, or of a drawing, one below the other; two fingers enlarge them. */
export function PdfView(props: Props) {
  const [tries, tryAgain] = useReducer((count: number) => count + 1, 0);
  return <Pdf key={tries} tryAgain={tryAgain} {...props} />;
}

function Pdf({ id, type, opened, tryAgain }: Props & { tryAgain: () => void }) {
  const isDrawing = type !== DocumentType.PdfDocument;
  // Somebody may have changed the drawing since.
  const pdf = useFile(`${baseURL}/${isDrawing ? 'loadDrawingPdf' : 'loadPdf'}/${id}`, isDrawing && opened);
  if (pdf === 'failed') return <LoadFailure reason="文档加载失败，请稍后再试" retry={tryAgain} />;
  if (pdf === 'locked') return <LoadFailure reason="文件已加密，无法查看。请去除密码后重新导入" />;
  if (!pdf) return <LoadingCover text="正在加载文档..." />;
  return <PdfPages pdf={pdf} />;
}

/** Loads the file anew for each `edition`. What is shown stays until the newer one is there. */
function useFile(url: string, edition: unknown) {
  const [pdf, setPdf] = useState<PDFDocumentProxy | 'failed' | 'locked'>();

  // biome-ignore lint/correctness/useExhaustiveDependencies: the same address may give another file
  useEffect(() => {
    const opening = openPdf(url);
    const opened = whileMoving(moved => {
      opening.onProgress = moved;
      return opening.promise;
    });
    const failed = (error?: Error) => {
      console.error('PDF', error);
      return error?.name === 'PasswordException' ? 'locked' : 'failed';
    };
    let isShown = false;
    opened.catch(failed).then(next => {
      if (opening.destroyed) return;
      isShown = typeof next === 'object';
      setPdf(shown => (isShown || typeof shown !== 'object' ? next : shown));
    });
    return () => {
      if (!isShown) opening.destroy();
    };
  }, [url, edition]);

  useEffect(() => {
    if (typeof pdf === 'object') return () => void pdf.destroy();
  }, [pdf]);
  return pdf;
}

/** Pages are added in blocks when the user gets near the last one, because a file can claim any number of them. */
const block = 10;

function PdfPages({ pdf }: { pdf: PDFDocumentProxy }) {
  const view = useRef<HTMLDivElement>(null);
  const width = useZoom(view);
  const sharpness = useSyncExternalStore(onSharpness, () => devicePixelRatio);
  useEffect(() => (view.current ? tellOfPages(view.current) : undefined), []);
  useEffect(() => {
    if (width === view.current?.clientWidth) tellOfWholePages();
  }, [width]);
  const [count, setCount] = useState(block);
  const numbers = Array.from({ length: Math.min(count, pdf.numPages) }, (_, index) => index + 1);
  return (
    <div ref={view} className={styles.view}>
      <div className={styles.pages}>
        {numbers.map(number => (
          <PdfPage key={number} pdf={pdf} number={number} width={width} sharpness={sharpness} />
        ))}
        {count < pdf.numPages && <NextPages key={count} add={() => setCount(count + block)} />}
      </div>
    </div>
  );
}

function NextPages({ add }: { add: () => void }) {
  const end = useRef<HTMLDivElement>(null);
  const near = useNear(end);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it stands for one addition
  useEffect(() => {
    if (near) add();
  }, [near]);
  return <div ref={end} />;
}
