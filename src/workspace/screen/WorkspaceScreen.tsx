import { SpinLoading } from 'antd-mobile';
import { lazy, Suspense, useEffect, useRef, useState } from 'react';
import { eventBus } from '../../common/eventBus.ts';
import { useLive } from '../../common/LiveState.ts';
import { navigation } from '../../common/navigation.ts';
import type { Routes } from '../../common/routes.ts';
import { useParams, useTitle } from '../../common/screen.ts';
import { clientHost } from '../../common/settings.ts';
import { useBusEvent } from '../../common/useBusEvent.ts';
import { Toast, type ToastHandle } from '../../common/widgets/Toast.tsx';
import { openUrl } from '../../platform/apps.ts';
import { isInWebView } from '../../platform/webView.ts';
import { listenToCoeditors } from '../commands/coeditorNotices.ts';
import { runningCommand } from '../commands/runningCommand.ts';
import '../joinRooms.ts';
import { DocumentType } from '../session/documents/Document.ts';
import { documentController } from '../session/documents/documentController.ts';
import { openWorkspace } from '../session/openWorkspace.ts';
import { ModelView } from '../session/view/ModelView.tsx';
import { DisconnectedModal } from './DisconnectedModal.tsx';
import { Question } from './Question.tsx';
import { WorkspaceQuickMenu } from './WorkspaceQuickMenu.tsx';
import styles from './WorkspaceScreen.module.css';

// A 3D document shouldn't wait for a reader of pages.
const PdfView = lazy(async () => ({ default: (await import('../session/pdf/PdfView.tsx')).PdfView }));

/** One document of the current project, in 3D or as pages. */
export function WorkspaceScreen() {
  const { shown, loading, contOpen, refreshTip, reload } = useOpening();
  const { documentId, documentName, type } = shown;
  const toast = useRef<ToastHandle>(null);
  useTitle(documentName);
  const tell = (text: string, duration = 3000) => text && toast.current?.show(text, true, duration);
  useBusEvent('setStatusTip', (text, _category, duration) => tell(text, duration));
  useBusEvent('setCoeditorTip', text => tell(text, 1500));
  useEffect(listenToCoeditors, []);
  const { panel } = useLive(runningCommand);
  const pages = type === DocumentType.PdfDocument || type === DocumentType.DrawingDocument;
  return (
    <>
      <Toast ref={toast} style={{ top: 110 }} />
      <Question />
      <DisconnectedModal visible={refreshTip} reload={reload} goBack={leave} />
      {loading ? (
        !refreshTip && <Loading documentName={documentName} contOpen={contOpen} />
      ) : (
        <main className={styles.workspace}>
          {!pages && <WorkspaceQuickMenu />}
          <div className={styles.desk}>
            <div className={styles.view}>
              <Suspense>{pages ? <PdfView id={documentId} type={type} /> : <ModelView />}</Suspense>
              {type === DocumentType.AssemblyDocument && <p className={styles.notice}>暂不支持显示装配体</p>}
            </div>
            {panel}
          </div>
          {!pages && <footer className={styles.footer}>Volmera</footer>}
        </main>
      )}
    </>
  );
}

/** Opened by its address the workspace is the only screen; in the web view the way back is that of the app around it. */
function leave(): void {
  if (navigation.entries.length > 1) navigation.goBack();
  else if (isInWebView) history.back();
  else navigation.reset('Home');
}

type Shown = Pick<Routes['Workspace'], 'documentId' | 'documentName' | 'type'>;

const start = { loading: true, contOpen: false, refreshTip: false };

/** Opens the document while the screen is there; `reload` closes what is shown by then and opens it anew. */
function useOpening() {
  const [opened, open] = useState<Shown>(useParams<'Workspace'>());
  const [state, setState] = useState({ ...start, shown: opened });

  useEffect(() => {
    const update = (change: Partial<typeof state>) => setState(old => ({ ...old, ...change }));
    update({ ...start, shown: opened });
    const ends = [
      eventBus.on('loadStart', () => update({ loading: true, ...switched() })),
      eventBus.on('loadFinish', () => update({ loading: false })),
      eventBus.on('contOpen', () => update({ contOpen: true })),
      eventBus.on('showRefreshTip', () => {
        runningCommand.end();
        update({ refreshTip: true });
      }),
    ];
    const close = openWorkspace(opened.documentId);
    return () => {
      close();
      for (const end of ends) end();
    };
  }, [opened]);

  return { ...state, reload: () => open({ ...state.shown }) };
}

/** The document that has taken the place of the one that the screen opened. */
function switched(): { shown: Shown } | undefined {
  const document = documentController.activeDocument;
  return (
    document && { shown: { documentId: document.id, documentName: document.getName(), type: document.type } }
  );
}

function Loading({ documentName, contOpen }: { documentName: string; contOpen: boolean }) {
  if (!contOpen)
    return (
      <div className={styles.loading}>
        <SpinLoading color="primary" style={{ '--size': '50px' }} />
        <p>{`${documentName}  Loading... `}</p>
      </div>
    );
  const address = `${clientHost}/account/login`;
  return (
    <div className={styles.loading}>
      <p>
        手机内存不足，请在电脑端
        <button type="button" onClick={() => openUrl(address)}>
          {address}
        </button>
        进行操作
      </p>
    </div>
  );
}
