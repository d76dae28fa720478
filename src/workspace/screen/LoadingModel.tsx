import { LoadingCover } from '../../common/widgets/LoadingCover.tsx';
import styles from './LoadingModel.module.css';
import { LongWait } from './LongWait.tsx';
import { WaysOut } from './WaysOut.tsx';

type Props = { documentName: string; reload: () => void; goBack: () => void };

/** A large model takes minutes to compute or to arrive, and loading it anew would begin from the start. */
export function LoadingModel({ documentName, reload, goBack }: Props) {
  return (
    <LoadingCover text={documentName ? `${documentName}  Loading... ` : undefined}>
      <LongWait awaited={documentName}>
        <div className={styles.ways}>
          <p>仍在加载，大型模型需要几分钟</p>
          <WaysOut reload={reload} goBack={goBack} />
        </div>
      </LongWait>
    </LoadingCover>
  );
}
