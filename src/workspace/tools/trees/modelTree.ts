import { eventBus } from '../../../common/eventBus.ts';
import { LiveState } from '../../../common/LiveState.ts';
import type { Sought } from '../../../common/useWindow.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { instanceTreeView } from '../../model/assembly/instanceTreeView.ts';
import { scene } from '../../scene/currentScene.ts';
import { inOneStep } from '../../scene/registry/oneStep.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { whileOpen } from '../../scene/workspaceLife.ts';
import { DocumentType } from '../../session/documents/Document.ts';
import { opening } from '../../session/opening.ts';
import { assemblyRows } from './assemblyRows.ts';
import { partRows } from './partRows.ts';
import { checkSelectType, sidePanelStore } from './sidePanelStore.ts';
import type { Piece, TreeRow, TreeState } from './TreeRow.ts';

interface State {
  isOpen: boolean;
  rows: readonly TreeRow[];
  /** The row to scroll to, because the user has selected it in the model. */
  sought?: Sought | undefined;
}

const closed: State = { isOpen: false, rows: [], sought: undefined };

/** What the model holds, as a list of rows that follows every change while it is open. */
class ModelTree extends LiveState<State> implements TreeState {
  toggled: TreeState['toggled'] = new Set();
  marked: TreeState['marked'] = new Set();
  /** The row that was pressed last. */
  private pressed = '';
  private isSelecting = false;
  private isStale = false;
  private isFollowing = false;
  private isSeeking = false;

  constructor() {
    super(closed);
    // This also runs while the list is closed: what the user selects in the model takes the marks away.
    eventBus.on('selectElementsChanged', byModel => this.followSelection(byModel));
  }

  open(): void {
    if (this.state.isOpen) return;
    if (!this.isFollowing) this.followDocument();
    this.set({ isOpen: true, rows: this.read() });
    this.seekSelection();
    this.refresh();
  }

  close(): void {
    this.set(closed);
  }

  /** On a phone the list is closed and opened all the time, and must find again what the user has done in it. */
  private followDocument(): void {
    this.isFollowing = true;
    whileOpen(() => this.forget());
    whileOpen(eventBus.on('modelChanged', () => this.followModel()));
    whileOpen(eventBus.on('loadFinishDoc', this.refresh));
    whileOpen(instanceTreeView.subscribe(this.refresh));
    whileOpen(runningCommand.subscribe(this.refresh));
  }

  /**
   * Selects what the row stands for, or takes it out of the selection. With a keyboard, Ctrl keeps what else is selected,
   * and Shift selects all rows from the last one that was pressed to this one.
   */
  press(key: string, { ctrlKey = false, metaKey = false, shiftKey = false } = {}): void {
    const row = this.find(key);
    const piece = row?.piece();
    const { tool } = runningCommand.state;
    if (tool === 'QualityAttributy') this.select(() => piece?.hand?.());
    // The kernel can't measure the thousands of faces that a body may have.
    else if (row && piece?.select && tool !== 'Measure' && isAllowed(row)) {
      if (shiftKey) this.chooseTo(row);
      else {
        this.choose(row, piece, ctrlKey || metaKey);
        this.pressed = key;
      }
      eventBus.emit('piecePicked');
    }
  }

  /** Only rows of one list: the bodies, say, or the features. Annotations are selected one by one. */
  private chooseTo({ key }: TreeRow): void {
    if (listOf(key) === 'annotation') return;
    const rows = this.state.rows.filter(row => listOf(row.key) === listOf(key));
    const placeOf = (key: string) => rows.findIndex(row => row.key === key);
    const [from, to] = [Math.max(0, placeOf(this.pressed)), placeOf(key)];
    const between = rows.slice(Math.min(from, to), Math.max(from, to) + 1);
    const chosen = between.filter(row => row.piece().select);
    this.select(() => {
      selectionManager.clearSelections();
      this.marked = new Set(chosen.map(row => row.key));
      for (const row of chosen) row.piece().select?.();
    });
  }

  private choose(row: TreeRow, piece: Piece, keepsOthers: boolean): void {
    const { key, isSelected } = row;
    const isSelectedAlone = row.isSelectedAlone && !keepsOthers;
    this.select(() => {
      if (isSelectedAlone) selectionManager.clearSelections();
      const marked = new Set(isSelectedAlone ? [] : this.marked);
      if (isSelected) for (const outer of this.pathTo(row)) marked.delete(outer.key);
      else marked.add(key);
      this.marked = marked;
      if (isSelected) piece.deselect?.();
      else piece.select?.();
    });
  }

  toggle(key: string): void {
    const row = this.find(key);
    if (row?.toggle) {
      row.toggle();
      return;
    }
    const toggled = new Set(this.toggled);
    if (!toggled.delete(key)) toggled.add(key);
    this.toggled = toggled;
    this.refresh();
  }

  /** One of the switches in a row. */
  toggleSwitch(key: string, name: string): void {
    this.select(() =>
      this.find(key)
        ?.switches?.find(({ name: own }) => own === name)
        ?.toggle(),
    );
  }

  /** The row stays selected although hidden things can't be. What is shown again is selected again. */
  toggleVisible(key: string): void {
    const row = this.find(key);
    if (!row) return;
    const { isSelected, isVisible } = row;
    this.select(() => {
      if (isSelected) this.marked = new Set([...this.marked, key]);
      row.piece().setVisible?.(!isVisible);
      this.selectMarked();
    });
  }

  /** Also an undo or a co-editor may show what was hidden. */
  private followModel(): void {
    if (this.marked.size > 0 && !runningCommand.state.cmdMode) this.select(() => this.selectMarked());
    else this.refresh();
  }

  private selectMarked(): void {
    for (const { key, piece } of this.read()) if (this.marked.has(key)) piece().select?.();
  }

  toggleTransparent(key: string): void {
    const row = this.find(key);
    const piece = row?.piece();
    this.select(() => {
      piece?.setTransparent?.(!row?.isTransparent);
      if (!this.marked.has(key)) return;
      piece?.deselect?.();
      piece?.select?.();
    });
  }

  edit(key: string): void {
    this.find(key)?.piece().edit?.();
  }

  private select(work: () => void): void {
    this.isSelecting = true;
    try {
      inOneStep(work);
    } finally {
      this.isSelecting = false;
    }
    this.outlineMarked();
    this.refresh();
    scene?.render();
  }

  private followSelection(byModel = false): void {
    if (!this.isSelecting && !byModel) {
      this.marked = new Set();
      this.outlineMarked();
      if (this.state.isOpen) this.seekSelection();
    }
    this.refresh();
  }

  /** What was selected here is found in the model, wherever it is. */
  private outlineMarked(): void {
    if (scene) scene.painter.selectionOutline.isShown = this.marked.size > 0;
  }

  /** What was selected in the model comes into sight here. */
  private seekSelection(): void {
    this.isSeeking = true;
    const instance = selectionManager.selectedInstanceElements.at(-1)?.instance;
    if (instance) instanceTreeView.getInstanceItemByIdWithExpand(instance.id);
  }

  /** Taps on instances add up: unless the user has selected them here, he looks for the one that he has touched last. */
  private placeOfSelection(rows: readonly TreeRow[]): number {
    const last = this.marked.size > 0 ? undefined : selectionManager.selectedInstanceElements.at(-1);
    const place = rows.findIndex(({ key }) => key === `instance ${last?.instance.id}`);
    return place < 0 ? rows.findIndex(({ isSelected }) => isSelected) : place;
  }

  /** The row and all that it sits in. */
  private pathTo(row: TreeRow): TreeRow[] {
    const { rows } = this.state;
    const holder = rows.slice(0, rows.indexOf(row)).findLast(({ depth }) => depth < row.depth);
    return [row, ...(holder ? this.pathTo(holder) : [])];
  }

  private find(key: string): TreeRow | undefined {
    return this.state.rows.find(row => row.key === key);
  }

  /** Runs once for all that changes in one turn. */
  private readonly refresh = () => {
    if (this.isStale) return;
    this.isStale = true;
    queueMicrotask(() => {
      this.isStale = false;
      if (!this.state.isOpen) return;
      const rows = this.read();
      const place = this.isSeeking ? this.placeOfSelection(rows) : -1;
      this.isSeeking = false;
      this.set(place < 0 ? { rows } : { rows, sought: { place } });
    });
  };

  private read(): TreeRow[] {
    const rowsOf = opening.state.type === DocumentType.AssemblyDocument ? assemblyRows : partRows;
    return rowsOf(this);
  }

  /** The next document begins with a tree of its own. */
  private forget(): void {
    this.isFollowing = false;
    this.toggled = new Set();
    this.marked = new Set();
    this.pressed = '';
    this.close();
  }
}

const listOf = (key: string) => key.split(' ')[0] ?? '';

const ruleOf: Partial<Record<string, keyof typeof sidePanelStore.state>> = {
  entity: 'entitySelectType',
  feature: 'featureSelectType',
  mate: 'featureSelectType',
  instance: 'instanceSelectType',
};

function isAllowed(row: TreeRow): boolean {
  const rule = ruleOf[listOf(row.key)];
  return !rule || checkSelectType(row, sidePanelStore.state[rule]);
}

export const modelTree = new ModelTree();
