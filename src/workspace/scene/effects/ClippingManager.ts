// The section view: planes cut the model open, and caps close the cuts. Callers only say what has changed. The
// picture follows once, at the end of the step, and looks at a changed model before the next frame.
import { Matrix4, type Object3D, Plane, type Ray, Sphere, Vector3 } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { ElementType } from '../enums.ts';
import { drawingRenderer } from '../frames.ts';
import { canMean, nextPicture } from '../picking/canMean.ts';
import { hitCaps } from '../picking/capHits.ts';
import { elementOf } from '../picking/elementOf.ts';
import { atEndOfStep, inOneStep } from '../registry/oneStep.ts';
import { SceneBoundingBox } from '../registry/sceneBoundingBox.ts';
import { sceneAccess } from '../sceneAccess.ts';
import type { EntityId, Instance, RayHit, SceneEffects } from '../types.ts';
import { CutChoice, drawnOf } from './CutChoice.ts';
import { CutLooks } from './CutLooks.ts';
import { solidsOf } from './capSolids.ts';
import { MergedFaces } from './MergedFaces.ts';
import { PlaneMarker } from './PlaneMarker.ts';
import { SectionCaps } from './SectionCaps.ts';

export type PlaneId = string | number;

export interface SectionPlane {
  id: PlaneId;
  /** Names what it was made from. It is the same after a load, and on other devices. */
  lastingId: PlaneId;
  name: string;
  /**
   * False until the kernel has told where the face lies. Until then the plane cuts nothing, and `frame` is how the user has
   * moved it from the face.
   */
  isPlaced: boolean;
  /** Everything in front of the plane, in the direction of the frame's x axis, is cut away. */
  frame: Matrix4;
  /** Its first frame. */
  start: Matrix4;
  /** The user has turned it round: the other side is cut away. */
  negated: boolean;
  hasMarker: boolean;
}

export interface Section {
  /** The model is cut. A section that the user has kept can be hidden and shown again. */
  isShown: boolean;
  planes: readonly SectionPlane[];
  /** Cuts away only what lies in front of all planes. */
  intersection: boolean;
  hasCaps: boolean;
  /** Each cap has the colour of its plane, not that of its body. */
  keepCoverColor: boolean;
  choice: CutChoice;
}

const none: Section = {
  isShown: false,
  planes: [],
  intersection: false,
  hasCaps: true,
  keepCoverColor: true,
  choice: new CutChoice(),
};

const { VERTEX, EDGE, FACE, MESH } = ElementType;
const cutTypes: readonly ElementType[] = [VERTEX, EDGE, FACE, MESH];

type Effects = SceneEffects['clippingManager'];

export class ClippingManager extends LiveState<Section> implements Effects {
  /** The renderer's form of the shown planes, in their order. All cut materials hold this list, so it changes in place. */
  private readonly planes: Plane[] = [];
  /** The first picture with each of them. */
  private pictures: ReadonlyMap<PlaneId, ReturnType<typeof nextPicture>> = new Map();
  private readonly looks = new CutLooks(this.planes);
  private readonly caps = new SectionCaps();
  private readonly faces = new MergedFaces();
  /** Tells for whatever is drawn over the selection whether the section cuts it. */
  private readonly selected = new WeakMap<Object3D, (section: Section) => boolean>();
  private readonly markers = new Map<PlaneId, PlaneMarker>();
  /** A sphere around everything that can be cut. */
  private readonly around = new Sphere();
  /** The changes of the model that the section shows. Undefined when something else may look different. */
  private followed: number | undefined;

  constructor() {
    super(none);
    eventBus.on('beforeFrame', () => this.followModel());
  }

  change(changed: Partial<Section>): void {
    this.set(changed);
    inOneStep(() => {
      const { isShown, choice } = this.state;
      // Marked instances have looks of their own, which render modes don't change.
      if (changed.choice || changed.isShown !== undefined) (isShown ? choice : none.choice).markInstances();
      atEndOfStep(this.rebuild);
    });
  }

  /** For changes while a finger drags, so nothing is built anew. */
  changePlane(id: PlaneId, changed: Partial<Pick<SectionPlane, 'frame' | 'negated' | 'hasMarker'>>): void {
    const planes = this.state.planes.map(plane => (plane.id === id ? { ...plane, ...changed } : plane));
    this.set({ planes });
    const placed = placedOf(planes);
    const place = placed.findIndex(plane => plane.id === id);
    const [next, plane] = [placed[place], this.planes[place]];
    // A hidden section has no plane that cuts.
    if (!next || !plane) return;
    setPlane(plane, next.frame);
    this.markers.get(id)?.place(plane, next.hasMarker, this.around);
    this.caps.follow();
    sceneAccess?.render();
  }

  /** Instances were drawn anew, or the whole model in another mode. What happens to a body needn't be told. */
  readonly modelChanged = () => {
    this.followed = undefined;
  };

  private followModel(): void {
    const { isShown, choice } = this.state;
    if (!isShown || this.followed === sceneAccess?.entityGroup.changes) return;
    choice.markInstances();
    this.build();
  }

  /** Ends the section, but remembers how the user likes his caps. */
  dispose(): void {
    this.change({ ...none, keepCoverColor: this.state.keepCoverColor });
  }

  clippedObj(look: Object3D, entityId: EntityId | undefined): void {
    this.addLook(look, ({ choice }) => entityId === undefined || choice.cutsEntity(entityId));
  }

  clippedInsObj(look: Object3D, instance: Instance): void {
    this.addLook(look, ({ choice }) => choice.cutsInstance(instance));
  }

  hitsOf(hits: readonly RayHit[], ray: Ray, time?: number): RayHit[] {
    const { hasCaps, intersection } = this.state;
    const pictures = [...this.pictures.values()];
    const seen = this.planes.filter((_, i) => canMean(pictures[i]?.since, time));
    const isCutAway = ({ point }: RayHit) => {
      const isBeyond = (plane: Plane) => plane.distanceToPoint(point) < 0;
      return intersection ? seen.length > 0 && seen.every(isBeyond) : seen.some(isBeyond);
    };
    const left = hits.filter(hit => !this.canCut(hit) || !isCutAway(hit));
    return hasCaps ? hitCaps(left, ray, seen, intersection) : left;
  }

  private canCut(hit: RayHit): boolean {
    const { choice } = this.state;
    const { instanceRef } = hit.object;
    const { type, entityId } = elementOf(hit) ?? {};
    if (type === undefined || !cutTypes.includes(type)) return false;
    return instanceRef
      ? choice.cutsInstance(instanceRef)
      : entityId !== undefined && choice.cutsEntity(entityId);
  }

  private addLook(look: Object3D, isCut: (section: Section) => boolean): void {
    this.selected.set(look, isCut);
    if (this.state.isShown) this.cutLook(look);
  }

  private cutLook(look: Object3D): void {
    const isCut = this.state.isShown && this.selected.get(look)?.(this.state);
    for (const drawn of drawnOf(look))
      if (isCut) this.looks.cut(drawn);
      else this.looks.restore(drawn);
  }

  private readonly rebuild = () => {
    this.build();
    sceneAccess?.render();
  };

  private build(): void {
    const { isShown, planes, intersection, hasCaps, keepCoverColor, choice } = this.state;
    const renderer = drawingRenderer();
    if (renderer) renderer.localClippingEnabled = isShown;
    const shown = isShown ? placedOf(planes) : [];
    SceneBoundingBox.calcSceneBoundingBox().getBoundingSphere(this.around);
    this.planes.splice(0, this.planes.length, ...shown.map(({ frame }) => setPlane(new Plane(), frame)));
    this.pictures = new Map(shown.map(({ id }) => [id, this.pictures.get(id) ?? nextPicture()]));
    this.mark(shown);
    const objects = shown.length > 0 ? choice.cutObjects() : [];
    this.looks.show(objects.flatMap(drawnOf), intersection);
    for (const group of sceneAccess ? [sceneAccess.selectGroup, sceneAccess.highlightGroup] : [])
      for (const look of group.children) this.cutLook(look);
    const solids = solidsOf(hasCaps ? objects : [], choice, !keepCoverColor, this.faces);
    this.caps.build(hasCaps ? this.planes : [], solids, this.around, intersection);
    sceneAccess?.stencilGroup.add(this.caps);
    this.followed = sceneAccess?.entityGroup.changes;
  }

  private mark(shown: readonly SectionPlane[]): void {
    for (const marker of this.markers.values()) marker.dispose();
    this.markers.clear();
    for (const [i, { id, hasMarker }] of shown.entries()) {
      const marker = new PlaneMarker();
      marker.place(this.planes[i] ?? new Plane(), hasMarker, this.around);
      this.markers.set(id, marker);
      sceneAccess?.clipHelpGroup.add(marker);
    }
  }
}

/** Without a `frame` the plane waits for its place. */
export function makeSectionPlane(id: PlaneId, frame?: Matrix4, name = ''): SectionPlane {
  const start = frame ?? new Matrix4();
  const place = { frame: start, start, isPlaced: frame !== undefined };
  return { id, lastingId: id, name, ...place, negated: false, hasMarker: false };
}

export const placedOf = (planes: readonly SectionPlane[]) => planes.filter(({ isPlaced }) => isPlaced);

/** Cuts a little more than asked. Otherwise some pixels of a face that lies in the plane would remain. */
function setPlane(plane: Plane, frame: Matrix4): Plane {
  const normal = new Vector3().setFromMatrixColumn(frame, 0).negate();
  plane.setFromNormalAndCoplanarPoint(normal, new Vector3().setFromMatrixPosition(frame));
  plane.constant -= Math.min(0.1, SceneBoundingBox.getBoundBoxSize() / 5000);
  return plane;
}

export const clippingManager = new ClippingManager();
