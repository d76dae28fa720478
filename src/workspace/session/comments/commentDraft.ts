import { eventBus } from '../../../common/eventBus.ts';
import { Refusal } from '../../../common/httpClient.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { oneForEach } from '../../../common/oneForEach.ts';
import { userSession } from '../../../common/userSession.ts';
import { type End, watchDocument, whileOpen } from '../../scene/workspaceLife.ts';
import { appManager } from '../appManager.ts';
import { noAnswer } from '../hub/kernel.ts';
import { type Piece, topoIdsOf } from '../view/selectedPieces.ts';
import type { Comment, Reply } from './comments.ts';
import { draftsOf, keepDrafts, type Texts } from './keptDrafts.ts';
import { commentsOf } from './projectComments.ts';

type State = {
  /** Each text by its place: the id of the comment that it answers or changes, or "" for a new comment. */
  texts: Texts;
  replyTo?: Comment | undefined;
  /** The comment or answer whose text he changes. */
  edited?: Comment | Reply | undefined;
  /** What the new comment is about. It stays, whatever others select, until the user himself selects something else. */
  piece?: Piece | undefined;
};

const noPlace = { replyTo: undefined, edited: undefined };
const joined = (...texts: (string | undefined)[]) => texts.filter(Boolean).join('\n');
/** A text on its way stands beside the others, so that it isn't lost when the system ends the app. */
const mark = /^sent \S+ /;

/** What the user is writing in a project. It stays when the panel closes or he answers somebody meanwhile. */
class CommentDraft extends LiveState<State> {
  private readonly projectId: string;
  private readonly isSignedIn = userSession.watch();
  private readonly underWay = new Set<string>();
  private letGo: End = () => {};

  constructor(projectId: string) {
    super({ ...noPlace, texts: {} });
    this.projectId = projectId;
    commentsOf(projectId).subscribe(() => this.followList());
    this.recall();
  }

  /** Tells which of the texts he is writing. */
  get place(): string {
    const { replyTo, edited } = this.state;
    return edited ? `edited ${edited.id}` : (replyTo?.id ?? '');
  }

  get text(): string {
    return this.state.texts[this.place] ?? '';
  }

  write(text: string, place = this.place): void {
    this.set({ texts: { ...this.state.texts, [place]: text } });
    if (this.isSignedIn()) keepDrafts(this.projectId, this.state.texts);
  }

  /** Puts a text below what is written there. */
  private move(from: string, to: string): void {
    const { [from]: text, [to]: other } = this.state.texts;
    this.write('', from);
    this.write(joined(other, text), to);
  }

  /** Answers a comment. Without one the user goes on with his new comment. */
  reply(replyTo?: Comment): void {
    this.goTo({ replyTo });
  }

  edit(edited: Comment | Reply): void {
    this.goTo({ edited });
    if (!this.text) this.write(edited.text);
  }

  private goTo(place: Pick<State, 'replyTo' | 'edited'>): void {
    // Otherwise it would stand among his drafts.
    if (this.isUnchanged) this.write('');
    this.set({ ...noPlace, ...place });
  }

  private get isUnchanged(): boolean {
    return this.text === this.state.edited?.text;
  }

  /** Says what the new comment is about. Another document, or the same loaded anew, has other ids. */
  pointAt(piece?: Piece): void {
    this.letGo();
    if (!piece) return;
    this.set({ piece });
    const stopListening = eventBus.on('pieceTapped', tapped => this.pointAt(tapped));
    this.letGo = whileOpen(() => {
      stopListening();
      this.set({ piece: undefined });
    });
  }

  /** Ends an answer that is still empty, or a change that has changed nothing. */
  leave(): void {
    if (!this.text || this.isUnchanged) this.reply();
  }

  /** Takes the text along, so that the field is free for the next one at once. A text that is refused comes back. */
  async send(): Promise<void> {
    const { text, place } = this;
    if (!text || this.isUnchanged) return this.leave();
    const { replyTo, edited } = this.state;
    const piece = place ? undefined : this.state.piece;
    const isOpen = watchDocument();
    const comments = commentsOf(this.projectId);
    const key = `sent ${Math.random()} ${place}`;
    this.underWay.add(key);
    this.move(place, key);
    this.set(noPlace);
    if (piece) this.pointAt();
    try {
      if (edited) await comments.rewrite(edited, text);
      else await comments.write(text, replyTo, piece && (() => nameOf(piece)));
      this.write('', key);
    } catch (error) {
      this.move(key, place);
      if (piece && !this.state.piece && isOpen()) this.pointAt(piece);
      throw error;
    } finally {
      this.underWay.delete(key);
      this.followList();
    }
  }

  /** Goes on with what he was writing when the system ended the app. */
  private async recall(): Promise<void> {
    const texts = await draftsOf(this.projectId);
    // He may be writing on already.
    for (const [place, text] of Object.entries(texts))
      this.write(joined(text, this.state.texts[place]), place);
    this.followList();
  }

  /**
   * What he was writing to a comment that is gone goes on as a comment of its own. If he is writing another one now, it
   * waits until that is sent.
   */
  private followList(): void {
    const record = commentsOf(this.projectId);
    const { comments } = record.state;
    if (!comments) return;
    const ids = new Set(comments.flatMap(({ id, replies }) => [id, ...replies.map(reply => reply.id)]));
    const homeOf = (key: string) => {
      const place = key.replace(mark, '');
      return ids.has(place.replace('edited ', '')) ? place : '';
    };
    const { place: present } = this;
    if (present !== homeOf(present)) this.reply();
    // What is on its way there may be refused and come back.
    const awaited = [...this.underWay].map(homeOf);
    for (const [key, text] of Object.entries(this.state.texts)) {
      if (!text || this.underWay.has(key)) continue;
      const place = key.replace(mark, '');
      const home = homeOf(key);
      const isFree = key === present || !(this.state.texts[home] || awaited.includes(home));
      // The app was ended while this text was on its way.
      if (key !== place && record.finder(text, place, [])(comments)) this.write('', key);
      else if (key !== home && isFree) this.move(key, home);
    }
  }
}

async function nameOf(piece: Piece): Promise<string> {
  const names = await topoIdsOf([piece]);
  if (!names) throw new Refusal(noAnswer);
  const [name] = names;
  if (!name) throw new Refusal('找不到该对象，它可能已被删除');
  return name;
}

const draftOf = oneForEach(projectId => new CommentDraft(projectId));

/** What the user is writing in the open project. */
export const currentDraft = () => draftOf(appManager.projectId);
