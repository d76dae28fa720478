import { identityManager } from '../common/identityManager.ts';
import { navigation } from '../common/navigation.ts';
import { say } from '../common/notice.ts';
import { useHeaderAction, useIsOnTop } from '../common/screen.ts';
import { AccountForm, FormField } from './AccountForm.tsx';
import { saveNickName } from './profile.ts';
import { useAccountForm } from './useAccountForm.ts';

export function SetNameScreen() {
  const { nickName } = identityManager.state;
  const { form, latest, change } = useAccountForm({ curNickName: nickName ?? '' });
  const isOnTop = useIsOnTop();

  useHeaderAction('保存', async () => {
    await saveNickName(latest().curNickName);
    say('保存成功');
    if (isOnTop()) navigation.goBack();
  });

  return (
    <AccountForm>
      <FormField
        name="请输入您的昵称"
        label="昵称"
        defaultValue={form.curNickName}
        getInput={curNickName => change({ curNickName })}
        autoComplete="nickname"
      />
    </AccountForm>
  );
}
