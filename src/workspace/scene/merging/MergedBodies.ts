// A thousand bodies cost script in every frame, each for itself. Those that look plain are therefore drawn together
// from copies, which only the renderer ever sees: in the scene, for picking and for all others, nothing changes.
import { type Group, LineSegments, type Material, type Object3D } from 'three';
import { BodyMerging } from '../displayToggles.ts';
import { isFaceMesh } from '../effects/faceMesh.ts';
import { Batch, type Drawn, type Member } from './Batch.ts';

/** Fewer don't repay the copies. */
const worthwhile = 100;
/** Copying takes a moment, so it waits until the user rests. */
const rest = 500;

export class MergedBodies {
  private readonly model: Group;
  private readonly redraw: () => void;
  private readonly members = new Map<Object3D, Member>();
  private batches: Batch[] = [];
  private readonly shown: Object3D[] = [];
  private isChanged = false;
  /** Bodies may have come that could be merged. */
  private isUnsettled = false;
  private timer?: ReturnType<typeof setTimeout>;

  constructor(model: Group, redraw: () => void) {
    this.model = model;
    this.redraw = redraw;
    model.addEventListener('childadded', this.lookAgain);
    model.addEventListener('childremoved', this.lookAgain);
  }

  /** A body may look different now. While only the camera moves nobody says so, and a frame costs nothing for each. */
  readonly lookAgain = () => {
    this.isChanged = true;
  };

  /** Everything that `render` draws of the model has the merged bodies in place of their own objects. */
  draw(render: () => void): void {
    if (this.isChanged) this.follow();
    if (this.isUnsettled) {
      clearTimeout(this.timer);
      this.timer = setTimeout(this.settle, rest);
    }
    const { model, shown } = this;
    const { children } = model;
    if (BodyMerging) model.children = shown;
    try {
      render();
    } finally {
      model.children = children;
    }
  }

  /** Also for another graphics processor or one that has lost its data: nobody else has the copies. */
  readonly dispose = () => {
    clearTimeout(this.timer);
    for (const batch of this.batches) batch.dispose();
    this.batches = [];
    this.members.clear();
    this.lookAgain();
  };

  private follow(): void {
    this.isChanged = false;
    this.isUnsettled = true;
    let isOther = false;
    for (const [body, member] of this.members) {
      const isIn = body.parent === this.model && body.visible && looksAsBefore(body, member);
      if (isIn !== member.isIn) isOther = true;
      member.isIn = isIn;
    }
    if (isOther) for (const batch of this.batches) batch.follow();
    const { shown } = this;
    shown.length = 0;
    for (const { object } of this.batches) shown.push(object);
    for (const child of this.model.children) if (!this.members.get(child)?.isIn) shown.push(child);
  }

  private readonly settle = () => {
    this.isUnsettled = false;
    if (!BodyMerging) return this.dispose();
    const plain = this.model.children.filter(isPlain);
    const alone = plain.filter(body => !this.members.get(body)?.isIn).length;
    const left = [...this.members.values()].filter(({ isIn }) => !isIn).length;
    if (alone + left >= worthwhile) this.merge(plain);
    // The graphics processor needn't hold a body twice. It gets it again if the body is ever drawn by itself.
    for (const { isIn, drawn } of this.members.values())
      if (isIn) for (const { geometry } of drawn) geometry.dispose();
  };

  private merge(bodies: readonly Object3D[]): void {
    this.dispose();
    if (bodies.length < worthwhile) return;
    const looks = new Map<Material, Map<Drawn, Member>>();
    for (const body of bodies) {
      const drawn = [...body.children] as Drawn[];
      const member = { drawn, materials: drawn.map(({ material }) => material), isIn: true };
      this.members.set(body, member);
      for (const part of drawn) {
        const same = looks.get(part.material) ?? new Map<Drawn, Member>();
        looks.set(part.material, same.set(part, member));
      }
    }
    this.batches = [...looks].map(([material, parts]) => new Batch(material, parts));
    // Shows the same, but uploads the copies before the user's next touch.
    this.redraw();
  }
}

function looksAsBefore({ children }: Object3D, { drawn, materials }: Member): boolean {
  if (children.length !== drawn.length) return false;
  for (let i = 0; i < drawn.length; i++) {
    const part = drawn[i];
    if (part !== children[i] || !part?.visible || part.material !== materials[i]) return false;
  }
  return true;
}

/** A body without anything that is drawn in an order of its own, or needs more than places and normals. */
const isPlain = ({ entityId, visible, children }: Object3D) =>
  entityId !== undefined && visible && children.some(isFaceMesh) && children.every(isPlainPart);

function isPlainPart(object: Object3D): boolean {
  const isFaces = isFaceMesh(object);
  if (!object.visible || !(isFaces || object instanceof LineSegments)) return false;
  const { geometry, material } = object;
  if (Array.isArray(material) || material.transparent || !geometry.index) return false;
  return isFaces
    ? geometry.hasAttribute('normal') && !('map' in material && material.map)
    : material.type === 'LineBasicMaterial';
}
