import { accepted } from '../../common/httpClient.ts';
import { identityManager } from '../../common/identityManager.ts';
import { useLive } from '../../common/LiveState.ts';
import { failingAs } from '../../common/notice.ts';
import { picture } from '../../common/picture.ts';
import { useBusEvent } from '../../common/useBusEvent.ts';
import { BusyButton } from '../../common/widgets/BusyButton.tsx';
import { rest, restsAfterChange } from '../../common/widgets/restsAfterChange.ts';
import type { RowList } from '../list/RowList.ts';
import type { NamedItem } from '../records/namedItem.ts';
import styles from './ShareDialog.module.css';
import { accessRightsText, accessRightText, type Share, withdrawShare } from './sharing.ts';

type Props = { item: NamedItem; shares: RowList<Share> };

/** With whom the item is shared. Who may, can take a share back. */
export function ShareRows({ item, shares }: Props) {
  const { userId } = useLive(identityManager);
  const { rows, failed, reason } = useLive(shares);
  useBusEvent('loadAnew', () => void shares.refresh('quietly'));
  if (rows.length === 0 && !failed) return null;

  const permitEditSharerInfo = ({ concatenated, sharerId, isOwners }: Share) =>
    !concatenated && (isOwners || String(sharerId) === String(userId));

  async function withdraw(sharer: Share) {
    try {
      await failingAs('请稍后操作', accepted(withdrawShare(item, sharer)));
      shares.remove(sharer);
    } finally {
      // A refusal says that the list is out of date, too.
      shares.refresh();
    }
  }

  return (
    <div ref={movesDialog} className={styles.shares}>
      <div className={styles.head}>
        <span>用户名</span>
        <span>权限</span>
      </div>
      <ul ref={restsAfterChange}>
        {rows.map(sharer => (
          <li key={sharer.id}>
            <span>{sharer.targetName}</span>
            <span>
              {sharer.concatenated && <img src={picture('file.png')} width={16} alt="" />}
              {accessRightText(sharer.permission)}
              <small>{accessRightsText(sharer.accessRights)}</small>
            </span>
            {permitEditSharerInfo(sharer) && (
              <BusyButton className={styles.withdraw} aria-label="取消分享" onPress={() => withdraw(sharer)}>
                <img src={picture('remove.png')} width={14} alt="" />
              </BusyButton>
            )}
          </li>
        ))}
      </ul>
      {failed && reason && <p role="status">{reason}</p>}
    </div>
  );
}

/** The dialog grows when the first rows come: a finger on its way to the close icon would take back a share. */
function movesDialog(shares: HTMLElement | null): void {
  rest(shares?.closest('form') ?? null);
}
