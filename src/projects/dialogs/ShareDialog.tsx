import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { useLive } from '../../common/LiveState.ts';
import { DialogFrame } from '../../common/widgets/DialogFrame.tsx';
import { PopupModal, type PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import { Spinner } from '../../common/widgets/Spinner.tsx';
import { RowList } from '../list/RowList.ts';
import type { NamedItem } from '../records/namedItem.ts';
import { Grant } from './Grant.ts';
import { ShareForm } from './ShareForm.tsx';
import { ShareRows } from './ShareRows.tsx';
import { loadShares, pathOf, type Share } from './sharing.ts';

export type ShareDialogHandle = { readonly modal: PopupModalHandle | null; init(item: NamedItem): void };

/** What the dialog was opened for. */
type Opened = { item: NamedItem; shares: RowList<Share>; grant: Grant };

export function ShareDialog({ ref }: { ref?: Ref<ShareDialogHandle> }) {
  const modal = useRef<PopupModalHandle>(null);
  const [opened, setOpened] = useState<Opened>();
  function close() {
    modal.current?.isShowModal(false);
    if (opened) setOpened({ ...opened, grant: new Grant(opened.grant) });
  }
  useImperativeHandle(ref, () => ({
    get modal() {
      return modal.current;
    },
    init(item) {
      // A tap beside the dialog only hides it, so for the same item everything is still there.
      const isSame = opened && pathOf(item) === pathOf(opened.item);
      const next = isSame
        ? opened
        : { item, shares: new RowList(loadShares(item)), grant: new Grant(opened?.grant) };
      setOpened(next);
      next.shares.open();
    },
  }));
  return (
    <PopupModal ref={modal}>
      <DialogFrame title={<>分享项目 {opened && <Waiting shares={opened.shares} />}</>} close={close}>
        {opened && (
          <>
            <ShareRows {...opened} />
            <ShareForm {...opened} />
          </>
        )}
      </DialogFrame>
    </PopupModal>
  );
}

/** Stands in the title, because the dialog would change its height for it. */
function Waiting({ shares }: Pick<Opened, 'shares'>) {
  const { activity } = useLive(shares);
  return activity !== 'none' && <Spinner size={16} colour="var(--primary)" />;
}
