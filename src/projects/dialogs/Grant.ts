import { LiveState } from '../../common/LiveState.ts';
import { say } from '../../common/notice.ts';
import type { Permission, Right } from './sharing.ts';

type State = {
  readonly userName: string;
  /** Why the service refused this name. */
  readonly refusal: string;
  readonly permission: Permission;
  readonly ticked: Readonly<Record<Right, boolean>>;
};

const first: State = {
  userName: '',
  refusal: '',
  permission: 'Write',
  ticked: { Copy: true, Export: true, Comment: true, Share: false },
};

/** Who gets an item next, and what he may do with it. Each item has its own, so a late answer changes no other. */
export class Grant extends LiveState<State> {
  /** The user mostly gives the same rights as `before`. */
  constructor(before?: Grant) {
    super({ ...first, ...before?.state, userName: '', refusal: '' });
  }

  change(changed: Partial<State>): void {
    this.set(changed);
  }

  /** The user reads the reason beside the name, or in passing where he no longer sees that name. */
  refuse(userName: string, refusal: string): void {
    const isTyped = this.state.userName === userName;
    if (isTyped) this.set({ refusal });
    if (!isTyped || !this.isFollowed) say(`“${userName}”：${refusal}`);
  }
}
