import { LiveState } from '../../../common/LiveState.ts';
import { userSession } from '../../../common/userSession.ts';
import { commentHub } from './commentHub.ts';
import type { Comment } from './comments.ts';

type State = { text: string; replyTo?: Comment | undefined };

const empty: State = { text: '', replyTo: undefined };

/** What the user is writing. It stays when the panel closes, and until it has arrived. */
class CommentDraft extends LiveState<State> {
  write(text: string): void {
    this.set({ text });
  }

  reply(replyTo: Comment): void {
    this.set({ text: '', replyTo });
  }

  /** Who leaves the field without a word doesn't answer any more. */
  leave(): void {
    if (!this.state.text) this.clear();
  }

  clear(): void {
    this.set(empty);
  }

  async send(): Promise<void> {
    const { text, replyTo } = this.state;
    if (!text) return;
    await (replyTo ? commentHub.createReply(replyTo, text) : commentHub.createComment(text));
    this.clear();
  }
}

export const commentDraft = new CommentDraft(empty);

userSession.onEnd(() => commentDraft.clear());
