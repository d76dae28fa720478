import { LiveState } from '../../../common/LiveState.ts';
import { say } from '../../../common/notice.ts';
import { oneForEach } from '../../../common/oneForEach.ts';
import { pause } from '../../../common/pause.ts';
import { userSession } from '../../../common/userSession.ts';
import { appManager } from '../appManager.ts';
import { openPlace } from '../documents/openPlace.ts';
import type { Piece } from '../view/selectedPieces.ts';
import type { Comment, Reply } from './comments.ts';
import { draftsOf, keepDrafts, type Texts } from './keptDrafts.ts';
import { commentsOf } from './projectComments.ts';
import { nameOf, type Subject, subjectOf } from './subject.ts';

type State = {
  /** Each text by its place: the id of the comment that it answers or changes, or "" for a new comment. */
  texts: Texts;
  replyTo?: Comment | undefined;
  /** The comment or answer whose text he changes. */
  edited?: Comment | Reply | undefined;
  /** What these texts are about in the model, by the same places. */
  subjects: Readonly<Record<string, Subject | undefined>>;
};

/** In milliseconds. */
const stillArriving = 4000;

const noPlace = { replyTo: undefined, edited: undefined };
/**
 * A text on its way has a key of its own beside its place, so that it isn't lost when the system ends the app. So has one
 * that was refused, as long as the user writes another there. The key also counts what he had written there before in the same
 * words: that doesn't show whether this text has arrived.
 */
const keyBeside = (place: string, fate: 'sent' | 'refused', before = 0) =>
  `${fate} ${before}-${Math.random()} ${place}`;
const wasSent = (key: string) => key.startsWith('sent ');
const writtenBefore = (key: string) => Number.parseInt(key.split(' ')[1] ?? '', 10);
const placeOf = (key: string) => key.replace(/^(sent|refused) \S+ /, '');

/**
 * What the user is writing in a project. It stays when the panel closes or he answers somebody meanwhile. No text is ever
 * put into another that he has begun, because he would send both: it waits until the place is free.
 */
class CommentDraft extends LiveState<State> {
  private readonly projectId: string;
  private readonly isSignedIn = userSession.watch();
  private readonly underWay = new Set<string>();
  private moves = 0;

  constructor(projectId: string) {
    super({ ...noPlace, texts: {}, subjects: {} });
    this.projectId = projectId;
    commentsOf(projectId).subscribe(() => this.followList());
    this.recall();
  }

  /** Tells which of the texts he is writing. */
  get place(): string {
    const { replyTo, edited } = this.state;
    return edited ? `edited ${edited.id}` : (replyTo?.id ?? '');
  }

  /** Changes when another text comes before the user, but not while he types. */
  get key(): string {
    return `${this.place} ${this.moves}`;
  }

  get text(): string {
    return this.state.texts[this.place] ?? '';
  }

  /** What the text is about that he is writing. */
  get subject(): Subject | undefined {
    const subject = this.state.subjects[this.place];
    return subject?.documentId === openPlace().documentId ? subject : undefined;
  }

  write(text: string, place = this.place): void {
    this.set({ texts: { ...this.state.texts, [place]: text } });
    this.keep();
  }

  private keep(): void {
    if (this.isSignedIn()) keepDrafts(this.projectId, this.state.texts, this.state.subjects);
  }

  /** Lets two texts change places, with what they are about. */
  private swap(one: string, other: string): void {
    if ([one, other].includes(this.place)) this.moves += 1;
    const { texts, subjects } = this.state;
    this.set({ subjects: { ...subjects, [one]: subjects[other], [other]: subjects[one] } });
    this.write(texts[other] ?? '', one);
    this.write(texts[one] ?? '', other);
  }

  private isFree(place: string): boolean {
    return !this.state.texts[place];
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

  /** Says what the new comment is about. It stays so, whatever is selected later. */
  pointAt(piece?: Piece): void {
    const subject = piece && subjectOf(piece, () => this.keep());
    this.set({ subjects: { ...this.state.subjects, '': subject } });
    this.keep();
  }

  /**
   * Ends an answer that is still empty, or a change that has changed nothing. A text that has waited for the free place
   * comes back.
   */
  leave(): void {
    if (this.text && !this.isUnchanged) return;
    this.reply();
    this.followList();
  }

  /** Takes the text along, so that the field is free for the next one at once. A text that is refused comes back. */
  async send(): Promise<void> {
    const { text, place, subject } = this;
    if (!text || this.isUnchanged) return this.leave();
    const { replyTo, edited } = this.state;
    const comments = commentsOf(this.projectId);
    const key = keyBeside(place, 'sent', comments.written(text, place).length);
    this.underWay.add(key);
    this.swap(place, key);
    this.set(noPlace);
    try {
      if (edited) await comments.rewrite(edited, text);
      else await comments.write(text, replyTo, subject && (() => nameOf(subject)));
      this.write('', key);
    } catch (error) {
      this.swap(key, this.isFree(place) ? place : keyBeside(place, 'refused'));
      throw error;
    } finally {
      this.underWay.delete(key);
      this.followList();
    }
  }

  /** Goes on with what he was writing when the system ended the app. */
  private async recall(): Promise<void> {
    const { texts, subjects } = await draftsOf(this.projectId);
    this.set({ subjects: { ...subjects, ...this.state.subjects } });
    // He may be writing on already: that belongs to the same text.
    for (const [place, text] of Object.entries(texts))
      this.write([text, this.state.texts[place]].filter(Boolean).join('\n'), place);
    const sent = Object.keys(texts).filter(wasSent);
    for (const key of sent) this.underWay.add(key);
    this.followList();
    if (sent.length > 0) this.lookFor(sent);
  }

  /** The app was ended while these texts were on their way. They may still arrive. */
  private async lookFor(sent: readonly string[]): Promise<void> {
    await pause(stillArriving);
    for (const key of sent) this.underWay.delete(key);
    if (this.isSignedIn()) commentsOf(this.projectId).load();
  }

  /** What he was writing to a comment that is gone goes on as a comment of its own. */
  private followList(): void {
    const record = commentsOf(this.projectId);
    const { comments } = record.state;
    if (!comments) return;
    const ids = new Set(comments.flatMap(({ id, replies }) => [id, ...replies.map(reply => reply.id)]));
    const homeOf = (key: string) => {
      const place = placeOf(key);
      return ids.has(place.replace('edited ', '')) ? place : '';
    };
    const { place: present } = this;
    if (present !== homeOf(present)) {
      this.reply();
      // He still has it before him. A new comment that he had begun before waits.
      if (this.state.texts[present]) {
        this.swap(present, '');
        say('原注释已被删除，内容将作为新注释发送');
      }
    }
    // What is on its way may be refused and come back.
    const awaited = [...this.underWay].map(homeOf);
    for (const [key, text] of Object.entries(this.state.texts)) {
      if (!text || this.underWay.has(key)) continue;
      const home = homeOf(key);
      const written = record.written(text, placeOf(key)).length;
      if (wasSent(key) && written > writtenBefore(key)) this.write('', key);
      else if (key !== home && this.isFree(home) && !awaited.includes(home)) this.swap(key, home);
    }
  }
}

const draftOf = oneForEach(projectId => new CommentDraft(projectId));

/** What the user is writing in the open project. */
export const currentDraft = () => draftOf(appManager.projectId);
