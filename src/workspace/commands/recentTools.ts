import { LiveState } from '../../common/LiveState.ts';
import { userSession } from '../../common/userSession.ts';

const most = 3;

/** The last tools that the user has begun in a sketch, the oldest first. One that is listed keeps its place. */
class RecentTools extends LiveState<{ names: readonly string[] }> {
  constructor() {
    super({ names: [] });
  }

  add(name: string): void {
    const { names } = this.state;
    if (!names.includes(name)) this.set({ names: [...names, name].slice(-most) });
  }

  forget(): void {
    this.set({ names: [] });
  }
}

export const recentTools = new RecentTools();

userSession.onEnd(() => recentTools.forget());
