import { memo } from 'react';
import { picture } from '../../common/picture.ts';
import { getFormatTime } from '../../common/time.ts';
import { LongName } from '../../common/widgets/LongName.tsx';
import { type Document, DocumentType } from '../../workspace/session/documents/Document.ts';
import { Thumbnail } from '../list/Thumbnail.tsx';
import styles from './DocumentCard.module.css';
import { usePress } from './usePress.ts';

type Props = {
  item: Document;
  onPress: (document: Document) => void;
  /** Left out where the user may not change the project. */
  longPress?: (document: Document) => void;
};

const icons: Partial<Record<DocumentType, string>> = {
  PartDocument: 'part',
  DrawingDocument: 'drawing',
  PdfDocument: 'drawing',
  FolderDocument: 'folder',
  ToConvertDocument: 'toConvert',
};

export const DocumentCard = memo(function DocumentCard({ item, onPress, longPress }: Props) {
  const press = usePress(() => onPress(item), longPress && (() => longPress(item)));
  return (
    <button type="button" className={styles.card} {...press}>
      <span className={styles.title}>
        <img src={picture(`documents/${icons[item.type] ?? 'assembly'}.png`)} alt="" />
        <span>
          <LongName>{item.getName()}</LongName>
        </span>
      </span>
      <Picture item={item} />
      <time>{item.createTime ? getFormatTime(item.createTime) : ''}</time>
    </button>
  );
});

function Picture({ item: { thumbnail, type } }: { item: Document }) {
  const address = thumbnail === 'unset' ? '' : thumbnail;
  const isPlainFolder = type === DocumentType.FolderDocument && !address;
  if (isPlainFolder) return <img className={styles.folder} src={picture('file.png')} alt="" />;
  return <Thumbnail className={styles.picture} address={address} />;
}
