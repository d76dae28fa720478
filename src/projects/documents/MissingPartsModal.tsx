import { useState } from 'react';
import { DialogFrame } from '../../common/widgets/DialogFrame.tsx';
import { ModalCard } from '../../common/widgets/PopupModal.tsx';
import { openUrl } from '../../platform/apps.ts';
import { clientHost } from '../../settings.ts';
import type { Document } from '../../workspace/session/documents/Document.ts';
import styles from './MissingPartsModal.module.css';

/** Opens for each new assembly that came in without some of its parts. */
export function MissingPartsModal({ assembly }: { assembly?: Document }) {
  const [read, setRead] = useState<Document>();
  if (!assembly || assembly === read) return null;
  const close = () => setRead(assembly);
  const openLink = () =>
    openUrl(`${clientHost}/account/login`).catch(error => console.warn('An error occurred', error));
  return (
    <ModalCard unasked width="min(500px, 90%)" closeModal={close}>
      <DialogFrame title={assembly.getName()} close={close}>
        <p className={styles.text}>
          此装配缺少零件,请前往
          <button type="button" onClick={openLink}>
            电脑端
          </button>
          导入完成模型
        </p>
      </DialogFrame>
    </ModalCard>
  );
}
