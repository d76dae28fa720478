import { Refusal } from '../../../common/httpClient.ts';
import { userSession } from '../../../common/userSession.ts';

const most = 5;
/** Milliseconds. */
const span = 3000;
let latest: readonly number[] = [];
userSession.onEnd(() => {
  latest = [];
});

/** Fails when the user saves his settings again and again, until he rests for a moment. */
export function refuseHaste(): void {
  const now = Date.now();
  latest = [...latest.filter(time => now - time < span), now];
  if (latest.length > most) throw new Refusal('请勿频繁点击，正在冷却中...');
}
