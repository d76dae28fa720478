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

type Props = { id: string; type: string };

/** The pages of a PDF document, or of a drawing, one below the other; two fingers enlarge them. */
export function PdfView(props: Props) {
  const [tries, tryAgain] = useReducer((count: number) => count + 1, 0);
  return <Pdf key={tries} tryAgain={tryAgain} {...props} />;
}

function Pdf({ id, type, tryAgain }: Props & { tryAgain: () => void }) {
  const url = `${baseURL}/${type === DocumentType.PdfDocument ? 'loadPdf' : 'loadDrawingPdf'}/${id}`;
  const [pdf, setPdf] = useState<PDFDocumentProxy | 'failed' | 'locked'>();

  useEffect(() => {
    const opening = openPdf(url);
    const opened = whileMoving(moved => {
      opening.onProgress = moved;
      return opening.promise;
    });
    opened.then(setPdf, error => {
      console.error('PDF', error);
      setPdf(error?.name === 'PasswordException' ? 'locked' : 'failed');
    });
    return () => void opening.destroy();
  }, [url]);

  if (pdf === 'failed') return <LoadFailure reason="文档加载失败，请稍后再试" retry={tryAgain} />;
  if (pdf === 'locked') return <LoadFailure reason="文件已加密，无法查看。请去除密码后重新导入" />;
  if (!pdf) return <LoadingCover text="正在加载文档..." />;
  return <PdfPages pdf={pdf} />;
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
