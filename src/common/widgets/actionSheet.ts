import { LiveState } from '../LiveState.ts';

export type Action = {
  name: string;
  /** The icon's path under public/images. */
  img?: string;
  /** It takes something away. */
  danger?: boolean;
  /** It is what holds now. */
  chosen?: boolean;
  handle: () => void;
};

/** Lets the user pick one action, or none. `ActionSheetView` draws it. */
class ActionSheet extends LiveState<{ list: readonly Action[] }> {
  constructor() {
    super({ list: [] });
  }

  show(list: readonly Action[]): void {
    this.set({ list });
  }

  close(): void {
    this.set({ list: [] });
  }
}

export const actionSheet = new ActionSheet();
export const showActions = (list: readonly Action[]) => actionSheet.show(list);
