import { LiveState } from '../../common/LiveState.ts';
import { RenderMode } from './enums.ts';

const atStart = {
  /** The command mode that runs, "" while none does. */
  cmdMode: '',
  sketchActive: false,
  renderMode: RenderMode.Shaded as RenderMode,
};

/** What the workspace is doing. */
class AppStore extends LiveState<typeof atStart> {
  constructor() {
    super(atStart);
  }

  forgetDocument(): void {
    this.set(atStart);
  }

  setCmdMode(cmdMode: string): void {
    this.set({ cmdMode });
  }

  setSketchActive(sketchActive: boolean): void {
    this.set({ sketchActive });
  }

  setRenderMode(renderMode: RenderMode): void {
    this.set({ renderMode });
  }
}

export const appStore = new AppStore();
