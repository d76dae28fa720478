import { useLive } from '../../../common/LiveState.ts';
import { coeditorManager } from '../coeditors/coeditorManager.ts';
import styles from './FollowBanner.module.css';
import { following } from './following.ts';

/** Frames the view while it shows what a co-editor does. */
export function FollowBanner() {
  const name = useLive(coeditorManager).following?.userName;
  return (
    <div className={styles.frame}>
      <button type="button" onClick={() => following.stop()}>
        正在跟随<bdi>{name}</bdi>，单击此处即可退出
      </button>
    </div>
  );
}
