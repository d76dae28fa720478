import { identityManager } from '../common/identityManager.ts';
import { useLive } from '../common/LiveState.ts';
import { navigation } from '../common/navigation.ts';
import { useHeaderAction, useIsOnTop } from '../common/screen.ts';
import { AccountForm, Note, SmsCodeField } from './AccountForm.tsx';
import { maskPhoneNumber, proveOldNumber } from './profile.ts';
import { useAccountForm } from './useAccountForm.ts';
import { usePhoneCode } from './usePhoneCode.ts';

/** Proves the bound number before another one takes its place. */
export function VerificationBindPhoneScreen() {
  const phoneNumber = useLive(identityManager).phoneNumber;
  const { form, latest, change } = useAccountForm({ verificationCode: '' });
  const sms = usePhoneCode('phonenumberunbind');
  const isOnTop = useIsOnTop();

  useHeaderAction('验证', async () => {
    const token = await proveOldNumber(phoneNumber, latest().verificationCode);
    if (isOnTop()) navigation.navigate('SetPhone', { token });
  });

  return (
    <AccountForm>
      <Note>
        需要向 <b>{maskPhoneNumber(phoneNumber)}</b> 发送短信验证
      </Note>
      <SmsCodeField
        name="请输入获取到的验证码"
        code={form.verificationCode}
        getCode={verificationCode => change({ verificationCode })}
        left={sms.left}
        sendText={sms.btnTitle}
        onSend={() => sms.send(phoneNumber)}
      />
    </AccountForm>
  );
}
