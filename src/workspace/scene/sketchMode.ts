import { LiveState } from '../../common/LiveState.ts';

/** Whether this user edits a sketch. `sketchService` leads him in and out. */
class SketchMode extends LiveState<{ active: boolean }> {
  constructor() {
    super({ active: false });
  }

  get active(): boolean {
    return this.state.active;
  }

  enter(): void {
    this.set({ active: true });
  }

  leave(): void {
    this.set({ active: false });
  }
}

export const sketchMode = new SketchMode();
