import { useCallback, useRef } from 'react';
import { useLive } from '../../common/LiveState.ts';
import { navigation } from '../../common/navigation.ts';
import { slide } from '../../common/slide.ts';
import { webWorkspaceAddress } from '../../common/webWorkspace.ts';
import { type Document, DocumentType, rootCode } from '../../workspace/session/documents/Document.ts';
import { EmptyView } from '../list/EmptyView.tsx';
import { DocumentCard } from './DocumentCard.tsx';
import { DocumentGrid } from './DocumentGrid.tsx';
import styles from './DocumentLevels.module.css';
import type { ProjectDocuments } from './ProjectDocuments.ts';

type Props = {
  documents: ProjectDocuments;
  projectId: string;
  longPress?: ((document: Document) => void) | undefined;
};

/** The cards of the open folder, and behind them those that lie beside it. */
export function DocumentLevels({ documents, projectId, longPress }: Props) {
  const { path, shown, around, sought } = useLive(documents);
  const open = useCallback(
    (document: Document) => {
      if (document.type === DocumentType.FolderDocument) slide('forward', () => documents.open(document));
      else navigation.navigate('ToWeb', { url: webWorkspaceAddress({ projectId, documentId: document.id }) });
    },
    [documents, projectId],
  );
  const renderCard = useCallback(
    (document: Document) => (
      <DocumentCard key={document.id} item={document} onPress={open} longPress={longPress} />
    ),
    [open, longPress],
  );

  /** How far each level was scrolled. */
  const places = useRef(new Map<string, number>());
  const level = (state: 'top' | 'next', code: string, cards: readonly Document[]) => (
    <div key={code} className={styles.level} data-level={state} inert={state === 'next'}>
      {cards.length === 0 ? (
        <EmptyView />
      ) : (
        <DocumentGrid
          documents={cards}
          sought={state === 'top' ? sought : undefined}
          level={code}
          places={places.current}
          renderCard={renderCard}
        />
      )}
    </div>
  );
  return [
    around && level('next', path.at(-2)?.id ?? rootCode, around),
    level('top', documents.folderCode, shown),
  ];
}
