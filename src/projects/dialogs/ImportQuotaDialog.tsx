import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { picture } from '../../common/picture.ts';
import { PopupModal, type PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import styles from './ImportQuotaDialog.module.css';

export type ImportQuotaHandle = {
  readonly modal: PopupModalHandle | null;
  setValue(total: number, allowance: number): void;
};

type Props = { ref?: Ref<ImportQuotaHandle>; importDoc: () => void };

/** Says how often the user may import today, and starts an import. The host closes it. */
export function ImportQuotaDialog({ ref, importDoc }: Props) {
  const modal = useRef<PopupModalHandle>(null);
  const [{ total, allowance }, setQuota] = useState({ total: 10, allowance: 10 });
  useImperativeHandle(ref, () => ({
    get modal() {
      return modal.current;
    },
    setValue(newTotal, newAllowance) {
      setQuota({ total: newTotal, allowance: newAllowance });
    },
  }));
  return (
    <PopupModal ref={modal} width={240}>
      <div className={styles.quota}>
        <button
          type="button"
          className={styles.close}
          aria-label="关闭"
          onClick={() => modal.current?.isShowModal(false)}
        >
          <img src={picture('close.png')} alt="" />
        </button>
        <p>今日总共导入次数：{total}</p>
        <p>今日剩余导入次数：{allowance}</p>
        {allowance === 0 ? (
          <strong>导入剩余次数已为0</strong>
        ) : (
          <button type="button" className={styles.import} onClick={importDoc}>
            导入
          </button>
        )}
      </div>
    </PopupModal>
  );
}
