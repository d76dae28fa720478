// Follow mode: one session asks another, hears the answer, and from then on whatever the other one shows.
import { toldBy } from './notices.ts';
import { needing, type Requests, type Sessions } from './Sessions.ts';

/** What followed users tell of themselves, each on a topic of its own name. */
const shown = [
  '/syncMovement',
  '/syncCamera',
  '/syncMouse',
  '/syncMouseDown',
  '/syncMouseMove',
  '/syncMouseUp',
  '/syncMouseWheel',
  '/syncZoomExtents',
  '/syncPick',
  '/syncRenderMode',
  '/syncSetInstanceTransparent',
  '/syncSwitchDoc',
  '/followeeLeave',
];

/** The body of each request names the session that it is meant for. */
export function following(sessions: Sessions): Requests {
  return needing('Read', {
    '/startFollowing': (from, { body }) => sessions.find(from, body)?.tell('/user/startFollowing', from.id),
    '/startFollowingAck': (from, frame) =>
      sessions.find(from, frame.body)?.tell('/user/startFollowingAck', toldBy(frame)),
    '/stopFollowing': (from, { body }) =>
      sessions.find(from, body)?.tell(`/user/stopFollowing/${from.id}`, from.id),
    '/removeFollower': (from, { body }) => sessions.find(from, body)?.tell(`/removeFollower/${body}`, ''),
    ...Object.fromEntries(
      shown.map(destination => [
        destination,
        (from, frame) => {
          for (const other of sessions.others(from)) other.tell(`${destination}/${from.id}`, toldBy(frame));
        },
      ]),
    ),
  });
}
