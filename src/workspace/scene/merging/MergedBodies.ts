// Each body costs script time in every frame, so a thousand are slow. Those that look plain are therefore drawn
// together from copies. Only the renderer sees the copies: for the scene and for picking nothing changes.
import { DoubleSide, type Group, type Material, type Object3D } from 'three';
import { BodyMerging } from '../displayToggles.ts';
import { isFaceMesh } from '../effects/faceMesh.ts';
import { Batch } from './Batch.ts';
import { FrontLooks } from './FrontLooks.ts';
import { JoinedCurves } from './JoinedCurves.ts';
import { type Drawn, facesFirst, isPlain, Member } from './Member.ts';

/** For fewer bodies the copies aren't worth it. */
const worthwhile = 100;
/** In milliseconds. Work that changes nothing in the picture waits until the user has rested for so long. */
const rest = 500;
/** So many corners of triangles can be looked at in a few milliseconds. */
const turn = 300_000;

export class MergedBodies {
  private readonly model: Group;
  private readonly redraw: () => void;
  private readonly members = new Map<Object3D, Member>();
  private readonly fronts = new FrontLooks();
  private readonly curves = new JoinedCurves();
  private batches: Batch[] = [];
  private readonly shown: Object3D[] = [];
  /** Faces that aren't joined, with the look and the order that they have while a frame is drawn. */
  private swaps: { face: Drawn; material: Material; renderOrder: number }[] = [];
  private isChanged = false;
  /** True while some bodies haven't been looked at yet. */
  private isUnsettled = false;
  private timer?: ReturnType<typeof setTimeout>;

  constructor(model: Group, redraw: () => void) {
    this.model = model;
    this.redraw = redraw;
    model.addEventListener('childadded', this.lookAgain);
    model.addEventListener('childremoved', this.lookAgain);
  }

  /**
   * To be called when a body may look different. While only the camera moves nobody calls it, and the bodies cost
   * nothing.
   */
  readonly lookAgain = () => {
    this.isChanged = true;
  };

  /** Whatever `render` draws contains the merged bodies in place of their own objects. */
  draw(render: () => void): void {
    if (this.isChanged && BodyMerging) this.follow();
    if (this.isUnsettled) {
      clearTimeout(this.timer);
      this.timer = setTimeout(this.settle, rest);
    }
    const { model, shown } = this;
    const { children } = model;
    if (!BodyMerging) {
      render();
      return;
    }
    model.children = shown;
    this.swapLooks();
    try {
      render();
    } finally {
      this.swapLooks();
      model.children = children;
    }
  }

  private swapLooks(): void {
    for (const swap of this.swaps) {
      const { face, material, renderOrder } = swap;
      swap.material = face.material as Material;
      swap.renderOrder = face.renderOrder;
      face.material = material;
      face.renderOrder = renderOrder;
    }
  }

  /** Also needed when the graphics context is lost or replaced, because only the graphics card has the copies. */
  readonly dispose = () => {
    clearTimeout(this.timer);
    for (const batch of this.batches) batch.dispose();
    this.batches = [];
    this.swaps = [];
    this.members.clear();
    this.fronts.dispose();
    this.curves.dispose();
    this.lookAgain();
  };

  private follow(): void {
    this.isChanged = false;
    const { members, model, shown } = this;
    for (const member of members.values()) member.follow(model);
    if (this.batches.some(({ isSpent }) => isSpent)) this.dispose();
    for (const [body, { isGone }] of members) if (isGone) members.delete(body);
    for (const body of model.children)
      if (!members.has(body) && isPlain(body)) members.set(body, new Member(body));
    const alone = [...members.values()].filter(({ isIn, isJoined, canJoin }) => isIn && !isJoined && canJoin);
    if (alone.length >= worthwhile) this.join(alone);

    this.isUnsettled = !this.lookAtShapes();
    this.fronts.follow();
    for (const batch of this.batches) batch.follow(this.lookOf);
    shown.length = 0;
    for (const { object } of this.batches) shown.push(object);
    this.swaps = [];
    for (const child of model.children) {
      const member = members.get(child);
      if (!member?.isIn) shown.push(...this.curves.take(child));
      else if (!member.isJoined) {
        shown.push(child);
        for (const face of member.drawn.filter(isFaceMesh))
          this.swaps.push({ face, material: this.lookOf(face, member), renderOrder: facesFirst });
      }
    }
    shown.push(...this.curves.join());
  }

  private join(bodies: readonly Member[]): void {
    const looks = new Map<Material, [Drawn, Member][]>();
    for (const member of bodies) {
      member.join();
      for (const part of member.drawn) {
        const same = looks.get(part.material) ?? [];
        looks.set(part.material, same);
        same.push([part, member]);
      }
    }
    for (const parts of looks.values()) this.batches.push(new Batch(parts));
  }

  private readonly lookOf = ({ material }: Drawn, { isClosed }: Member) =>
    isClosed && material.side === DoubleSide ? this.fronts.of(material) : material;

  private readonly settle = () => {
    this.isUnsettled = false;
    // One body at a time, however large it is.
    [...this.members.values()].find(({ isClosed }) => isClosed === undefined)?.findOut();
    if (this.lookAtShapes()) this.redraw();
    else this.timer = setTimeout(this.settle);
  };

  /** Finds out which bodies are closed, as long as that is quick. Tells whether all are known. */
  private lookAtShapes(): boolean {
    let left = turn;
    for (const member of this.members.values()) {
      if (member.isClosed !== undefined) continue;
      left -= member.size;
      if (left < 0) return false;
      member.findOut();
    }
    return true;
  }
}
