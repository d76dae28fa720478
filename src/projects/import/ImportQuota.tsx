import { useEffect, useState } from 'react';
import { reasonOf, say } from '../../common/notice.ts';
import { picture } from '../../common/picture.ts';
import { useLatest } from '../../common/useLatest.ts';
import { BusyButton } from '../../common/widgets/BusyButton.tsx';
import { Spinner } from '../../common/widgets/Spinner.tsx';
import styles from './ImportQuota.module.css';
import { getImportQuota, type Quota } from './quota.ts';

type Props = { close: () => void; importDoc: () => unknown };

/** What the import dialog shows: how often the user may still import today, and the button that starts it. */
export function ImportQuota({ close, importDoc }: Props) {
  const quota = useQuota(close);
  return (
    <div className={styles.quota}>
      <button type="button" className={styles.close} aria-label="关闭" onClick={close}>
        <img src={picture('close.png')} alt="" />
      </button>
      {quota ? (
        <>
          <p>今日总共导入次数：{quota.total}</p>
          <p>今日剩余导入次数：{quota.allowance}</p>
          {quota.allowance === 0 ? (
            <strong>导入剩余次数已为0</strong>
          ) : (
            <BusyButton className={styles.import} onPress={importDoc}>
              导入
            </BusyButton>
          )}
        </>
      ) : (
        <Spinner />
      )}
    </div>
  );
}

function useQuota(close: () => void): Quota | undefined {
  const [quota, setQuota] = useState<Quota>();
  const latestClose = useLatest(close);
  useEffect(() => {
    let isOpen = true;
    getImportQuota().then(
      answer => isOpen && setQuota(answer),
      error => {
        console.warn('import', error);
        if (!isOpen) return;
        latestClose.current();
        say(reasonOf(error, '导入失败，请稍后再试！'));
      },
    );
    return () => {
      isOpen = false;
    };
  }, [latestClose]);
  return quota;
}
