import type { RowType } from './sidePanelStore.ts';

/** What can be done with what a row stands for. */
export interface Piece {
  /** Left out for a group, and for what isn't loaded. */
  select?(): void;
  deselect?(): void;
  /** Gives it to a command that collects bodies or instances. */
  hand?(): void;
  /** Left out for what is always shown. */
  setVisible?(visible: boolean): void;
  setTransparent?(transparent: boolean): void;
  /** Opens it with the tool that has made it. */
  edit?(): void;
}

/** Shows or hides one kind of thing. */
export interface Switch {
  readonly name: string;
  readonly isOn: boolean;
  readonly toggle: () => void;
}

export interface TreeRow {
  /** The name of its list and its number in that: "feature 3". */
  readonly key: string;
  /** Set for rows that a command may refuse by their type. */
  readonly type?: RowType;
  readonly name: string;
  /** A second, softer text. */
  readonly detail?: string;
  /** True for a step that can't be made any more: `detail` says why. */
  readonly hasFailed?: boolean;
  /** Its path under public/images. */
  readonly icon?: string;
  /** How far it is indented. */
  readonly depth: number;
  /** Left out for a row that holds no others. */
  readonly isOpen?: boolean;
  /** Opens or closes it. Left out for groups, which are the tree's own. */
  readonly toggle?: () => void;
  readonly isSelected: boolean;
  readonly isVisible: boolean;
  readonly isTransparent?: boolean;
  /** A function, because there are thousands of rows and few are ever used. */
  readonly piece: () => Piece;
  /** Shown in place of a name. The row belongs to the one above it. */
  readonly switches?: readonly Switch[];
  /** Selecting it takes the selection from all others. */
  readonly isSelectedAlone?: boolean;
}

/** What the user has done in the tree. */
export interface TreeState {
  /** Groups and rows that he has opened, or closed where they are open at first. */
  readonly toggled: ReadonlySet<string>;
  /**
   * Rows that he has selected here. They stay selected where nothing in the model can show it, such as a hidden body,
   * until he selects something in the model.
   */
  readonly marked: ReadonlySet<string>;
}
