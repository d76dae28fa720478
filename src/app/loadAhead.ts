import { isSignedOut } from '../common/sharedSession.ts';
import { documentAt } from '../common/webWorkspace.ts';
import { LaterScreen } from './LaterScreen.ts';
import { screens } from './screens.tsx';

/** Loads the screen that follows the start-up while the session is still being checked. */
export function loadAhead(): void {
  const next = documentAt(location.pathname) ? 'Workspace' : isSignedOut() ? 'Login' : 'Home';
  const { Screen } = screens[next];
  if (Screen instanceof LaterScreen) Screen.load();
}
