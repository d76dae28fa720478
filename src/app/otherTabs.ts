// All tabs of a browser share one session. When somebody signs out or in, the tabs of another user start anew, before they
// ask for anything in the wrong name.
import { identityManager } from '../common/identityManager.ts';

/** Holds the id of the user whose session it is. After a sign-out there is none. */
const mark = 'volmera.user';

export function followOtherTabs(): () => void {
  let told = '';
  const tell = () => {
    const user = String(identityManager.state.userId);
    if (user === told) return;
    told = '';
    if (user === '') return localStorage.removeItem(mark);
    try {
      localStorage.setItem(mark, user);
      told = user;
    } catch (error) {
      console.warn('other tabs', error);
    }
  };
  const look = () => {
    if (told !== '' && localStorage.getItem(mark) !== told) location.reload();
  };
  const endTelling = identityManager.subscribe(tell);
  addEventListener('storage', look);
  // A page that the browser has kept while another one was shown hears of nothing meanwhile.
  addEventListener('pageshow', look);
  return () => {
    endTelling();
    removeEventListener('storage', look);
    removeEventListener('pageshow', look);
  };
}
