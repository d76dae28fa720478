import { hubConnection } from './hubConnection.ts';

/**
 * After sleep or a change of networks the socket may be dead and yet look open for minutes. What the user does in that
 * time would be lost. The result ends this.
 */
export function knockAfterSleep(): () => void {
  const knock = () => document.hidden || hubConnection.knock();
  document.addEventListener('visibilitychange', knock);
  window.addEventListener('online', knock);
  return () => {
    document.removeEventListener('visibilitychange', knock);
    window.removeEventListener('online', knock);
  };
}
