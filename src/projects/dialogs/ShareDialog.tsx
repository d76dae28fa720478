import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { reasonOf, say } from '../../common/notice.ts';
import { useBusEvent } from '../../common/useBusEvent.ts';
import { DialogFrame } from '../../common/widgets/DialogFrame.tsx';
import { PopupModal, type PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import type { NamedItem } from '../records/namedItem.ts';
import { firstGrant, ShareForm } from './ShareForm.tsx';
import { ShareRows } from './ShareRows.tsx';
import { getItemRights, getSharerList, type SharerInfo } from './sharing.ts';

export type ShareDialogHandle = { readonly modal: PopupModalHandle | null; init(item: NamedItem): void };

export function ShareDialog({ ref }: { ref?: Ref<ShareDialogHandle> }) {
  const modal = useRef<PopupModalHandle>(null);
  const { item, shareList, itemAccessRights, init, reload, isOpen } = useShares();
  // Kept for the next time that the dialog opens.
  const [grant, setGrant] = useState(firstGrant);
  useImperativeHandle(ref, () => ({
    get modal() {
      return modal.current;
    },
    init,
  }));
  return (
    <PopupModal ref={modal}>
      <DialogFrame title="分享项目" close={() => modal.current?.isShowModal(false)}>
        {item && (
          <>
            <ShareRows item={item} shares={shareList} rights={itemAccessRights} reload={() => reload(item)} />
            <ShareForm
              item={item}
              grant={grant}
              change={setGrant}
              isOpen={isOpen}
              reload={() => reload(item)}
            />
          </>
        )}
      </DialogFrame>
    </PopupModal>
  );
}

/** The item that the dialog was opened for, its shares and the user's rights on it. */
function useShares() {
  const [item, setItem] = useState<NamedItem>();
  const current = useRef(item);
  const [shareList, setShareList] = useState<SharerInfo[]>([]);
  const [itemAccessRights, setItemAccessRights] = useState<string[]>([]);

  const isOpen = (asked: NamedItem) => current.current === asked;

  async function load<Answer>(asked: NamedItem, request: Promise<Answer>, show: (answer: Answer) => void) {
    try {
      const answer = await request;
      if (isOpen(asked)) show(answer);
    } catch (error) {
      console.warn('shares', error);
      if (isOpen(asked)) say(reasonOf(error, '加载失败，请稍后再试！'));
    }
  }
  const reload = (asked: NamedItem) => load(asked, getSharerList(asked), setShareList);
  useBusEvent('outcomeUnknown', () => void (item && reload(item)));

  function init(given: NamedItem) {
    // Each opening has an object of its own, by which late answers for an earlier one are recognised.
    const opened = { ...given };
    current.current = opened;
    setItem(opened);
    setShareList([]);
    setItemAccessRights([]);
    reload(opened);
    load(opened, getItemRights(opened), setItemAccessRights);
  }
  return { item, shareList, itemAccessRights, init, reload, isOpen };
}
