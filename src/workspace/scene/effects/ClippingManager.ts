// The section view: planes cut the model open, and caps close the cuts. Who changes something of it says just that;
// the picture follows once, at the end of the step.
import { type Matrix4, type Object3D, Plane, Sphere, Vector3 } from 'three';
import { LiveState } from '../../../common/LiveState.ts';
import { ElementType } from '../enums.ts';
import { drawingRenderer } from '../frames.ts';
import { elementOf } from '../picking/PickResolver.ts';
import { atEndOfStep, inOneStep } from '../registry/oneStep.ts';
import { SceneBoundingBox } from '../registry/sceneBoundingBox.ts';
import { scene } from '../sceneAccess.ts';
import type { ElementId, EntityId, Instance, RayHit, SceneEffects } from '../types.ts';
import { CutChoice, drawnOf } from './CutChoice.ts';
import { CutLooks } from './CutLooks.ts';
import { solidsOf } from './capSolids.ts';
import { MergedFaces } from './MergedFaces.ts';
import { PlaneMarker } from './PlaneMarker.ts';
import { SectionCaps } from './SectionCaps.ts';

export interface SectionPlane {
  /** Of the face or datum plane that it was made from. */
  id: ElementId;
  name: string;
  /** What lies in front of it, where its x axis points, is cut away. */
  frame: Matrix4;
  /** The same for the renderer. It moves in place. */
  plane: Plane;
  /** Where it was at first. */
  start: Vector3;
  /** The user has turned it round: the other side is cut away. */
  negated: boolean;
  hasMarker: boolean;
}

export interface Section {
  /** The model is cut. A section that the user has kept can be hidden and shown again. */
  isShown: boolean;
  planes: readonly SectionPlane[];
  /** Only what all planes cut away is gone. */
  intersection: boolean;
  hasCaps: boolean;
  /** Caps have a colour for each plane, not that of their body. */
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

const cutTypes: readonly ElementType[] = [ElementType.EDGE, ElementType.FACE, ElementType.MESH];

type Effects = SceneEffects['clippingManager'];

export class ClippingManager extends LiveState<Section> implements Effects {
  /** All cut materials hold this list. */
  private readonly planes: Plane[] = [];
  private readonly looks = new CutLooks(this.planes);
  private readonly caps = new SectionCaps();
  private readonly faces = new MergedFaces();
  private readonly markers = new Map<ElementId, PlaneMarker>();
  /** Holds all that can be cut. */
  private readonly around = new Sphere();

  constructor() {
    super(none);
  }

  change(changed: Partial<Section>): void {
    this.set(changed);
    inOneStep(() => {
      if (changed.choice) changed.choice.markInstances();
      atEndOfStep(this.rebuild);
    });
  }

  /** What a finger may change while it drags: nothing is built anew. */
  changePlane(id: ElementId, changed: Partial<Pick<SectionPlane, 'frame' | 'negated' | 'hasMarker'>>): void {
    const planes = this.state.planes.map(plane => (plane.id === id ? { ...plane, ...changed } : plane));
    const next = planes.find(plane => plane.id === id);
    if (!next) return;
    if (changed.frame) setPlane(next.plane, changed.frame);
    this.set({ planes });
    this.caps.follow();
    this.markers.get(id)?.place(next, this.around);
    scene?.render();
  }

  readonly modelChanged = () => {
    if (this.state.isShown) atEndOfStep(this.rebuild);
  };

  /** How the user likes his caps stays. */
  dispose(): void {
    this.change({ ...none, keepCoverColor: this.state.keepCoverColor });
  }

  clippedObj(object: Object3D, entityId: EntityId | undefined): void {
    this.cutCopy(object, entityId === undefined || this.state.choice.cutsEntity(entityId));
  }

  clippedInsObj(object: Object3D, instance: Instance): void {
    this.cutCopy(object, this.state.choice.cutsInstance(instance));
  }

  isClippedObj3dPicked(hit: RayHit): boolean {
    const element = elementOf(hit);
    if (element?.entityId === undefined || !cutTypes.includes(element.type)) return true;
    return !this.state.choice.cutsEntity(element.entityId) || !this.isCutAway(hit.point);
  }

  isInsElementClippedByPlane(hit: RayHit, instance: Instance): boolean {
    const type = elementOf(hit)?.type;
    if (type === undefined || !cutTypes.includes(type)) return true;
    return !this.state.choice.cutsInstance(instance) || !this.isCutAway(hit.point);
  }

  private isCutAway(point: Vector3): boolean {
    const isBeyond = (plane: Plane) => plane.distanceToPoint(point) < 0;
    if (this.state.intersection) return this.planes.length > 0 && this.planes.every(isBeyond);
    return this.planes.some(isBeyond);
  }

  private cutCopy(object: Object3D, isCut: boolean): void {
    for (const drawn of drawnOf(object))
      if (isCut) this.looks.cut(drawn);
      else this.looks.restore(drawn);
  }

  private readonly rebuild = () => {
    const { isShown, planes, intersection, hasCaps, keepCoverColor, choice } = this.state;
    const renderer = drawingRenderer();
    if (renderer) renderer.localClippingEnabled = isShown;
    const shown = isShown ? planes : [];
    this.planes.splice(0, this.planes.length, ...shown.map(({ plane }) => plane));
    SceneBoundingBox.calcSceneBoundingBox().getBoundingSphere(this.around);
    this.mark(shown);
    const objects = shown.length > 0 ? choice.cutObjects() : [];
    this.looks.show(objects.flatMap(drawnOf), intersection);
    const solids = solidsOf(hasCaps ? objects : [], choice, !keepCoverColor, this.faces);
    this.caps.build(hasCaps ? this.planes : [], solids, this.around, intersection);
    scene?.stencilGroup.add(this.caps);
    scene?.render();
  };

  private mark(planes: readonly SectionPlane[]): void {
    for (const marker of this.markers.values()) marker.dispose();
    this.markers.clear();
    for (const plane of planes) {
      const marker = new PlaneMarker();
      marker.place(plane, this.around);
      this.markers.set(plane.id, marker);
      scene?.clipHelpGroup.add(marker);
    }
  }
}

export function makeSectionPlane(id: ElementId, frame: Matrix4, name = ''): SectionPlane {
  const start = new Vector3().setFromMatrixPosition(frame);
  return { id, name, frame, plane: setPlane(new Plane(), frame), start, negated: false, hasMarker: false };
}

/** Cuts a hair more than asked: of a face that lies in the plane a part of the pixels would stay. */
function setPlane(plane: Plane, frame: Matrix4): Plane {
  const normal = new Vector3().setFromMatrixColumn(frame, 0).negate();
  plane.setFromNormalAndCoplanarPoint(normal, new Vector3().setFromMatrixPosition(frame));
  plane.constant -= Math.min(0.1, SceneBoundingBox.getBoundBoxSize() / 5000);
  return plane;
}

export const clippingManager = new ClippingManager();
