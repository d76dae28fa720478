import { LiveState } from '../../common/LiveState.ts';
import { RenderMode } from './enums.ts';

/** How the open document is drawn: with or without its edges, see-through and so on. */
class ModelLook extends LiveState<{ renderMode: RenderMode }> {
  constructor() {
    super({ renderMode: RenderMode.Shaded });
  }

  setRenderMode(renderMode: RenderMode): void {
    this.set({ renderMode });
  }

  dispose(): void {
    this.setRenderMode(RenderMode.Shaded);
  }
}

export const modelLook = new ModelLook();
