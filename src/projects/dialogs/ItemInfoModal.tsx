import { type Ref, useImperativeHandle, useRef } from 'react';
import { getFormatTime } from '../../common/time.ts';
import { DialogFrame, Fact } from '../../common/widgets/DialogFrame.tsx';
import { PopupModal, type PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import type { ListedItem } from '../list/ProjectListItem.tsx';
import styles from './ItemInfoModal.module.css';

export type ModalHandle = { readonly modal: PopupModalHandle | null };

export type DescribedItem = ListedItem & {
  owner?: string;
  ownerName?: string;
  createUserName?: string;
  labels?: { labelName: string }[];
  likeCount?: number;
  copyCount?: number;
};

export function ItemInfoModal({
  ref,
  selectedItem: item,
}: {
  ref?: Ref<ModalHandle>;
  selectedItem?: DescribedItem;
}) {
  const modal = useRef<PopupModalHandle>(null);
  useImperativeHandle(ref, () => ({
    get modal() {
      return modal.current;
    },
  }));
  return (
    <PopupModal ref={modal}>
      <DialogFrame
        title={item?.projectName || item?.folderName || '项目名称'}
        close={() => modal.current?.isShowModal(false)}
      >
        <dl className={styles.facts}>
          <Fact name="所有者">{item?.owner || item?.ownerName || item?.createUserName || '无'}</Fact>
          <Fact name="最近编辑时间">{item?.lastEditTime ? getFormatTime(item.lastEditTime) : '无'}</Fact>
          {item?.projectName && (
            <>
              <Fact name="标签">
                {item.labels?.length
                  ? item.labels.map(({ labelName }) => (
                      <span key={labelName} className={styles.label}>
                        {labelName}
                      </span>
                    ))
                  : '无'}
              </Fact>
              <Fact name="已点赞">{item.likeCount ?? 0}个</Fact>
              <Fact name="副本">{item.copyCount ?? 0}个</Fact>
            </>
          )}
        </dl>
      </DialogFrame>
    </PopupModal>
  );
}
