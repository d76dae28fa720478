import { picture } from '../../common/picture.ts';
import { getFormatTime } from '../../common/time.ts';
import { LongName } from '../../common/widgets/LongName.tsx';
import styles from './ProjectListItem.module.css';
import { Thumbnail } from './Thumbnail.tsx';

/** What a row shows of a project, a search result or a folder. */
export type ListedItem = {
  id: string | number;
  projectName?: string;
  folderName?: string;
  folderCode?: string | number;
  thumbnail?: string;
  isPrivate?: boolean;
  privateOwned?: boolean;
  lastEditTime?: Date | string | number;
  shareTime?: string | number;
};

type Props = {
  item: ListedItem;
  onPress: () => void;
  showInfoModal: () => void;
  share?: boolean;
  showShareModal?: () => void;
  /** With "share" the row shows when it was shared instead of when it was edited. */
  routeName?: string;
};

export function ProjectListItem({ item, onPress, showInfoModal, share, showShareModal, routeName }: Props) {
  const isProject = Boolean(item.projectName);
  const time = routeName === 'share' ? item.shareTime : item.lastEditTime;
  const address = item.thumbnail === 'unset' ? undefined : item.thumbnail;
  const canShare = share && (isProject || String(item.folderCode) === '0');
  return (
    <div className={styles.item}>
      <button type="button" className={styles.open} onClick={onPress}>
        {isProject ? <Thumbnail className={styles.thumbnail} address={address} /> : <FolderPicture />}
        <span className={styles.texts}>
          <span className={styles.name}>
            <LongName>{item.projectName || item.folderName || ''}</LongName>
          </span>
          {isProject && (
            <span className={styles.badge}>{item.isPrivate || item.privateOwned ? '私有' : '公开'}</span>
          )}
          <time className={styles.time}>{time ? getFormatTime(time) : ''}</time>
        </span>
      </button>
      {canShare && (
        <button type="button" className={styles.action} aria-label="分享" onClick={showShareModal}>
          <img src={picture('share.png')} alt="" />
        </button>
      )}
      <button type="button" className={styles.action} aria-label="详情" onClick={showInfoModal}>
        <img src={picture('info.png')} alt="" />
      </button>
    </div>
  );
}

function FolderPicture() {
  return (
    <span className={styles.folder}>
      <img src={picture('file.png')} alt="" />
    </span>
  );
}

export function ListSeparator() {
  return <div className={styles.separator} />;
}
