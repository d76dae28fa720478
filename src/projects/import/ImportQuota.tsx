import { useEffect, useState } from 'react';
import { useAttempt } from '../../common/attempt.ts';
import { reasonOf, say } from '../../common/notice.ts';
import { useLatest } from '../../common/useLatest.ts';
import { DialogFooter, DialogFrame } from '../../common/widgets/DialogFrame.tsx';
import { Spinner } from '../../common/widgets/Spinner.tsx';
import styles from './ImportQuota.module.css';
import { getImportQuota, type Quota } from './quota.ts';

type Props = { close: () => void; importDoc: () => unknown };

/** What the import dialog shows: how often the user may still import today, and the button that starts it. */
export function ImportQuota({ close, importDoc }: Props) {
  const quota = useQuota(close);
  const [start, busy] = useAttempt(importDoc);
  return (
    <DialogFrame title="导入" close={close}>
      <div className={styles.quota}>
        {quota ? (
          <>
            今日总共导入次数：{quota.total}
            <br />
            今日剩余导入次数：{quota.allowance}
            {quota.allowance === 0 && <strong>导入剩余次数已为0</strong>}
          </>
        ) : (
          <Spinner />
        )}
      </div>
      {quota !== undefined && quota.allowance !== 0 && <DialogFooter action="导入" run={start} busy={busy} />}
    </DialogFrame>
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
