import { useRef, useState } from 'react';
import { AppButton } from '../common/widgets/AppButton.tsx';
import { InputField } from '../common/widgets/InputField.tsx';
import { Toast, type ToastHandle } from '../common/widgets/Toast.tsx';
import styles from './LoginScreen.module.css';
import { signInWithPassword } from './signIn.ts';

export function LoginScreen() {
  const toast = useRef<ToastHandle>(null);
  const [username, setUsername] = useState('');
  const [password, setPassword] = useState('');

  async function login() {
    if (!username) return toast.current?.show('请填写用户名！');
    if (!password) return toast.current?.show('请填写密码！');
    const refusal = await signInWithPassword(username, password);
    if (refusal !== undefined) toast.current?.show(refusal);
  }

  return (
    <div className={styles.page}>
      <InputField name="用户名/手机号" defaultValue={username} getInput={setUsername} />
      <InputField name="密码" defaultValue={password} getInput={setPassword} isPassWord />
      <AppButton name="登录" onPress={login} />
      <Toast ref={toast} />
    </div>
  );
}
