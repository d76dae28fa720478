import { lazy, Suspense, useEffect, useState } from 'react';
import { useLive } from '../../common/LiveState.ts';
import { say } from '../../common/notice.ts';
import { useParams, useTitle } from '../../common/screen.ts';
import { useBusEvent } from '../../common/useBusEvent.ts';
import { listenToCoeditors } from '../commands/coeditorNotices.ts';
import { ValueEntryView } from '../commands/panel/ValueEntryView.tsx';
import { CoeditorsButton } from '../commands/quickMenu/CoeditorsButton.tsx';
import { runningCommand } from '../commands/runningCommand.ts';
import './joinRooms.ts';
import { LoadingCover } from '../../common/widgets/LoadingCover.tsx';
import { sketchMode } from '../scene/sketchMode.ts';
import { CoeditorTip } from '../session/coeditors/CoeditorTip.tsx';
import { coeditorManager } from '../session/coeditors/coeditorManager.ts';
import { CommentPanel } from '../session/comments/CommentPanel.tsx';
import { commentManager } from '../session/comments/commentManager.ts';
import { DocumentType, hasPages } from '../session/documents/Document.ts';
import { CoeditorPanel } from '../session/following/CoeditorPanel.tsx';
import { FollowBanner } from '../session/following/FollowBanner.tsx';
import { knockAfterSleep } from '../session/joining/knockAfterSleep.ts';
import { openWorkspace } from '../session/joining/openWorkspace.ts';
import { opening } from '../session/opening.ts';
import { type KeptView, readView } from '../session/view/keptView.ts';
import { ModelView } from '../session/view/ModelView.tsx';
import { SketchBar } from '../sketch/bar/SketchBar.tsx';
import { modelTree } from '../tools/trees/modelTree.ts';
import { TreePanel } from '../tools/trees/TreePanel.tsx';
import { ConfirmBeforeTool } from './ConfirmBeforeTool.tsx';
import { DisconnectedModal } from './DisconnectedModal.tsx';
import { DrawingButton } from './DrawingButton.tsx';
import { FinishingWork } from './FinishingWork.tsx';
import { LoadingModel } from './LoadingModel.tsx';
import { leave } from './leave.ts';
import { OpeningFailure, TooLarge } from './OpeningFailure.tsx';
import { WorkSign } from './WorkSign.tsx';
import { WorkspaceQuickMenu } from './WorkspaceQuickMenu.tsx';
import styles from './WorkspaceScreen.module.css';

// The reader of pages is loaded only when it is needed, so that 3D documents needn't wait for it.
const PdfView = lazy(async () => ({ default: (await import('../session/pdf/PdfView.tsx')).PdfView }));

/** Elsewhere comments take the place of a command's panel: see the style sheet. */
const roomForBoth = '(min-width: 840px) and (min-height: 481px)';
const roomBesideTree = '(min-width: 1200px) and (min-height: 481px)';
/** There the comments cover the model's tree, too. */
const uprightPhone = '(max-width: 559px)';

/** One document of the current project, in 3D or as pages. */
export function WorkspaceScreen() {
  const { reload, seen } = useDocument();
  const { documentId, documentName, type, phase, failure, lost } = useLive(opening);
  const loading = phase === 'loading';
  const isDrawn = useIsDrawn(!loading);
  useTitle(documentName || undefined);
  useBusEvent('setStatusTip', (text, _category, duration) => text && say(text, duration ?? 3000));
  useBusEvent('rightsChanged', text => {
    say(text, 6000);
    reload();
  });
  useEffect(listenToCoeditors, []);
  useEffect(knockAfterSleep, []);
  const { panel } = useLive(runningCommand);
  const { active: sketching } = useLive(sketchMode);
  const { isOpen: commenting } = useLive(commentManager);
  useEffect(() => {
    // The comments would cover what the user has just begun.
    const room = modelTree.state.isOpen && !sketching ? roomBesideTree : roomForBoth;
    if ((panel || sketching) && !matchMedia(room).matches) commentManager.close();
  }, [panel, sketching]);
  const { isListed, following } = useLive(coeditorManager);
  const { isOpen: hasTree } = useLive(modelTree);
  useEffect(() => {
    if (hasTree && matchMedia(uprightPhone).matches) commentManager.close();
  }, [hasTree]);
  useEffect(() => {
    if (commenting && matchMedia(uprightPhone).matches) modelTree.close();
  }, [commenting]);
  if (phase === 'tooLarge') return <TooLarge />;
  if (phase === 'failed') return <OpeningFailure reason={failure} reload={reload} goBack={leave} />;

  const pages = hasPages(type);
  return (
    <>
      <ConfirmBeforeTool />
      <ValueEntryView />
      <DisconnectedModal reload={reload} goBack={leave} />
      {!loading && (
        <main className={styles.workspace}>
          {!pages && <WorkspaceQuickMenu />}
          <div className={styles.desk}>
            <div className={styles.model}>
              {hasTree && !sketching && (
                <TreePanel>{type === DocumentType.PartDocument && <DrawingButton />}</TreePanel>
              )}
              <div className={styles.view} data-following={Boolean(following)} data-sketching={sketching}>
                <Suspense fallback={<LoadingCover text="正在加载文档..." />}>
                  {pages ? <PdfView id={documentId} type={type} /> : <ModelView seen={seen} />}
                </Suspense>
                {!pages && !sketching && (
                  <div className={styles.people}>
                    <CoeditorsButton />
                  </div>
                )}
                {isListed && !sketching && <CoeditorPanel />}
                {following && <FollowBanner />}
                <CoeditorTip />
                {!pages && <WorkSign reload={reload} />}
              </div>
            </div>
            {panel}
            {commenting && <CommentPanel runningTool={() => runningCommand.state.tool} />}
          </div>
          {sketching && <SketchBar />}
          {!pages && !sketching && <footer className={styles.footer}>Volmera</footer>}
        </main>
      )}
      {(loading || !isDrawn) && !lost && (
        <LoadingModel documentName={documentName} reload={reload} goBack={leave} />
      )}
      <FinishingWork />
    </>
  );
}

/** Opens the document while the screen is shown. `reload` closes what is shown by then and opens it anew, as seen. */
function useDocument(): { reload: () => void; seen?: KeptView | undefined } {
  const [opened, open] = useState<{ documentId: string; seen?: KeptView | undefined }>(
    useParams<'Workspace'>(),
  );
  useEffect(() => openWorkspace(opened.documentId), [opened]);
  const reload = () => open({ documentId: opening.state.documentId, seen: readView() ?? opened.seen });
  return { reload, seen: opened.seen };
}

/** True once the browser has painted what is there since `ready`: the first picture of a large model takes its time. */
function useIsDrawn(ready: boolean): boolean {
  const [isDrawn, setDrawn] = useState(false);
  useEffect(() => {
    if (!ready) return setDrawn(false);
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => setDrawn(true));
    });
    return () => cancelAnimationFrame(frame);
  }, [ready]);
  return isDrawn;
}
