import type { Ref } from 'react';
import { getFormatTime } from '../../common/time.ts';
import { PopupModal } from '../../common/widgets/PopupModal.tsx';
import type { ListedItem } from '../list/ProjectListItem.tsx';
import { DialogFrame, Fact } from './DialogFrame.tsx';
import styles from './ItemInfoModal.module.css';
import { type DialogHandle, useDialog } from './useDialog.ts';

export type DescribedItem = ListedItem & {
  owner?: string;
  ownerName?: string;
  createUserName?: string;
  labels?: { labelName: string }[];
  likeCount?: number;
  copyCount?: number;
};

export function ItemInfoModal({ ref }: { ref: Ref<DialogHandle<DescribedItem>> }) {
  const { modal, subject: item, close } = useDialog(ref);
  return (
    <PopupModal ref={modal}>
      <DialogFrame title={item?.projectName || item?.folderName || '项目名称'} close={close}>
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
