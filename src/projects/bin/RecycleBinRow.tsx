import { picture } from '../../common/picture.ts';
import { getFormatTime } from '../../common/time.ts';
import { Thumbnail } from '../list/Thumbnail.tsx';
import { ProjectItem } from '../records/items.ts';
import { displayName } from '../records/namedItem.ts';
import type { BinItem } from './RecycleBin.ts';
import styles from './RecycleBinRow.module.css';

export function RecycleBinRow({ item, showInfoModal }: { item: BinItem; showInfoModal: () => void }) {
  const isProject = item instanceof ProjectItem;
  return (
    <div className={styles.row}>
      {isProject ? (
        <Thumbnail className={styles.thumbnail} address={item.thumbnail} />
      ) : (
        <span className={styles.folder}>
          <img src={picture('file.png')} alt="" />
        </span>
      )}
      <div className={styles.texts}>
        <span className={styles.name}>{displayName(item, 'my')}</span>
        <span className={styles.facts}>
          {isProject && <b>{item.privateOwned ? '私有' : '公开'}</b>}
          <time>{item.lastEditTime ? getFormatTime(item.lastEditTime) : ''}</time>
        </span>
      </div>
      <button type="button" aria-label="详情" onClick={showInfoModal}>
        <img src={picture('info.png')} width={20} height={20} alt="" />
      </button>
    </div>
  );
}
