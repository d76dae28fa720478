import { eventBus } from '../../../common/eventBus.ts';
import { Refusal } from '../../../common/httpClient.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { userSession } from '../../../common/userSession.ts';
import { appManager } from '../appManager.ts';
import { noAnswer } from '../hub/kernel.ts';
import { selectedPieces, topoIdsOf } from '../view/selectedPieces.ts';
import { commentHub } from './commentHub.ts';
import { commentManager } from './commentManager.ts';
import { type Comment, type Reply, wordsOf } from './comments.ts';
import { draftsOf, keepDrafts, type Texts } from './keptDrafts.ts';

type State = {
  /** Each text by the id of the comment that it answers or changes. The text of a new comment has the key "". */
  texts: Texts;
  replyTo?: Comment | undefined;
  /** The comment or answer whose text he changes. */
  edited?: Comment | Reply | undefined;
  /** The new comment is about the piece that is selected in the model. */
  isAboutPiece: boolean;
};

const empty: State = { texts: {}, replyTo: undefined, edited: undefined, isAboutPiece: false };

/** What the user is writing. It stays when the panel closes or he answers somebody meanwhile, until it has arrived. */
class CommentDraft extends LiveState<State> {
  /** Texts that are being sent. A second press waits for the same, also after the user has left and come back. */
  private readonly underWay = new Map<string, Promise<void>>();

  /** The projects that this user has opened since the app began. */
  readonly opened = new Set<string>();

  private get place(): string {
    const { replyTo, edited } = this.state;
    return edited ? `edited ${edited.id}` : (replyTo?.id ?? '');
  }

  get text(): string {
    return this.state.texts[this.place] ?? '';
  }

  write(text: string, place = this.place): void {
    this.setTexts({ ...this.state.texts, [place]: text });
  }

  private setTexts(texts: Texts): void {
    this.set({ texts });
    keepDrafts(appManager.projectId, texts);
  }

  /** Answers a comment. Without one the user goes on with his new comment. */
  reply(replyTo: Comment | undefined): void {
    this.set({ replyTo, edited: undefined });
  }

  edit(edited: Comment | Reply): void {
    this.set({ edited, replyTo: undefined });
    if (!this.text) this.write(wordsOf(edited));
  }

  pointAtPiece(isAboutPiece: boolean): void {
    this.set({ isAboutPiece });
  }

  /** Ends an answer that is still empty, or a change that has changed nothing. */
  leave(): void {
    const { edited } = this.state;
    if (edited && this.text === wordsOf(edited)) this.write('');
    if (!this.text) this.reply(undefined);
  }

  /** A comment was deleted. What the user was writing there goes on as a comment of its own. */
  release({ id, replies }: Comment): void {
    const { replyTo, edited } = this.state;
    const around = edited && 'commentId' in edited ? edited.commentId : (edited ?? replyTo)?.id;
    const isThere = around === id;
    if (isThere) this.leave();
    const changed = [id, ...replies.map(reply => reply.id)].map(told => `edited ${told}`);
    const places = new Set([id, ...changed, ...(isThere ? [this.place] : [])]);
    const { texts } = this.state;
    const others = Object.entries(texts).filter(([place]) => !places.has(place));
    const released = ['', ...places].map(place => texts[place]).filter(Boolean);
    this.setTexts({ ...Object.fromEntries(others), '': released.join('\n') });
    if (isThere) this.reply(undefined);
  }

  /** Goes on with what he was writing in the project, also when the system has ended the app since. */
  async open(projectId: string): Promise<void> {
    this.set(empty);
    const texts = await draftsOf(projectId);
    if (projectId !== appManager.projectId) return;
    // The app may have been ended while one of them was on its way.
    if (!this.opened.has(projectId))
      for (const [place, text] of Object.entries(texts)) commentHub.doubt(text, place);
    this.opened.add(projectId);
    this.set({ texts: { ...texts, ...this.state.texts } });
  }

  async send(): Promise<void> {
    const { text, place } = this;
    if (!text) return;
    const key = `${place} ${text}`;
    const sending = this.underWay.get(key) ?? this.deliver(text).finally(() => this.underWay.delete(key));
    this.underWay.set(key, sending);
    await sending;
    this.forget(text, place);
  }

  /** Forgets the texts of comments that have arrived after nobody waited for them. */
  forgetArrived(): void {
    for (const [place, text] of Object.entries(this.state.texts))
      if (text && commentHub.hasArrived(text, place)) this.forget(text, place);
  }

  private async deliver(text: string): Promise<void> {
    const { replyTo, edited, isAboutPiece } = this.state;
    if (edited) return commentHub.edit(edited, text);
    if (replyTo) return commentHub.createReply(replyTo, text);
    const [piece] = selectedPieces();
    const names = isAboutPiece && piece ? await topoIdsOf([piece]) : [];
    if (!names) throw new Refusal(noAnswer);
    await commentHub.createComment(text, names[0]);
    this.pointAtPiece(false);
  }

  /** Forgets a text that was sent, but not what the user has written in its place since. */
  private forget(text: string, place: string): void {
    if (this.state.texts[place] === text) this.write('', place);
    if (place === this.place) this.leave();
  }
}

export const commentDraft = new CommentDraft(empty);

userSession.onEnd(() => commentDraft.opened.clear());

commentManager.subscribe(() => commentDraft.forgetArrived());

eventBus.on('commentChanged', ({ mode, told }) => {
  if (mode === 'delete') commentDraft.release(told);
});

let projectId = '';
appManager.subscribe(() => {
  if (projectId === appManager.projectId) return;
  projectId = appManager.projectId;
  commentDraft.open(projectId);
});
