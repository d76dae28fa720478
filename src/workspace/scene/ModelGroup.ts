import { Box3, Group, type Object3D } from 'three';

/** So many bodies have a box together, mostly neighbours. */
const cellSize = 64;

interface Cell {
  bodies: Set<Object3D>;
  /** Around those that are shown. Undefined after a change. */
  box?: Box3;
}

/**
 * The model. It may have thousands of bodies, of which a step changes a few. They tell it so, and all others cost
 * nothing.
 */
export class ModelGroup extends Group {
  /** All but the bodies. */
  readonly others = new Set<Object3D>();
  /** Counts how often a body, a sketch or a datum has come, gone, or changed. */
  changes = 0;
  private readonly cells: Cell[] = [];
  private readonly cellOf = new Map<Object3D, Cell>();
  /** Takes up the next body. */
  private open?: Cell;
  private changed = new Set<Object3D>();

  constructor() {
    super();
    this.addEventListener('childadded', ({ child }) => this.take(child));
    this.addEventListener('childremoved', ({ child }) => this.release(child));
  }

  /** To be called for a body that was shown, hidden or given other materials. The section view follows by itself. */
  bodyChanged(body: Object3D): void {
    if (body.entityId !== undefined) this.changes += 1;
    this.changed.add(body);
    const cell = this.cellOf.get(body);
    if (cell) cell.box = undefined;
  }

  get hasChanged(): boolean {
    return this.changed.size > 0;
  }

  /** What came, went or changed since the last call. */
  takeChanged(): ReadonlySet<Object3D> {
    const { changed } = this;
    this.changed = new Set();
    return changed;
  }

  boxOfBodies(includeHidden: boolean): Box3 {
    const box = new Box3();
    for (const cell of this.cells) {
      cell.box ??= boxOf([...cell.bodies].filter(({ visible }) => visible));
      box.union(includeHidden ? boxOf([...cell.bodies]) : cell.box);
    }
    return box;
  }

  /** A body that moves comes with other points, so it has no place of its own. */
  override updateMatrixWorld(force?: boolean): void {
    for (const child of this.others) child.updateMatrixWorld(force);
  }

  private take(child: Object3D): void {
    if ('bodyBox' in child) {
      const cell = this.cellWithRoom();
      cell.bodies.add(child);
      this.cellOf.set(child, cell);
    } else this.others.add(child);
    this.bodyChanged(child);
  }

  private cellWithRoom(): Cell {
    if (!this.open || this.open.bodies.size >= cellSize) {
      this.open = { bodies: new Set() };
      this.cells.push(this.open);
    }
    return this.open;
  }

  private release(child: Object3D): void {
    this.bodyChanged(child);
    this.others.delete(child);
    const cell = this.cellOf.get(child);
    if (!cell) return;
    this.cellOf.delete(child);
    cell.bodies.delete(child);
    // What replaces a body lies where that lay.
    this.open = cell;
  }
}

function boxOf(bodies: readonly Object3D[]): Box3 {
  const box = new Box3();
  for (const { bodyBox } of bodies) if (bodyBox) box.union(bodyBox);
  return box;
}
