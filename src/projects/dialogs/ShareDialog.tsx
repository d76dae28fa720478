import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { useGlobal } from '../../common/globalStore.ts';
import { picture } from '../../common/picture.ts';
import { CheckField, RadioField } from '../../common/widgets/ChoiceField.tsx';
import { InputField } from '../../common/widgets/InputField.tsx';
import { PopupModal, type PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import { Toast, type ToastHandle } from '../../common/widgets/Toast.tsx';
import type { NamedItem } from '../records/namedItem.ts';
import { useSingleRun } from '../useSingleRun.ts';
import { aboveDialog, DialogFrame, DialogRow, dialogInput } from './DialogFrame.tsx';
import styles from './ShareDialog.module.css';
import {
  accessRightsText,
  accessRightText,
  getItemRights,
  getSharerList,
  grantedRights,
  type Permission,
  type Right,
  type SharerInfo,
  shareItem,
  withdrawShare,
} from './sharing.ts';

export type ShareDialogHandle = { readonly modal: PopupModalHandle | null; init(item: NamedItem): void };

type Props = { ref?: Ref<ShareDialogHandle>; selectedItem?: NamedItem };

export function ShareDialog({ ref, selectedItem }: Props) {
  const modal = useRef<PopupModalHandle>(null);
  const toast = useRef<ToastHandle>(null);
  const userId = useGlobal(state => state.identityManager.userId);
  const { shareList, itemAccessRights, init, reload, isOpen } = useShares();
  const [userName, setUserName] = useState('');
  const [currentPower, changePower] = useState<Permission>('Write');
  const [ticked, setTicked] = useState<Record<Right, boolean>>({
    Copy: true,
    Export: true,
    Comment: true,
    Share: false,
  });
  const [error, setError] = useState('');
  useImperativeHandle(ref, () => ({
    get modal() {
      return modal.current;
    },
    init,
  }));

  function close() {
    setError('');
    setUserName('');
    modal.current?.isShowModal(false);
  }

  const share = useSingleRun(async () => {
    if (!selectedItem || userName === '') return;
    const reply = await shareItem(selectedItem, userName, currentPower, grantedRights(currentPower, ticked));
    if (!isOpen(selectedItem)) return;
    if (reply.code !== 200) return setError(reply.message);
    setUserName('');
    setError('');
    await reload(selectedItem);
  });

  const withdraw = useSingleRun(async (sharer: SharerInfo) => {
    if (!selectedItem) return;
    const reply = await withdrawShare(selectedItem, sharer).catch(() => undefined);
    if (reply?.code !== 200) return toast.current?.show('请稍后操作');
    await reload(selectedItem);
  });

  const permitEditSharerInfo = ({ concatenated, sharerId }: SharerInfo) =>
    !concatenated && (itemAccessRights.includes('Owner') || String(sharerId) === String(userId));

  const right = (name: Right, text: string) => (
    <CheckField
      rightText={text}
      isChecked={ticked[name]}
      click={() => setTicked({ ...ticked, [name]: !ticked[name] })}
    />
  );

  return (
    <>
      <PopupModal ref={modal}>
        <DialogFrame title="分享项目" close={close}>
          <div className={styles.shares}>
            <div className={styles.head}>
              <span>用户名</span>
              <span>权限</span>
            </div>
            <ul>
              {shareList.map(sharer => (
                <li key={sharer.targetId}>
                  <span>{sharer.targetName}</span>
                  <span>
                    {sharer.concatenated && <img src={picture('file.png')} width={16} alt="" />}
                    {accessRightText(sharer.permission)}
                    <small>{accessRightsText(sharer.accessRights)}</small>
                  </span>
                  {permitEditSharerInfo(sharer) && (
                    <button
                      type="button"
                      className={styles.withdraw}
                      aria-label="取消分享"
                      onClick={() => withdraw(sharer)}
                    >
                      <img src={picture('remove.png')} width={14} alt="" />
                    </button>
                  )}
                </li>
              ))}
            </ul>
          </div>
          <DialogRow name="用户名">
            <InputField
              name=""
              defaultValue={userName}
              getInput={setUserName}
              wrapStyle={{ ...dialogInput, width: '80%' }}
            />
          </DialogRow>
          <DialogRow name="权限">
            <div className={styles.choices}>
              <RadioField
                rightText="编辑"
                isChecked={currentPower === 'Write'}
                click={() => changePower('Write')}
              />
              <RadioField
                rightText="只读"
                isChecked={currentPower === 'Read'}
                click={() => changePower('Read')}
              />
            </div>
          </DialogRow>
          <div className={styles.rights}>
            {right('Copy', '复制')}
            {currentPower === 'Write' && right('Export', '导出')}
            {currentPower === 'Write' && right('Share', '分享')}
            {right('Comment', '注释')}
          </div>
          <div className={styles.send}>
            <button type="button" data-empty={userName === ''} onClick={share}>
              分享
            </button>
            {error && userName && <span role="alert">*{error}</span>}
          </div>
        </DialogFrame>
      </PopupModal>
      <Toast ref={toast} style={aboveDialog} />
    </>
  );
}

/** The item's shares and the user's rights on it. Answers for an item shown before are dropped. */
function useShares() {
  const current = useRef<NamedItem>(undefined);
  const [shareList, setShareList] = useState<SharerInfo[]>([]);
  const [itemAccessRights, setItemAccessRights] = useState<string[]>([]);

  const isOpen = (item: NamedItem) => current.current === item;

  async function load<Answer>(item: NamedItem, request: Promise<Answer>, show: (answer: Answer) => void) {
    try {
      const answer = await request;
      if (isOpen(item)) show(answer);
    } catch (error) {
      console.warn('shares', error);
    }
  }
  const reload = (item: NamedItem) => load(item, getSharerList(item), setShareList);

  function init(item: NamedItem) {
    current.current = item;
    setShareList([]);
    setItemAccessRights([]);
    reload(item);
    load(item, getItemRights(item), setItemAccessRights);
  }
  return { shareList, itemAccessRights, init, reload, isOpen };
}
