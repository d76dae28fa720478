import { FormField } from './AccountForm.tsx';

type Passwords = { passWord: string; againPassWord: string };

type Props = {
  name: string;
  form: Passwords;
  change: (part: Partial<Passwords>) => void;
  /** Both checks run when the user leaves the field. */
  checkPassword: () => void;
  checkConfirmPassword: () => void;
};

/** A new password, typed twice. */
export function PasswordFields({ name, form, change, checkPassword, checkConfirmPassword }: Props) {
  return (
    <>
      <FormField
        name={name}
        isPassWord
        defaultValue={form.passWord}
        getInput={passWord => change({ passWord })}
        onBlur={checkPassword}
        autoComplete="new-password"
      />
      <FormField
        name="确认密码"
        isPassWord
        defaultValue={form.againPassWord}
        getInput={againPassWord => change({ againPassWord })}
        onBlur={checkConfirmPassword}
        autoComplete="new-password"
      />
    </>
  );
}
