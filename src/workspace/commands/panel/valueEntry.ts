import { LiveState } from '../../../common/LiveState.ts';
import { type End, whileOpen } from '../../scene/workspaceLife.ts';
import type { Bounds } from './bounds.ts';

export interface AskedValue extends Bounds {
  /** Names the value to the user, as in "半径". */
  title: string;
  value: number;
  unit?: string;
  /** The label in the view whose value it is, or its place. The entry stands beside it. */
  label: Pick<HTMLElement, 'getBoundingClientRect'>;
  /** False for sizes, which have no sign. */
  signed?: boolean;
  /** False where only a number will do. */
  variables?: boolean;
  /** A number, or the name of a document variable with the number that it stands for. */
  accept(value: number, variableName: string): void;
}

/** Asks for one value at a time: a size of a shape that was just drawn, a dimension, the way of a handle. */
class ValueEntry extends LiveState<{ asked: AskedValue | null }> {
  private forget: End = () => {};

  constructor() {
    super({ asked: null });
  }

  /** The question goes with the document, with its answer, or with the result. */
  ask(asked: AskedValue): End {
    this.close();
    this.set({ asked });
    this.forget = whileOpen(() => this.state.asked === asked && this.set({ asked: null }));
    return this.forget;
  }

  close(): void {
    this.forget();
  }
}

export const valueEntry = new ValueEntry();
