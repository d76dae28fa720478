import { useLive } from '../../../common/LiveState.ts';
import { picture } from '../../../common/picture.ts';
import { useBackPress } from '../../../common/screen.ts';
import { leavesAsItCame } from '../../../common/widgets/leavesAsItCame.ts';
import { restsAfterChange } from '../../../common/widgets/restsAfterChange.ts';
import { type Coeditor, coeditorManager, FollowingStatus } from '../coeditors/coeditorManager.ts';
import { documentController } from '../documents/documentController.ts';
import styles from './CoeditorPanel.module.css';
import { followers } from './followers.ts';
import { following } from './following.ts';

const { FOLLOWEE, FOLLOWER, NORMAL } = FollowingStatus;

/** Who is in the project, and who follows whom. */
export function CoeditorPanel() {
  const { coeditorList, followers: own } = useLive(coeditorManager);
  const close = () => coeditorManager.list(false);
  useBackPress(true, close);
  function follow(coeditor: Coeditor) {
    following.follow(coeditor);
    close();
  }
  return (
    <section ref={leavesAsItCame} className={styles.panel} aria-label="协同人员">
      <header>
        <h2>协同人员</h2>
        <button type="button" aria-label="关闭" onClick={close}>
          <img src={picture('close.png')} width={14} height={14} alt="" />
        </button>
      </header>
      <ul ref={restsAfterChange}>
        {coeditorList.map(coeditor => {
          const { connectionId, userName, documentId } = coeditor;
          const followingStatus = coeditorManager.statusOf(coeditor);
          const isUser = connectionId === coeditorManager.connectionId;
          const place = documentController.getDocumentNameById(documentId);
          return (
            <li key={connectionId}>
              <span className={styles.name}>
                <bdi>{userName}</bdi>
                {!isUser && place && <small> - {place}</small>}
              </span>
              {isUser && <mark>您</mark>}
              {!isUser && followingStatus === NORMAL && (
                <button type="button" className={styles.follow} onClick={() => follow(coeditor)}>
                  跟随
                </button>
              )}
              {followingStatus === FOLLOWER && <mark>跟随者</mark>}
              {followingStatus === FOLLOWEE && <mark>操作者</mark>}
              {own.includes(coeditor) && (
                <button type="button" aria-label="移除跟随者" onClick={() => followers.remove(coeditor)}>
                  <img src={picture('close.png')} width={12} height={12} alt="" />
                </button>
              )}
            </li>
          );
        })}
      </ul>
    </section>
  );
}
