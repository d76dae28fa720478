// Undo and redo go through the changes of all who work on the document. This knows which of them co-editors have made
// since it was opened.
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';

const countIn = (message: Message) => ModelDataReader.getUndoStepNum(message) ?? 0;

class TheirSteps {
  /** How many changes the kernel could take back when it last told of one. */
  private count = 0;
  /** Each step by how many could be taken back once it was made. */
  private readonly places = new Set<number>();

  /** To be called with the loaded model and with every change that all see, unless this user goes through the history. */
  hear(message: Message, isTheirs: boolean): void {
    const place = countIn(message);
    const isNew = place > this.count && !['undo', 'redo'].includes(ModelDataReader.getMode(message) ?? '');
    if (isNew && isTheirs) this.places.add(place);
    else if (isNew) this.places.delete(place);
    this.count = place;
  }

  /** This user has taken a change back or made it again. Tells whether it was a co-editor's. */
  pass(way: 'undo' | 'redo', reply: Message): boolean {
    // In a sketch the kernel counts only the steps in it.
    this.count = ModelDataReader.getSketchWorkState(reply) ? this.count - 1 : countIn(reply);
    return this.places.has(way === 'undo' ? this.count + 1 : this.count);
  }

  clear(): void {
    this.count = 0;
    this.places.clear();
  }
}

export const theirSteps = new TheirSteps();
