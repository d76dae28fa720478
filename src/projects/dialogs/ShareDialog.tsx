import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { useLive } from '../../common/LiveState.ts';
import { useLatest } from '../../common/useLatest.ts';
import { DialogFrame } from '../../common/widgets/DialogFrame.tsx';
import { PopupModal, type PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import { Spinner } from '../../common/widgets/Spinner.tsx';
import { RowList } from '../list/RowList.ts';
import type { NamedItem } from '../records/namedItem.ts';
import { firstGrant, ShareForm } from './ShareForm.tsx';
import { ShareRows } from './ShareRows.tsx';
import { loadShares, type Share } from './sharing.ts';

export type ShareDialogHandle = { readonly modal: PopupModalHandle | null; init(item: NamedItem): void };

/** What the dialog was opened for. */
type Opened = { item: NamedItem; shares: RowList<Share> };

export function ShareDialog({ ref }: { ref?: Ref<ShareDialogHandle> }) {
  const modal = useRef<PopupModalHandle>(null);
  const [opened, setOpened] = useState<Opened>();
  const latest = useLatest(opened);
  // Kept for the next time that the dialog opens. A tap beside it only hides it, so for the same item the typed name is
  // there too, and why it was refused.
  const [grant, setGrant] = useState(firstGrant);
  const forgetName = () => setGrant(now => ({ ...now, userName: '', refusal: undefined }));
  function close() {
    modal.current?.isShowModal(false);
    forgetName();
  }
  useImperativeHandle(ref, () => ({
    get modal() {
      return modal.current;
    },
    init(item) {
      const shares = new RowList(loadShares(item));
      if (item.id !== opened?.item.id) forgetName();
      setOpened({ item, shares });
      shares.open();
    },
  }));
  return (
    <PopupModal ref={modal}>
      <DialogFrame title={<>分享项目 {opened && <Waiting shares={opened.shares} />}</>} close={close}>
        {opened && (
          <>
            <ShareRows {...opened} />
            <ShareForm
              {...opened}
              grant={grant}
              // A late answer leaves alone what is typed for another item.
              change={next => latest.current?.item.id === opened.item.id && setGrant(next)}
            />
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
