// What a command of the kernel is.
import type { Vec2 } from '../geometry/flat.ts';
import type { Frame } from '../geometry/vector.ts';
import type { Twice } from '../measuring/measurableIn.ts';
import type { Plain, PlainMessage } from '../messages/records.ts';
import type { Content } from '../state/content.ts';
import type { Feature, State } from '../state/state.ts';

/** Points travel as objects in parameters. */
export type Point = { readonly x: number; readonly y: number; readonly z: number };

/** The document as commands know it. */
type OpenPart = {
  readonly state: State;
  readonly content: Content;
  /** What the part is in another state. */
  contentOf(state: State): Content;
  readonly twice: Twice;
  /** A piece of the open sketch, which the content has as it was before. */
  sketched(id: number): Plain<'ElementData'> | undefined;
  idOf(key: string): number;
  nextId(): number;
  /** The features whose sketches others have open. */
  readonly taken: readonly Feature[];
  undo(): PlainMessage | undefined;
  redo(): PlainMessage | undefined;
};

/** How far a command list has been carried out. */
export type Run = {
  readonly document: OpenPart;
  /** The command that is being carried out. */
  name: string;
  state: State;
  /** The operation that the reply names: the last one that changed something. */
  mode: string;
  /** The reply brings the open sketch as a whole, not what changed in it. */
  wholeSketch?: boolean;
  /** Set by one command for the next. */
  workPlane?: { readonly frame: Frame; readonly base: number };
  points?: Readonly<Record<string, Point>>;
  /** In the plane of the open sketch. */
  directions?: Readonly<Record<string, Vec2>>;
  /** Lists with the same id are what the user does as one in a sketch, and one step. */
  deed: string;
  /** The user will say when he lets go of what he is moving. */
  isHeld?: boolean;
  /** A question is answered with this instead of the changes. */
  answer?: PlainMessage | undefined;
};

// biome-ignore lint/suspicious/noExplicitAny: each command has parameters of its own
export type Parameters = any;
export type Command = (run: Run, parameters: Parameters) => void;

/** A command as clients send it. */
export type KernelCommand = { Type: string; Hid: number; Config: string | null; FeatureUUID: string };

export const parametersOf = ({ Hid, Config }: KernelCommand): Parameters => ({
  Hid,
  ...(Config ? JSON.parse(Config) : {}),
});

/** What the kernel answers with a status other than 0. */
export class Refusal extends Error {
  readonly status: number;

  constructor(description: string, status = 1) {
    super(description);
    this.status = status;
  }
}

/** Two people can't edit one sketch: who ends it last would take away what the other has drawn. */
export function refuseTaken(isTaken: boolean): void {
  if (isTaken) throw new Refusal('协同人员正在编辑此草图');
}

/** What a command or a document says, or why it refuses. */
export function answerOf(run: () => PlainMessage): PlainMessage {
  try {
    return run();
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    return { Status: error.status, Error: { Code: '1', Description: error.message } };
  }
}

/** A command that makes another state, under its own name or a broader one. */
export function changing(
  next: (state: State, parameters: Parameters, run: Run) => State,
  mode?: string,
): Command {
  return (run, parameters) => {
    run.state = next(run.state, parameters, run);
    run.mode = mode ?? run.name;
  };
}
