import { eventBus } from '../../common/eventBus.ts';
import { useBeforeRemove } from '../../common/screen.ts';
import { setSpText } from '../../common/widgets/text.ts';
import styles from './LegalPage.module.css';
import privacyPolicy from './privacyPolicy.txt?raw';
import userAgreement from './userAgreement.txt?raw';

export const UserAgreementScreen = () => <LegalPage text={userAgreement} lineHeight="normal" />;
export const PrivacyAgreementScreen = () => <LegalPage text={privacyPolicy} lineHeight="20px" />;

/** Each line of the text is a paragraph. A space at its start indents it by one character, a "#" makes it a heading. */
function LegalPage({ text, lineHeight }: { text: string; lineHeight: string }) {
  // A start screen that stands below asks for the consent again.
  useBeforeRemove(() => eventBus.emit('goBack'));
  return (
    <article className={styles.page} style={{ fontSize: setSpText(14), lineHeight }}>
      {text
        .trimEnd()
        .split('\n')
        .map(line => (
          <p key={line} data-heading={line.startsWith('#')}>
            {line.replace('#', '').replace(/^ +/, spaces => '\u2003'.repeat(spaces.length))}
          </p>
        ))}
    </article>
  );
}
