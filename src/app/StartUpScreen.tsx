import { useEffect, useState } from 'react';
import { keepSignedIn } from '../account/finishSignIn.ts';
import { renewSession } from '../common/lapsedSession.ts';
import { navigation } from '../common/navigation.ts';
import { say } from '../common/notice.ts';
import { picture } from '../common/picture.ts';
import { isSignedOut } from '../common/sharedSession.ts';
import { useBusEvent } from '../common/useBusEvent.ts';
import { useDelay } from '../common/useDelay.ts';
import { userSession } from '../common/userSession.ts';
import { documentAt } from '../common/webWorkspace.ts';
import { LoadFailure } from '../common/widgets/LoadFailure.tsx';
import { LoadingCover } from '../common/widgets/LoadingCover.tsx';
import { within } from '../common/within.ts';
import { exit, wasPageLost } from '../platform/appInfo.ts';
import { device, isPhone } from '../platform/device.ts';
import { getItem, setItem } from '../platform/secureStore.ts';
import { hideStatusBar, showStatusBar } from '../platform/statusBar.ts';
import { ConsentDialog } from './ConsentDialog.tsx';
import { enter } from './enter.ts';
import { reloadPage } from './reloadPage.ts';
import styles from './StartUpScreen.module.css';

const splashTime = device === 'android' ? 3000 : 0;
const patience = 15_000;

/** The splash on a phone, the consent on the first start on iOS, and then the projects or the sign-in. */
export function StartUpScreen() {
  const [visible, setVisible] = useState(false);
  const [isSilent, setSilent] = useState(false);
  const later = useDelay();

  useEffect(() => {
    hasConsent().then(given => (given ? leaveAfterSplash(later, () => setSilent(true)) : setVisible(true)));
  }, [later]);
  useEffect(() => {
    hideStatusBar();
    return () => void showStatusBar();
  }, []);
  useBusEvent('goBack', () => setVisible(true));

  async function agree() {
    setVisible(false);
    await setItem('isFirstLogin', 'IS_FIRST_LOGIN').catch(error => console.error('consent', error));
    leaveAfterSplash(later, () => setSilent(true));
  }

  if (isSilent) return <LoadFailure reason="没有收到答复，请稍后再试" retry={reloadPage} />;
  if (documentAt(location.pathname)) return <LoadingCover />;
  return (
    <div className={styles.page}>
      {/* On a tablet the logo would look out from behind the dialog. */}
      {isPhone && !visible && <img src={picture('startUp.webp')} alt="Volmera" />}
      <ConsentDialog
        visible={visible}
        agree={agree}
        refuse={exit}
        goAgreement={route => {
          setVisible(false);
          navigation.navigate(route);
        }}
      />
    </div>
  );
}

/** Only iOS asks at the start. If the stored answer can't be read, the user is asked again. */
async function hasConsent(): Promise<boolean> {
  if (device !== 'ios') return true;
  try {
    return Boolean(await getItem('isFirstLogin'));
  } catch (error) {
    console.error('consent', error);
    return false;
  }
}

/** The session and the first projects are asked for while the splash is shown. */
function leaveAfterSplash(later: ReturnType<typeof useDelay>, tellSilence: () => void): void {
  const session = findSession();
  session.then(found => {
    if (found === 'alive' && !documentAt(location.pathname)) readProjects();
  });
  later(splashTime, async () => leave(await session, tellSilence));
}

async function readProjects(): Promise<void> {
  try {
    (await import('../projects/list/levels.ts')).readAhead();
  } catch (error) {
    console.warn('start-up', error);
  }
}

type Session = 'alive' | 'lapsed' | 'unknown';

async function findSession(): Promise<Session> {
  try {
    return isSignedOut() || (await within(patience, renewSession())) === 'lapsed' ? 'lapsed' : 'alive';
  } catch (error) {
    console.warn('start-up', error);
    // A late answer must not sign anybody in while the sign-in screen is shown.
    userSession.end();
    return 'unknown';
  }
}

/** When nobody answers, a user who came for a document can try again: he may be signed in. */
function leave(session: Session, tellSilence: () => void): void {
  tellOfLostPage();
  if (session === 'alive') {
    keepSignedIn();
    enter();
  } else if (session === 'unknown' && documentAt(location.pathname)) tellSilence();
  else navigation.reset('Login');
}

async function tellOfLostPage(): Promise<void> {
  try {
    if (await wasPageLost()) say('手机内存不足，刚才打开的模型已关闭', 6000);
  } catch (error) {
    console.warn('lost page', error);
  }
}
