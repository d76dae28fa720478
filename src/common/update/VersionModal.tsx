import { useEffect, useState } from 'react';
import { installPackage } from '../../platform/appPackage.ts';
import { device } from '../../platform/device.ts';
import { webHost } from '../../settings.ts';
import { useAttempt } from '../attempt.ts';
import { failingAs } from '../notice.ts';
import { showActions } from '../widgets/actionSheet.ts';
import { DialogFooter, DialogFrame } from '../widgets/DialogFrame.tsx';
import { ModalCard } from '../widgets/PopupModal.tsx';
import type { AppMarket } from './appMarkets.ts';
import { closeVersionModal, getForcedUpdate, goAppStore, unUpdate } from './checkVersion.ts';
import styles from './VersionModal.module.css';

const packageUrl = `${webHost}/appversion/Volmera_APP.apk`;

type Props = {
  visible: boolean;
  /** The offered version and its release notes. */
  code: string;
  info: string;
  compare: '' | 'main' | 'second';
  /** Markets to choose from; without any the package comes from the service. */
  storeList: readonly AppMarket[];
  openMarket: (appName: string) => void;
};

export function VersionModal({ visible, code, info, compare, storeList, openMarket }: Props) {
  const [isUpdate, setIsUpdate] = useState('');
  useEffect(() => {
    getForcedUpdate().then(setIsUpdate);
  }, []);

  /** Which share of the package has arrived. */
  const [arrived, setArrived] = useState<number>();

  const isMain = compare === 'main';
  const postpone = isMain ? closeVersionModal : unUpdate;
  const canPostpone = isMain ? device === 'ios' && isUpdate !== 'main' : true;

  async function update() {
    if (device === 'ios') return goAppStore();
    if (storeList.length)
      return showActions(
        storeList.map(({ appName }) => ({ name: appName, handle: () => openMarket(appName) })),
      );
    setArrived(0);
    await failingAs('下载失败，请稍后再试！', installPackage(packageUrl, 'Volmera.apk', setArrived)).finally(
      () => setArrived(undefined),
    );
  }

  const [press, busy] = useAttempt(update);
  if (!visible) return null;
  return (
    <ModalCard unasked width="min(400px, 80%)">
      <DialogFrame
        title={
          <>
            最新版本 <span className={styles.version}>{code}</span>
          </>
        }
      >
        <p className={styles.notes}>{info}</p>
        {arrived !== undefined && <p>安装包正在下载 {Math.floor(arrived * 100)}%</p>}
        <DialogFooter
          refuse={canPostpone ? { name: '暂不更新', press: postpone } : undefined}
          action={device === 'ios' ? '立即更新' : '下载apk'}
          run={press}
          busy={busy}
        />
      </DialogFrame>
    </ModalCard>
  );
}
