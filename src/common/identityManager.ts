import { eventBus } from './eventBus.ts';
import { type ApiReply, accepted, formOf, httpClient, isAccepted } from './httpClient.ts';
import { LiveState } from './LiveState.ts';
import { startAnew } from './startAnew.ts';
import { untilAnswered } from './untilAnswered.ts';
import { userSession } from './userSession.ts';
import { newestOnly } from './watch.ts';

type Identity = {
  userName: string;
  userId: string | number;
  avatar: string;
  /** Null until the user has chosen one. */
  nickName: string | null;
  phoneNumber: string;
  /** An empty number means that none is bound only after the service has answered. */
  isPhoneKnown: boolean;
};

const nobody: Identity = {
  userName: '',
  userId: '',
  avatar: '',
  nickName: '',
  phoneNumber: '',
  isPhoneKnown: false,
};

export type AccountInfo = { id: string | number; username: string; nickname: string | null; avatar: string };

/** Who is signed in. */
class IdentityManager extends LiveState<Identity> {
  private readonly begin = newestOnly();

  constructor() {
    super(nobody);
  }

  setAvatar(avatar: string): void {
    this.set({ avatar });
  }

  setNickName(nickName: string | null): void {
    this.set({ nickName });
  }

  setPhoneNumber(phoneNumber: string): void {
    this.set({ phoneNumber, isPhoneKnown: true });
  }

  logout(): void {
    this.set(nobody);
  }

  /** `before` is the state in which the service was asked. */
  know(info: AccountInfo, before = this.state): void {
    const { avatar, id: userId, username: userName, nickname: nickName } = info;
    const known = this.state.userId;
    if (known !== '' && known !== userId) startAnew();
    else this.hear({ avatar, userId, userName, nickName }, before);
  }

  /** What has changed since the service was asked stays. */
  private hear(told: Partial<Identity>, before: Identity): void {
    const now = Object.entries(this.state);
    const changed = now.filter(([key, value]) => value !== before[key as keyof Identity]);
    this.set({ ...told, ...Object.fromEntries(changed) });
  }

  /** Asks until the service tells who is signed in: without that his own comments would be a stranger's. */
  learn(): void {
    const isNewest = this.begin();
    const isCurrent = userSession.watch();
    untilAnswered(
      () => this.getUserInfo(),
      () => isNewest() && isCurrent(),
    ).catch(error => console.warn('identity', error));
  }

  /** Waits until the service has told who is signed in. */
  awaitUserId(): Promise<string> {
    return new Promise(resolve => {
      const look = () => {
        const { userId } = this.state;
        if (userId === '') return;
        endLooking();
        resolve(String(userId));
      };
      const endLooking = this.subscribe(look);
      look();
    });
  }

  /** Asks the service once. The phone number is asked for even when the first answer was a refusal. */
  async getUserInfo(): Promise<void> {
    const before = this.state;
    const info = httpClient.insist<ApiReply<AccountInfo>>('/account/info');
    if (await isAccepted(info)) this.know((await info).data, before);
    const form = formOf({ username: this.state.userName });
    const user = httpClient.post<ApiReply<{ phoneNumber: string }>>('/account/getuserinfo', form, true);
    const { phoneNumber } = await accepted(user);
    this.hear({ phoneNumber, isPhoneKnown: true }, before);
  }
}

export const identityManager = new IdentityManager();

eventBus.on('loadAnew', () => {
  if (identityManager.state.userId !== '') identityManager.learn();
});
