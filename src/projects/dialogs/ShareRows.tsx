import { accepted } from '../../common/httpClient.ts';
import { identityManager } from '../../common/identityManager.ts';
import { useLive } from '../../common/LiveState.ts';
import { failingAs } from '../../common/notice.ts';
import { picture } from '../../common/picture.ts';
import { BusyButton } from '../../common/widgets/BusyButton.tsx';
import type { NamedItem } from '../records/namedItem.ts';
import styles from './ShareDialog.module.css';
import { accessRightsText, accessRightText, type SharerInfo, withdrawShare } from './sharing.ts';

type Props = {
  item: NamedItem;
  shares: readonly SharerInfo[];
  /** The user's own rights on the item. */
  rights: readonly string[];
  reload: () => Promise<void>;
};

/** With whom the item is shared. Who may, can take a share back. */
export function ShareRows({ item, shares, rights, reload }: Props) {
  const { userId } = useLive(identityManager);
  if (shares.length === 0) return null;

  const permitEditSharerInfo = ({ concatenated, sharerId }: SharerInfo) =>
    !concatenated && (rights.includes('Owner') || String(sharerId) === String(userId));

  async function withdraw(sharer: SharerInfo) {
    await failingAs('请稍后操作', accepted(withdrawShare(item, sharer)));
    await reload();
  }

  return (
    <div className={styles.shares}>
      <div className={styles.head}>
        <span>用户名</span>
        <span>权限</span>
      </div>
      <ul>
        {shares.map(sharer => (
          <li key={sharer.targetId}>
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
    </div>
  );
}
