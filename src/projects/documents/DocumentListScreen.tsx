import { useCallback, useEffect, useRef, useState } from 'react';
import { eventBus } from '../../common/eventBus.ts';
import { isGone } from '../../common/httpClient.ts';
import { useLive } from '../../common/LiveState.ts';
import { navigation } from '../../common/navigation.ts';
import { say } from '../../common/notice.ts';
import { pause } from '../../common/pause.ts';
import { useIsOnTop, useLevels, useParams, useReturn } from '../../common/screen.ts';
import { slide } from '../../common/slide.ts';
import { useBusEvent } from '../../common/useBusEvent.ts';
import { useLatest } from '../../common/useLatest.ts';
import { LoadFailure } from '../../common/widgets/LoadFailure.tsx';
import { appManager } from '../../workspace/session/appManager.ts';
import type { Document } from '../../workspace/session/documents/Document.ts';
import { AppBar } from '../bars/AppBar.tsx';
import { Breadcrumbs } from '../bars/Breadcrumbs.tsx';
import { OrderBar } from '../bars/OrderBar.tsx';
import type { ImportDialogHandle } from '../import/ImportDialog.tsx';
import { ImportPanel } from '../import/ImportPanel.tsx';
import { intoProjectImporter } from '../import/importers.ts';
import { Loading } from '../list/RowListView.tsx';
import { HelpMenu, SortMenu } from '../menus/barMenus.tsx';
import { ProjectType } from '../records/enums.ts';
import { DocumentDialogs, type DocumentDialogsHandle } from './DocumentDialogs.tsx';
import { DocumentLevels } from './DocumentLevels.tsx';
import styles from './DocumentListScreen.module.css';
import { DocumentMenu } from './DocumentMenu.tsx';
import { MissingPartsModal } from './MissingPartsModal.tsx';
import { ProjectDocuments } from './ProjectDocuments.ts';

/** The documents of the current project, one folder level at a time. */
export function DocumentListScreen() {
  const { projectName, parentRoute } = useParams<'DocumentList'>();
  const [projectId] = useState(() => appManager.projectId);
  const [documents] = useState(() => new ProjectDocuments(projectId));
  const { path, loaded, failed, reason, lacking, kind } = useLive(documents);
  const dialogs = useRef<DocumentDialogsHandle>(null);
  const imports = useRef<ImportDialogHandle>(null);

  const reload = useReload(documents);
  useLevels(path.length, () => documents.up());

  const importDoc = () =>
    imports.current?.checkImport(() => intoProjectImporter.importDoc(projectId, documents.folderCode));

  const longPress = useCallback((document: Document) => dialogs.current?.offer(document), []);

  return (
    <div className={styles.screen}>
      <AppBar title={path.at(-1)?.getName() ?? projectName} goBack={() => navigation.goBack()}>
        <HelpMenu items={['帮助手册', '指导教程', '问题反馈']} />
        <SortMenu list={documents} />
      </AppBar>
      {loaded && (
        <Breadcrumbs
          projectName={projectName}
          gotoIndex={() => slide('back', () => documents.open())}
          folders={path}
          titleOf={folder => folder.getName()}
          titleOnPress={folder => slide('back', () => documents.open(folder))}
        >
          <OrderBar
            name="document"
            sort={false}
            filter={kind}
            classifyDoc={kind => documents.classify(kind)}
          />
        </Breadcrumbs>
      )}
      <ImportPanel ref={imports} />
      <div className={styles.body}>
        {failed && <LoadFailure reason={reason} retry={() => reload()} />}
        {!loaded && !failed && <Loading text="Loading..." />}
        {loaded && (
          <DocumentLevels
            documents={documents}
            projectId={projectId}
            longPress={parentRoute === ProjectType.my ? longPress : undefined}
          />
        )}
      </div>
      {loaded && parentRoute !== ProjectType.public && (
        <DocumentMenu
          projectId={projectId}
          folderCode={documents.folderCode}
          created={folder => {
            documents.add(folder);
            reload();
          }}
          importDoc={importDoc}
        />
      )}
      <DocumentDialogs ref={dialogs} />
      <MissingPartsModal assembly={lacking} />
    </div>
  );
}

/** Loads the documents whenever something may have changed them, and tells why that failed. */
function useReload(documents: ProjectDocuments) {
  const isOnTop = useLatest(useIsOnTop());
  const reload = useCallback(
    async (manner?: 'quietly') => {
      try {
        await documents.reload();
      } catch (error) {
        console.warn('documents', error);
        if (manner) return;
        // The lists behind still show a project that was deleted elsewhere.
        if (isGone(error)) eventBus.emit('loadAnew');
        const { loaded, reason } = documents.state;
        // Without any documents the reason stands in their place.
        if (loaded && isOnTop.current()) say(reason);
      }
    },
    [documents, isOnTop],
  );
  useEffect(() => void reload(), [reload]);
  useBusEvent('updateList', deleted => {
    if (deleted) documents.remove(deleted);
    reload();
  });
  useBusEvent('renamed', (document, field, name) => {
    if (field === 'aliasName') documents.rename(document, name);
  });
  useBusEvent('loadAnew', () => reload('quietly'));
  // A document that is gone leaves at once. What the workspace has changed comes later: it sends the last pictures and
  // names while it closes.
  useReturn(async () => {
    await reload();
    await pause(1000);
    if (isOnTop.current()) reload();
  });
  return reload;
}
