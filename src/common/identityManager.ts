import { eventBus } from './eventBus.ts';
import { type ApiReply, accepted, formOf, httpClient } from './httpClient.ts';
import { LiveState } from './LiveState.ts';
import { userSession } from './userSession.ts';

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

type AccountInfo = { id: string | number; username: string; nickname: string | null; avatar: string };

/** Who is signed in. */
class IdentityManager extends LiveState<Identity> {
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

  /** Asks the service. The phone number is asked for even when the first answer was a refusal. */
  async getUserInfo(): Promise<void> {
    const current = userSession.watch();
    const info = await httpClient.get<{ code: number; data: AccountInfo }>('/account/info');
    if (!current()) return;
    if (info.code === 200) {
      const { avatar, id: userId, username: userName, nickname: nickName } = info.data;
      this.set({ avatar, userId, userName, nickName });
    }
    const form = formOf({ username: this.state.userName });
    const user = httpClient.post<ApiReply<{ phoneNumber: string }>>('/account/getuserinfo', form, true);
    const { phoneNumber } = await accepted(user);
    if (current()) this.setPhoneNumber(phoneNumber);
  }
}

export const identityManager = new IdentityManager();

eventBus.on('outcomeUnknown', () => {
  if (identityManager.state.userId === '') return;
  identityManager.getUserInfo().catch(error => console.warn('identity', error));
});
