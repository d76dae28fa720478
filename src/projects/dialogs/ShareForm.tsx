import type { Dispatch, SetStateAction } from 'react';
import { Refusal } from '../../common/httpClient.ts';
import { reasonOf, say } from '../../common/notice.ts';
import { useIsMounted } from '../../common/useIsMounted.ts';
import { useLatest } from '../../common/useLatest.ts';
import { watch } from '../../common/watch.ts';
import { BusyButton } from '../../common/widgets/BusyButton.tsx';
import { CheckField, RadioField } from '../../common/widgets/ChoiceField.tsx';
import { DialogRow, dialogInput } from '../../common/widgets/DialogFrame.tsx';
import { InputField } from '../../common/widgets/InputField.tsx';
import type { RowList } from '../list/RowList.ts';
import type { NamedItem } from '../records/namedItem.ts';
import styles from './ShareDialog.module.css';
import { grantedRights, type Permission, type Right, type Share, shareItem } from './sharing.ts';

/** Who comes next, and what he gets. */
export type Grant = {
  userName: string;
  /** Why the service refused a name. */
  refusal?: { userName: string; reason: string };
  permission: Permission;
  ticked: Record<Right, boolean>;
};

export const firstGrant: Grant = {
  userName: '',
  permission: 'Write',
  ticked: { Copy: true, Export: true, Comment: true, Share: false },
};

type Props = {
  item: NamedItem;
  shares: RowList<Share>;
  grant: Grant;
  change: Dispatch<SetStateAction<Grant>>;
};

/** Shares the item with one more user. */
export function ShareForm({ item, shares, grant, change }: Props) {
  const { userName, refusal, permission, ticked } = grant;
  const isOpen = useIsMounted();
  const typed = useLatest(userName);

  async function share() {
    if (userName === '') return;
    const holds = watch(isOpen, () => typed.current);
    const reply = await shareItem(item, userName, permission, grantedRights(permission, ticked));
    if (reply.code !== 200) {
      const reason = reasonOf(new Refusal(reply.message));
      if (holds()) change(now => ({ ...now, refusal: { userName, reason } }));
      else say(`“${userName}”：${reason}`);
      return;
    }
    change(now => (now.userName === userName ? { ...now, userName: '' } : now));
    if (isOpen()) await shares.refresh();
  }

  const power = (own: Permission, text: string) => (
    <RadioField
      rightText={text}
      isChecked={permission === own}
      click={() => change({ ...grant, permission: own })}
    />
  );
  const right = (name: Right, text: string) => (
    <CheckField
      rightText={text}
      isChecked={ticked[name]}
      click={() => change({ ...grant, ticked: { ...ticked, [name]: !ticked[name] } })}
    />
  );
  return (
    <>
      <DialogRow name="用户名">
        <InputField
          name=""
          label="用户名"
          defaultValue={userName}
          getInput={name => change({ ...grant, userName: name })}
          wrapStyle={{ ...dialogInput, width: '80%' }}
        />
      </DialogRow>
      <DialogRow name="权限">
        <div className={styles.choices}>
          {power('Write', '编辑')}
          {power('Read', '只读')}
        </div>
      </DialogRow>
      <div className={styles.rights}>
        {right('Copy', '复制')}
        {permission === 'Write' && right('Export', '导出')}
        {permission === 'Write' && right('Share', '分享')}
        {right('Comment', '注释')}
      </div>
      <div className={styles.send}>
        <BusyButton data-empty={userName === ''} onPress={share}>
          分享
        </BusyButton>
        {userName && userName === refusal?.userName && <span role="alert">*{refusal.reason}</span>}
      </div>
    </>
  );
}
