// Each body costs script time in every frame, so a thousand are slow. Those that look plain are therefore drawn
// together from copies. Only the renderer sees the copies: for the scene and for picking nothing changes.
import { DoubleSide, Frustum, type Material, Matrix4, type Object3D, type OrthographicCamera } from 'three';
import { BodyMerging } from '../displayToggles.ts';
import type { ModelGroup } from '../ModelGroup.ts';
import { Batch } from './Batch.ts';
import { FrontLooks } from './FrontLooks.ts';
import { isFaceMesh } from './faceMesh.ts';
import { JoinedCurves } from './JoinedCurves.ts';
import { type Drawn, facesFirst, isPlain, Member } from './Member.ts';
import { cutIntoCells, sortByPlace } from './neighbours.ts';
import { PlacesInSight } from './PlacesInSight.ts';

/** For fewer bodies the copies aren't worth it. */
const worthwhile = 100;
/** So many corners of triangles can be looked at in a few milliseconds. */
const turn = 300_000;

const toView = new Matrix4();

export class MergedBodies {
  private readonly model: ModelGroup;
  private readonly members = new Map<Object3D, Member>();
  /** Those that are drawn by themselves. */
  private readonly single = new Set<Member>();
  /** Those whose shapes nobody has looked at yet. */
  private readonly unknown = new Set<Member>();
  /** All of the model that is no member. */
  private others = new Set<Object3D>();
  private readonly fronts = new FrontLooks();
  private readonly curves = new JoinedCurves();
  private batches: Batch[] = [];
  /** Of parts that stand at many places. */
  private places = new Map<Object3D, PlacesInSight>();
  private readonly frustum = new Frustum();
  /** Of the last frame. */
  private readonly toView = new Matrix4();
  private readonly shown: Object3D[] = [];
  /** Faces that aren't joined, with the look and the order that they have while a frame is drawn. */
  private swaps: { face: Drawn; material: Material; renderOrder: number }[] = [];
  private isChanged = false;
  private timer?: ReturnType<typeof setTimeout>;

  constructor(model: ModelGroup) {
    this.model = model;
  }

  /** To be called when something may look different. While only the camera moves nobody calls it. */
  readonly lookAgain = () => {
    this.isChanged = true;
  };

  /**
   * Whatever `render` draws contains the merged bodies in place of their own objects. What the camera doesn't see is
   * missing.
   */
  draw(camera: OrthographicCamera, render: () => void): void {
    if (BodyMerging && (this.isChanged || this.model.hasChanged)) this.follow();
    if (this.unknown.size > 0) {
      clearTimeout(this.timer);
      this.timer = setTimeout(this.settle);
    }
    const { model, shown } = this;
    const { children } = model;
    if (!BodyMerging) {
      render();
      return;
    }
    model.children = shown;
    this.swapLooks();
    camera.updateMatrixWorld();
    toView.multiplyMatrices(camera.projectionMatrix, camera.matrixWorldInverse);
    if (!toView.equals(this.toView)) {
      this.toView.copy(toView);
      this.frustum.setFromProjectionMatrix(toView);
      for (const batch of this.batches) batch.show(this.frustum);
    }
    for (const places of this.places.values()) places.show(this.frustum);
    try {
      render();
    } finally {
      for (const places of this.places.values()) places.showAll();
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

  dispose(): void {
    clearTimeout(this.timer);
    for (const batch of this.batches) batch.dispose();
    this.batches = [];
    for (const places of this.places.values()) places.dispose();
    this.places.clear();
    this.swaps = [];
    this.members.clear();
    this.single.clear();
    this.unknown.clear();
    this.others = new Set(this.model.children);
    this.fronts.dispose();
    this.curves.dispose();
    this.lookAgain();
  }

  private follow(): void {
    this.isChanged = false;
    const { curves, shown } = this;
    this.lookAtMembers();
    if (this.batches.some(({ isSpent }) => isSpent)) {
      this.dispose();
      this.follow();
      return;
    }
    const joining = [...this.single].filter(({ canJoin, state }) => canJoin && state === 'alone');
    if (joining.length >= worthwhile) this.join(joining);

    this.lookAtShapes();
    this.fronts.follow();
    for (const batch of this.batches) batch.follow(this.lookOf);
    shown.length = 0;
    for (const { object } of this.batches) shown.push(object);
    this.swaps = [];
    for (const member of this.single) {
      shown.push(member.body);
      if (member.state === 'apart') continue;
      for (const face of member.drawn.filter(isFaceMesh))
        this.swaps.push({ face, material: this.lookOf(face, member), renderOrder: facesFirst });
    }
    for (const object of this.others) if (object.visible) shown.push(...curves.take(object));
    shown.push(...curves.join());
    this.followPlaces();
  }

  /** Finds out who is a member now, and who of them looks plain. */
  private lookAtMembers(): void {
    const { members, model, others } = this;
    // Nobody tells when a part changes that stands at several places.
    for (const member of this.single) if (member.batches.length === 0) this.look(member);
    for (const object of model.takeChanged()) {
      const member = members.get(object);
      if (member) this.look(member);
      else if (object.parent === model) others.add(object);
      else others.delete(object);
    }
    for (const body of others) {
      if (!isPlain(body)) continue;
      others.delete(body);
      const member = new Member(body);
      members.set(body, member);
      this.single.add(member);
      this.unknown.add(member);
    }
  }

  private look(member: Member): void {
    const { members, model, others, single, unknown } = this;
    member.follow(model);
    const { body, state } = member;
    if (state === 'alone' || state === 'apart') single.add(member);
    else single.delete(member);
    if (state !== 'gone') return;
    members.delete(body);
    unknown.delete(member);
    if (body.parent === model) others.add(body);
  }

  private followPlaces(): void {
    const before = this.places;
    this.places = new Map();
    for (const object of this.shown) {
      const known = before.get(object);
      const places = known?.isUpToDate ? known : PlacesInSight.of(object);
      if (places) this.places.set(object, places);
      if (places === known) before.delete(object);
    }
    for (const gone of before.values()) gone.dispose();
  }

  private join(bodies: readonly Member[]): void {
    const looks = new Map<Material, [Drawn, Member][]>();
    for (const member of sortByPlace(bodies, ({ box }) => box)) {
      for (const part of member.drawn) {
        const same = looks.get(part.material) ?? [];
        looks.set(part.material, same);
        same.push([part, member]);
      }
    }
    for (const parts of looks.values())
      for (const cell of cutIntoCells(parts, ([{ geometry }]) => geometry)) {
        const batch = new Batch(cell);
        // Otherwise it would be shown whole until the camera moves.
        batch.show(this.frustum);
        this.batches.push(batch);
        for (const [, member] of cell) member.batches.push(batch);
      }
    for (const member of bodies) {
      member.join();
      this.single.delete(member);
    }
  }

  private readonly lookOf = ({ material }: Drawn, { isClosed }: Member) =>
    isClosed && material.side === DoubleSide ? this.fronts.of(material) : material;

  /** Finds out which bodies are closed, unless it takes long: the first picture of a large model doesn't wait for it. */
  private lookAtShapes(): void {
    let left = turn;
    for (const { size } of this.unknown) {
      left -= size;
      if (left < 0) return;
    }
    for (const member of this.unknown) this.findOut(member);
  }

  private readonly settle = () => {
    let left = turn;
    for (const member of this.unknown) {
      this.findOut(member);
      left -= member.size;
      if (left < 0) break;
    }
    // The next frame is quicker, but looks the same. So nobody has to draw it now.
    this.lookAgain();
    if (this.unknown.size > 0) this.timer = setTimeout(this.settle);
  };

  private findOut(member: Member): void {
    member.findOut();
    this.unknown.delete(member);
  }
}
