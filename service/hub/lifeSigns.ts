// Phones change networks without closing their old line. Only its silence shows that nobody is there any more.
import type { Session } from './Session.ts';

/** How often the hub shows that it is alive, in milliseconds. */
export const heartBeat = 10_000;
/** In beats: five minutes. A phone whose owner takes a call is silent, too, and goes on afterwards. */
const patience = 30;
/** In milliseconds, for the older sessions of somebody who comes anew. He waits so long for his model. */
const shortPatience = ({ lag }: Session) => Math.min(2000 + 2 * lag, 10_000);

/** Ends the session when its client has been silent for too long. */
export function keepBeating(session: Session): void {
  const { socket, closed } = session;
  let missed = 0;
  for (const sign of ['message', 'pong'])
    socket.on(sign, () => {
      missed = 0;
    });
  socket.on('pong', sent => {
    session.lag = Date.now() - Number(sent);
  });
  session.ping();
  const beats = setInterval(() => {
    missed += 1;
    if (missed > patience) return socket.terminate();
    socket.send('\n');
    session.ping();
  }, heartBeat);
  closed.then(() => clearInterval(beats));
}

/** Settles when the session has shown that it lives, or has ended and left what it had open. */
export async function endIfDead(session: Session): Promise<void> {
  const { socket, closed } = session;
  const answer = new Promise(resolve => socket.once('pong', () => resolve('alive')));
  // After long work of the kernel the timer runs before what has come meanwhile is read.
  const silence = new Promise(resolve => setTimeout(() => setImmediate(resolve), shortPatience(session)));
  session.ping();
  if ((await Promise.race([answer, silence, closed])) === 'alive') return;
  // `close` would wait for the other side.
  socket.terminate();
  await closed;
  await session.turn;
}
