// What the account screens look like: one column of fields on a white page.
import type { ComponentProps, ReactNode } from 'react';
import { useFormId } from '../common/screen.ts';
import { joinPhoneNumber } from '../common/validators.ts';
import { AppButton } from '../common/widgets/AppButton.tsx';
import { BusyButton } from '../common/widgets/BusyButton.tsx';
import { EntryForm } from '../common/widgets/EntryForm.tsx';
import { InputField } from '../common/widgets/InputField.tsx';
import styles from './AccountForm.module.css';

export function AccountForm({ children }: { children: ReactNode }) {
  return (
    <EntryForm id={useFormId()} className={styles.page}>
      <div className={styles.form} data-form>
        {children}
      </div>
    </EntryForm>
  );
}

type FieldProps = Omit<ComponentProps<typeof InputField>, 'wrapStyle'> & {
  /** Shown above the field once it holds a text. Before that the placeholder shows it. */
  label?: string;
  /** What stands at the right end. */
  children?: ReactNode;
};

/** A line of the form. */
export function FormField({ label, children, ...input }: FieldProps) {
  return (
    <div className={styles.field} data-label={label ?? input.name}>
      <InputField {...input} wrapStyle={{ flex: 1, width: 'auto', height: '100%', border: 0 }} />
      {children}
    </div>
  );
}

type PhoneProps = Omit<FieldProps, 'name' | 'label' | 'type' | 'autoComplete'> & { name?: string };

export function PhoneField({ name = '手机号', getInput, ...input }: PhoneProps) {
  return (
    <FormField
      {...input}
      getInput={text => getInput(joinPhoneNumber(text))}
      name={name}
      label="手机号"
      type="phone-pad"
      autoComplete="tel-national"
    />
  );
}

export function Heading({ children }: { children: ReactNode }) {
  return <h2 className={styles.heading}>{children}</h2>;
}

/** Tells the user what to know before filling in the fields. */
export function Note({ children }: { children: ReactNode }) {
  return <p className={styles.note}>{children}</p>;
}

/** A small remark under a field. */
export function Hint({ children }: { children: ReactNode }) {
  return <p className={styles.hint}>{children}</p>;
}

/** The button that sends the form. */
export function FormButton(props: Omit<ComponentProps<typeof AppButton>, 'type' | 'btnWrapStyle'>) {
  return <AppButton {...props} type="submit" btnWrapStyle={{ margin: 'var(--group-gap) 0 12px' }} />;
}

/** A text that leads elsewhere. */
export function TextLink({ name, onPress }: { name: string; onPress: () => void }) {
  return (
    <button type="button" className={styles.link} onClick={() => onPress()}>
      {name}
    </button>
  );
}

type CodeProps = {
  name?: string;
  code: string;
  getCode: (code: string) => void;
  /** Seconds until the next code may be asked for. */
  left: number;
  onSend: () => unknown;
  /** Replaces the button's text. Such a button can also be pressed while the seconds run. */
  sendText?: string;
};

export function SmsCodeField({ name = '验证码', code, getCode, left, onSend, sendText }: CodeProps) {
  return (
    <FormField
      name={name}
      label="验证码"
      defaultValue={code}
      getInput={getCode}
      type="number-pad"
      autoComplete="one-time-code"
    >
      {left > 0 && !sendText ? (
        <span className={styles.waiting}>{left}s后重新获取</span>
      ) : (
        <BusyButton className={styles.send} data-waiting={left > 0} onPress={onSend}>
          {sendText ?? '发送短信'}
        </BusyButton>
      )}
    </FormField>
  );
}
