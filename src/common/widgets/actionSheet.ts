import { LiveState } from '../LiveState.ts';

export type Action = {
  name: string;
  /** Tells it from others of the same name. */
  id?: number;
  /** The icon's path under public/images. */
  img?: string;
  /** Marks an action that deletes something. */
  danger?: boolean;
  /** Marks the present choice. */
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
