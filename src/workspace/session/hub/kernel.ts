// The one way to ask the modelling kernel. Every question ends: with an answer, a refusal, a lost reply, or because nobody
// wants to know any more. The user hears of a refusal or a loss here, once.
import { eventBus } from '../../../common/eventBus.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { reasonOf } from '../../../common/notice.ts';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { ModelDataParser } from '../../model/ModelDataParser.ts';
import { StatusTipCategory } from '../../scene/enums.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import { appManager } from '../appManager.ts';
import { canEdit } from '../documents/canEdit.ts';
import { documentController } from '../documents/documentController.ts';
import { openPlace } from '../documents/openPlace.ts';
import { opening } from '../opening.ts';
import { unanswered } from '../unanswered.ts';
import type { KernelCommand } from './KernelCommand.ts';
import { KernelQueue, type Request } from './KernelQueue.ts';
import type { StompClient } from './StompClient.ts';

interface Manner extends Pick<Request, 'isEach' | 'isChange' | 'isAside'> {
  road: Request['road'] | (() => Request['road']);
  /** The reply is shown in the model, also what comes with a refusal. */
  isShown?: boolean;
  /**
   * A newer question of the kind takes the place of the older ones: of all, or of those that haven't been sent yet, so that
   * a picture keeps up with a finger that never rests.
   */
  replaces?: 'all' | 'waiting';
  /** The one who asks tells the user of a failure himself. */
  isSilent?: boolean;
  /** What the user calls a change whose asker gives it no name. */
  title?: string;
}

const kinds = {
  /** Changes the document for this user and his co-editors. */
  change: { road: 'shared', isChange: true, isShown: true },
  /** Shows or hides something. The caller has changed the picture already. */
  show: { road: 'shared', isChange: true, title: '显示或隐藏' },
  /** Ends the sketch for all. The reply can be shown only after this user has left the sketch. */
  leaveSketch: { road: 'shared', isChange: true, title: '草图' },
  /** Opens a sketch, or changes the open one, which concerns this user alone. */
  sketch: { road: 'own', isChange: true, isShown: true, title: '草图' },
  /**
   * Goes a step back or forth: in a sketch for this user alone, else for all. A hasty user asks for the next step before
   * he knows where the last one has led.
   */
  history: {
    road: () => (sketchMode.active ? 'own' : 'shared'),
    isChange: true,
    isShown: true,
    title: '撤销或重做',
  },
  preview: { road: 'own', isShown: true, replaces: 'waiting' },
  /** What an edited feature was made of. */
  parameters: { road: 'own', isShown: true },
  measure: { road: 'own', replaces: 'all' },
  weigh: { road: 'query', replaces: 'all' },
  /** What a face or another piece is like. */
  attribute: { road: 'own', isEach: true, isSilent: true },
  /** The names by which other devices know what is selected here, and what their names mean here. */
  names: { road: 'own', isEach: true, isSilent: true, isAside: true },
  aside: { road: 'own', isSilent: true, isAside: true },
} satisfies Record<string, Manner>;

export type Kind = keyof typeof kinds;

export type Answer =
  /** There are several `replies` where each command is answered by itself. */
  | { outcome: 'accepted' | 'refused'; reply: Message; replies: readonly Message[]; isShared?: boolean }
  /** Dropped: a newer question has taken its place, its command has ended, or this user can't ask here. */
  | { outcome: 'lost' | 'dropped'; reply?: undefined; replies?: undefined; isShared?: undefined };

interface Question extends Omit<Manner, 'road'>, Request {
  readonly kind: Kind;
  /** Resolves the promise that `ask` has returned. */
  settle(answer: Answer): void;
}

interface SavedChange {
  OperationType: string;
  /** Shown in the version history. */
  OperationTarget: string;
  Commands: readonly KernelCommand[];
}

const dropped: Answer = { outcome: 'dropped' };

/** In milliseconds. A quicker answer needs no sign that work is under way. */
const quick = 600;

export const noAnswer = '没有得到答复，请重试';
const uncertain = '更改没有得到答复，显示的模型可能已过时';
export const damaged = '收到的数据已损坏，显示的模型可能已过时';

const tell = (text: string) => eventBus.emit('setStatusTip', text, StatusTipCategory.error);

/** What the user has been waiting for longest. */
type State = { slowest?: object | undefined };

class Kernel extends LiveState<State> {
  private readonly queue = new KernelQueue();
  private client?: StompClient | undefined;
  private readonly open = new Set<Question>();
  /** Questions for which the user has been waiting for a while. */
  private readonly slow = new Set<Question>();
  /** The changes of this version without an answer, and what the user calls them. */
  private readonly doubtful = new Map<Question, string>();
  /** How many steps the kernel could take back after its last change. In a sketch only the steps in it count. */
  undoSteps = 0;
  /** The question whose lost reply the user has been told of. */
  private lost?: Question | undefined;

  constructor() {
    super({});
  }

  /** A question that isn't wanted any more isn't sent, and its answer is dropped. A change is sent in any case. */
  ask(kind: Kind, commands: readonly KernelCommand[], isWanted = () => true, title = ''): Promise<Answer> {
    const manner: Manner = kinds[kind];
    const roadNow = () => (typeof manner.road === 'function' ? manner.road() : manner.road);
    if (!isAllowed(roadNow())) return Promise.resolve(dropped);
    if (!commands.every(({ isSound }) => isSound)) {
      tell('数值超出范围，无法执行');
      const reply = ModelDataReader.failedReply();
      return Promise.resolve({ outcome: 'refused', reply, replies: [reply] });
    }
    if (manner.replaces) this.drop(kind, manner.replaces);
    const { documentId, nodeId: mvId } = openPlace();
    const answer = new Promise<Answer>(resolve => {
      const question: Question = {
        ...manner,
        get road() {
          return roadNow();
        },
        kind,
        commands,
        headers: { projectId: appManager.projectId, mvId, documentId },
        isWanted: () => this.open.has(question) && isWanted(),
        answer: replies => (replies ? this.receive(question, replies) : this.lose(question)),
        settle: resolve,
      };
      this.open.add(question);
      if (manner.isChange) this.doubtful.set(question, title || manner.title || '更改');
      if (!manner.isAside) setTimeout(() => this.open.has(question) && this.showWork(question), quick);
      this.queue.ask(question);
    });
    return manner.isChange ? unanswered.add(answer) : answer;
  }

  /** Drops the questions of a kind, because nobody wants their answers any more. */
  drop(kind: Kind, which: Manner['replaces'] = 'all'): void {
    for (const question of this.open)
      if (question.kind === kind && (which === 'all' || !question.sentOn)) this.settle(question, dropped);
  }

  /** Whether an answer is still to come that may change the model. */
  get isChanging(): boolean {
    return [...this.open].some(({ isChange, isShown }) => isChange || isShown);
  }

  /** Tells the user which changes have had no answer, because they may be missing in the document. */
  get doubts(): string {
    const names = [...new Set(this.doubtful.values())];
    return names.length > 0 ? `${names.join('、')}：没有收到答复，请查看是否已完成` : '';
  }

  /** Records a change that the kernel has made in the version history. */
  record(change: SavedChange): void {
    if (!canEdit()) return;
    const { documentId, nodeId: activeNodeId } = openPlace();
    const headers = { projectId: appManager.projectId, documentId, activeNodeId };
    this.client?.send('/saveMicroversion', headers, JSON.stringify(change));
  }

  // ------------------------------------------- for the connection

  /** To be called once for each connection. */
  connect(client: StompClient, sessionId: string): void {
    if (this.client) return;
    this.client = client;
    this.queue.connect(client, sessionId);
  }

  /** Call it before the connection ends: what the user has changed is still sent. */
  leaveVersion(): void {
    this.queue.leaveVersion();
    this.lost = undefined;
    this.doubtful.clear();
    for (const question of this.open) this.settle(question, dropped);
  }

  /** The connection has ended. */
  close(): void {
    this.client = undefined;
    this.queue.close();
  }

  // ------------------------------------------- what becomes of a question

  private receive(question: Question, replies: readonly Message[]): void {
    this.doubtful.delete(question);
    const reply = replies.at(-1) ?? ModelDataReader.failedReply();
    const isLate = question === this.lost;
    const isAccepted = ModelDataReader.getStatus(reply) === 0;
    const hasNewer = [...this.open].some(other => other !== question && other.kind === question.kind);
    if ((!isLate && !question.isWanted()) || (!isAccepted && question.replaces && hasNewer)) {
      this.settle(question, dropped);
      return;
    }
    if (isAccepted && question.isChange) this.undoSteps = ModelDataReader.getUndoStepNum(reply) ?? 0;
    const isShared = question.sentOn === 'shared';
    this.show(question, reply);
    if (isLate && question.isShown) opening.regain(uncertain);
    this.settle(question, { outcome: isAccepted ? 'accepted' : 'refused', reply, replies, isShared });
  }

  private show({ isShown, isSilent, isChange, replaces }: Question, reply: Message): void {
    if (isSilent) {
      if (ModelDataReader.getConnectionLost(reply)) eventBus.emit('showRefreshTip');
      return;
    }
    try {
      if (isShown) ModelDataParser.parseModelData(reply);
      else ModelDataParser.checkConnectionAndLog(reply);
    } catch (error) {
      console.error('a reply that cannot be shown', error);
      if (isChange) opening.lose(damaged);
    }
    const isWordless = !ModelDataReader.getDescription(ModelDataReader.getError(reply));
    // Whoever asks again with every move of a finger shows by himself what can't be done.
    if (ModelDataReader.getStatus(reply) !== 0 && isWordless && !replaces) tell(reasonOf(undefined));
  }

  private lose(question: Question): void {
    if (!question.isChange && !question.isWanted()) {
      this.settle(question, dropped);
      return;
    }
    // The user already knows that the connection is lost.
    if (this.open.has(question) && !opening.state.lost) {
      if (question.isChange) {
        this.lost = question;
        opening.lose(uncertain);
      } else if (!question.isSilent) tell(noAnswer);
    }
    this.settle(question, { outcome: 'lost' });
  }

  private settle(question: Question, answer: Answer): void {
    this.open.delete(question);
    if (this.slow.delete(question)) this.set({ slowest: [...this.slow][0] });
    question.settle(answer);
  }

  private showWork(question: Question): void {
    this.slow.add(question);
    if (!this.state.slowest) this.set({ slowest: question });
  }
}

/** While another document loads, only changes of the shown one can be on their way. */
function isAllowed(road: Request['road']): boolean {
  const { loadingInProgress } = documentController;
  return (road === 'shared' || !loadingInProgress) && (road === 'query' || canEdit());
}

export const kernel = new Kernel();
