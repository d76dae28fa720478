import { useCallback, useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { eventBus } from '../../common/eventBus.ts';
import { picture } from '../../common/picture.ts';
import { useBackPress } from '../../common/screen.ts';
import { AppBar } from '../bars/AppBar.tsx';
import type { DialogHandle } from '../dialogs/useDialog.ts';
import { RowListView } from '../list/RowListView.tsx';
import { SwipeOption, SwipeRow } from '../list/SwipeRow.tsx';
import { type BinItem, openRecycleBin, RecycleBinOperateType } from './RecycleBin.ts';
import { RecycleBinInfoModal } from './RecycleBinInfoModal.tsx';
import { type Operation, RecycleBinOperateModal } from './RecycleBinOperateModal.tsx';
import { RecycleBinRow } from './RecycleBinRow.tsx';
import styles from './RecycleBinScreen.module.css';

const unknownRows = (
  <div className={styles.unknown} style={{ backgroundImage: `url(${picture('unknownRow.svg')})` }} />
);
const texts = { more: '正在加载数据', end: '上拉加载', allLoaded: '已经到底了~' };

export function RecycleBinScreen({ close }: { close: () => void }) {
  const [list] = useState(openRecycleBin);
  const infoModal = useRef<DialogHandle<BinItem>>(null);
  const operateModal = useRef<DialogHandle<Operation>>(null);
  useBackPress(true, close);
  useEffect(() => void list.open(), [list]);

  const renderRow = useCallback((item: BinItem) => {
    function ask(type: RecycleBinOperateType) {
      eventBus.emit('slideHome');
      operateModal.current?.open({ item, type });
    }
    function showInfoModal() {
      eventBus.emit('changeSelectedItem', item);
      infoModal.current?.open(item);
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
          color="#46c713"
          onPress={() => ask(RecycleBinOperateType.Recover)}
        />
      </SwipeRow>
    );
  }, []);

  function removeFromList({ item, type }: Operation) {
    list.remove(item);
    if (type === RecycleBinOperateType.Recover) eventBus.emit('refresh', 'my', 'arrival');
  }

  return createPortal(
    <div className={styles.screen} role="dialog" aria-modal>
      <AppBar title="回收站" goBack={close} />
      <div className={styles.body}>
        <RowListView list={list} renderRow={renderRow} texts={texts} opening={unknownRows} />
      </div>
      <RecycleBinInfoModal ref={infoModal} />
      <RecycleBinOperateModal ref={operateModal} done={removeFromList} />
    </div>,
    document.body,
  );
}
