import { useEffect, useRef } from 'react';
import { DialogFrame } from '../../common/widgets/DialogFrame.tsx';
import { PopupModal, type PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import { openUrl } from '../../platform/apps.ts';
import { clientHost } from '../../settings.ts';
import type { Document } from '../../workspace/session/documents/Document.ts';
import styles from './MissingPartsModal.module.css';

/** Opens for each new assembly that came in without some of its parts. */
export function MissingPartsModal({ assembly }: { assembly?: Document }) {
  const modal = useRef<PopupModalHandle>(null);
  useEffect(() => {
    if (assembly) modal.current?.isShowModal(true);
  }, [assembly]);
  const openLink = () =>
    openUrl(`${clientHost}/account/login`).catch(error => console.warn('An error occurred', error));
  return (
    <PopupModal ref={modal}>
      <DialogFrame title={assembly?.getName() ?? ''} close={() => modal.current?.isShowModal(false)}>
        <p className={styles.text}>
          此装配缺少零件,请前往
          <button type="button" onClick={openLink}>
            电脑端
          </button>
          导入完成模型
        </p>
      </DialogFrame>
    </PopupModal>
  );
}
