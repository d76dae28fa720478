import { navigation } from '../common/navigation.ts';
import { CheckField } from '../common/widgets/ChoiceField.tsx';
import styles from './ConsentRow.module.css';

/** The user's consent to the agreement and the policy, with links to both. */
export function ConsentRow({ isAgree, toggle }: { isAgree: boolean; toggle: () => void }) {
  return (
    <div className={styles.row}>
      <CheckField
        rightText="已阅读并同意我们的"
        isChecked={isAgree}
        click={toggle}
        img={16}
        textSize={13}
        wrap={{ width: 'auto' }}
      />
      <button type="button" onClick={() => navigation.navigate('UserAgreement')}>
        用户协议
      </button>
      和
      <button type="button" onClick={() => navigation.navigate('PrivacyAgreement')}>
        隐私政策
      </button>
    </div>
  );
}
