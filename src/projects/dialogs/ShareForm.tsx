import { Refusal } from '../../common/httpClient.ts';
import { useLive } from '../../common/LiveState.ts';
import { reasonOf } from '../../common/notice.ts';
import { BusyButton } from '../../common/widgets/BusyButton.tsx';
import { CheckField, RadioField } from '../../common/widgets/ChoiceField.tsx';
import { DialogRow, dialogInput } from '../../common/widgets/DialogFrame.tsx';
import { InputField } from '../../common/widgets/InputField.tsx';
import type { RowList } from '../list/RowList.ts';
import type { NamedItem } from '../records/namedItem.ts';
import type { Grant } from './Grant.ts';
import styles from './ShareDialog.module.css';
import { grantedRights, type Permission, type Right, type Share, shareItem } from './sharing.ts';

type Props = { item: NamedItem; shares: RowList<Share>; grant: Grant };

/** Shares the item with one more user. */
export function ShareForm({ item, shares, grant }: Props) {
  const { userName, refusal, permission, ticked } = useLive(grant);

  async function share() {
    if (userName === '') return;
    const reply = await shareItem(item, userName, permission, grantedRights(permission, ticked));
    if (reply.code !== 200) return grant.refuse(userName, reasonOf(new Refusal(reply.message)));
    if (grant.state.userName === userName) grant.change({ userName: '', refusal: '' });
    await shares.refresh();
  }

  const power = (own: Permission, text: string) => (
    <RadioField
      rightText={text}
      isChecked={permission === own}
      click={() => grant.change({ permission: own })}
    />
  );
  const right = (name: Right, text: string) => (
    <CheckField
      rightText={text}
      isChecked={ticked[name]}
      click={() => grant.change({ ticked: { ...ticked, [name]: !ticked[name] } })}
    />
  );
  return (
    <>
      <DialogRow name="用户名">
        <InputField
          name=""
          label="用户名"
          defaultValue={userName}
          getInput={name => grant.change({ userName: name, refusal: '' })}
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
        <BusyButton type="submit" data-empty={userName === ''} onPress={share}>
          分享
        </BusyButton>
        {refusal && <span role="alert">*{refusal}</span>}
      </div>
    </>
  );
}
