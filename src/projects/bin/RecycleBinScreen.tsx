import { useCallback, useEffect, useRef, useState } from 'react';
import { createPortal, flushSync } from 'react-dom';
import { eventBus } from '../../common/eventBus.ts';
import { picture } from '../../common/picture.ts';
import { useBackPress, useIsCovered } from '../../common/screen.ts';
import { leavesAsItCame } from '../../common/widgets/leavesAsItCame.ts';
import { AppBar } from '../bars/AppBar.tsx';
import type { ModalHandle } from '../dialogs/ItemInfoModal.tsx';
import { RowListView } from '../list/RowListView.tsx';
import { SwipeOption, SwipeRow } from '../list/SwipeRow.tsx';
import { selectedManager } from '../list/selectedManager.ts';
import { type BinItem, openRecycleBin, RecycleBinOperateType } from './RecycleBin.ts';
import { RecycleBinInfoModal } from './RecycleBinInfoModal.tsx';
import { type OperateModalHandle, RecycleBinOperateModal } from './RecycleBinOperateModal.tsx';
import { RecycleBinRow } from './RecycleBinRow.tsx';
import styles from './RecycleBinScreen.module.css';

const unknownRows = (
  <div className={styles.unknown} style={{ backgroundImage: `url(${picture('unknownRow.svg')})` }} />
);
const texts = { more: '正在加载数据', end: '上拉加载', allLoaded: '已经到底了~' };

export function RecycleBinScreen({ close }: { close: () => void }) {
  const [list] = useState(openRecycleBin);
  const [selectedItem, setSelectedItem] = useState<BinItem>();
  const [operateType, setOperateType] = useState<RecycleBinOperateType>(RecycleBinOperateType.Delete);
  const infoModal = useRef<ModalHandle>(null);
  const operateModal = useRef<OperateModalHandle>(null);
  useBackPress(true, close);
  const isCovered = useIsCovered();
  useEffect(() => {
    list.open();
    return () => list.clear();
  }, [list]);

  const renderRow = useCallback((item: BinItem) => {
    function ask(type: RecycleBinOperateType) {
      eventBus.emit('slideHome');
      flushSync(() => setOperateType(type));
      operateModal.current?.setItem(item);
      operateModal.current?.modal?.isShowModal(true);
    }
    function showInfoModal() {
      selectedManager.setSelectedItem(item);
      flushSync(() => setSelectedItem(item));
      infoModal.current?.modal?.isShowModal(true);
    }
    return (
      <SwipeRow item={item} optionWidth={150}>
        <RecycleBinRow item={item} showInfoModal={showInfoModal} />
        <SwipeOption
          name="删除"
          width={75}
          color="var(--danger)"
          onPress={() => ask(RecycleBinOperateType.Delete)}
        />
        <SwipeOption
          name="恢复"
          width={75}
          color="var(--success)"
          onPress={() => ask(RecycleBinOperateType.Recover)}
        />
      </SwipeRow>
    );
  }, []);

  function removeItemFromList(item: BinItem, since: number) {
    list.remove(item, since);
    if (operateType === RecycleBinOperateType.Recover) eventBus.emit('refresh', 'my', 'arrival');
  }

  return createPortal(
    <div
      ref={leavesAsItCame}
      className={styles.screen}
      data-covered={isCovered || undefined}
      role="dialog"
      aria-modal
      aria-label="回收站"
    >
      <AppBar title="回收站" goBack={close} />
      <div className={styles.body}>
        <RowListView list={list} renderRow={renderRow} texts={texts} opening={unknownRows} />
      </div>
      <RecycleBinInfoModal ref={infoModal} item={selectedItem} />
      <RecycleBinOperateModal ref={operateModal} type={operateType} removeItemFromList={removeItemFromList} />
    </div>,
    document.body,
  );
}
