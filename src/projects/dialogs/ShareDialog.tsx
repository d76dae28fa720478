import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { accepted, Refusal } from '../../common/httpClient.ts';
import { identityManager } from '../../common/identityManager.ts';
import { useLive } from '../../common/LiveState.ts';
import { failingAs, reasonOf, say } from '../../common/notice.ts';
import { picture } from '../../common/picture.ts';
import { BusyButton } from '../../common/widgets/BusyButton.tsx';
import { CheckField, RadioField } from '../../common/widgets/ChoiceField.tsx';
import { DialogFrame, DialogRow, dialogInput } from '../../common/widgets/DialogFrame.tsx';
import { InputField } from '../../common/widgets/InputField.tsx';
import { PopupModal, type PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import type { NamedItem } from '../records/namedItem.ts';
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

export function ShareDialog({ ref }: { ref?: Ref<ShareDialogHandle> }) {
  const modal = useRef<PopupModalHandle>(null);
  const userId = useLive(identityManager).userId;
  const { item, shareList, itemAccessRights, init, reload, isOpen } = useShares();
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

  async function share() {
    if (!item || userName === '') return;
    setError('');
    const reply = await shareItem(item, userName, currentPower, grantedRights(currentPower, ticked));
    if (!isOpen(item)) return;
    if (reply.code !== 200) return setError(reasonOf(new Refusal(reply.message)));
    setUserName('');
    setError('');
    await reload(item);
  }

  async function withdraw(sharer: SharerInfo) {
    if (!item) return;
    await failingAs('请稍后操作', accepted(withdrawShare(item, sharer)));
    await reload(item);
  }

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
    <PopupModal ref={modal}>
      <DialogFrame title="分享项目" close={close}>
        {shareList.length > 0 && (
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
                    <BusyButton
                      className={styles.withdraw}
                      aria-label="取消分享"
                      onPress={() => withdraw(sharer)}
                    >
                      <img src={picture('remove.png')} width={14} alt="" />
                    </BusyButton>
                  )}
                </li>
              ))}
            </ul>
          </div>
        )}
        <DialogRow name="用户名">
          <InputField
            name=""
            label="用户名"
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
          <BusyButton data-empty={userName === ''} onPress={share}>
            分享
          </BusyButton>
          {error && userName && <span role="alert">*{error}</span>}
        </div>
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
