import { userSession } from './userSession.ts';

/** For a tab that finds another user in its session. Nothing that it shows is his, nor any answer under way. */
export function startAnew(): void {
  userSession.end();
  location.reload();
}
