import { Matrix4, type Object3D, type OrthographicCamera, Plane, Vector3 } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import { ElementType } from '../enums.ts';
import { modelServices } from '../modelServices.ts';
import { placementMatrix } from '../placement.ts';
import { sceneAccess } from '../sceneAccess.ts';
import type { ElementId, EntityId, FeatureRecord } from '../types.ts';
import {
  type Arrangement,
  arrangeConstraints,
  type ConstraintView,
  constraintPosition,
} from './constraintArrangement.ts';
import type { Element } from './Element.ts';

/** A dimension of the edited sketch; `GeomId` is the model message's own spelling. */
interface DimensionView extends Element {
  geometries: readonly { GeomId: ElementId }[];
}

type CrossIndex = Map<ElementId, ElementId[]>;

const inferred: ReadonlySet<ElementType> = new Set([
  ElementType.SNAPPOINT,
  ElementType.POINT,
  ElementType.CURVE,
]);

/** The sketch that is being edited: its elements, its plane and what its constraints refer to. */
export class SketchManager {
  /** 0 while no sketch is edited. */
  sketchId: EntityId = 0;
  sketchFeature: FeatureRecord | null = null;
  readonly elementMap = new Map<ElementId, Element>();
  /** The kernel's id of each element that was shown before the kernel had made it, by the id that it had until then. */
  readonly renamed = new Map<ElementId, ElementId>();
  /** What a tap or a box in the sketch can hit; rebuilt by `updateElementObj3dList`. */
  elementObj3dList: Object3D[] = [];
  previewElementList: Element[] = [];

  /** From the sketch's own coordinates to the world. Columns: x axis, y axis, normal, origin. */
  readonly matrix = new Matrix4();
  readonly sketchNorm = new Vector3();
  readonly sketchOrigin = new Vector3();
  /** The sketch plane in the world. Tools keep this object, so it is changed in place. */
  readonly geoPlane = new Plane(new Vector3(0, 0, 1), 0);

  isShowSketchRegion = true;

  private readonly elementConstraintMap: CrossIndex = new Map();
  private readonly elementDimConstraintMap: CrossIndex = new Map();
  private constraintArrangementMap = new Map<ElementId, Arrangement>();
  /** Set while icons stay where they stand: those that have gone keep their places, too. */
  private placed: Map<ElementId, ConstraintView> | undefined;
  private inferenceList: Element[] | null = null;

  constructor() {
    eventBus.on('attenuateSize', camera => this.keepSizes(camera));
    eventBus.on('updateUnits', () => {
      for (const dimension of this.elementsOfType(ElementType.DIMENSION)) dimension.attenuateSize();
      sceneAccess?.render();
    });
  }

  get elementList(): Element[] {
    return [...this.elementMap.values()];
  }

  setCurSketchId(id: EntityId): void {
    this.sketchId = id;
  }

  setCurSketchFeature(feature: FeatureRecord | null): void {
    this.sketchFeature = feature;
  }

  /** Twelve numbers: x axis, y axis, normal, origin. */
  setMatrix(numbers: Iterable<number>): void {
    placementMatrix(numbers, this.matrix);
    this.sketchNorm.setFromMatrixColumn(this.matrix, 2);
    this.sketchOrigin.setFromMatrixColumn(this.matrix, 3);
  }

  updateGeoPlane(): void {
    this.geoPlane.set(new Vector3(0, 0, 1), 0).applyMatrix4(this.matrix);
  }

  // -------------------------------------------------------------- elements

  /** Takes the place of an element with the same id. One that is added again becomes the last. */
  addElement(element: Element | null | undefined): void {
    if (!element) return;
    const before = this.elementMap.get(element.id);
    if (before === element) this.elementMap.delete(element.id);
    else if (before) takeAway(before);
    this.elementMap.set(element.id, element);
    this.inferenceList = null;

    const { isShowConstraint, isShowDimension } = modelServices.sketchMarks;
    if (element.type === ElementType.CONSTRAINT) element.setVisible(isShowConstraint);
    if (element.type === ElementType.DIMENSION) element.setVisible(isShowDimension);
    if (!element.obj3d) return;
    if (element.type === ElementType.SKETCHREGION && !this.isShowSketchRegion) element.setVisible(false);
    element.obj3d.noRenderMode = true;
    sceneAccess?.entityGroup.add(element.obj3d);
  }

  removeElement(id: ElementId): void {
    const element = this.elementMap.get(id);
    if (!element) return;
    takeAway(element);
    this.elementMap.delete(id);
    this.inferenceList = null;
  }

  getElementById(id: ElementId): Element | null {
    return this.elementMap.get(this.renamed.get(id) ?? id) ?? null;
  }

  getElementByType(type: ElementType): Element | null {
    return this.elementList.find(element => element.type === type) ?? null;
  }

  getElementsByFeature(feature: FeatureRecord): Element[] {
    return this.elementList.filter(element => element.hi === feature.id);
  }

  /** Snap points, points and curves: what the inference of a drawing tool looks at. */
  getIntellFilterElements(): readonly Element[] {
    this.inferenceList ??= this.elementList.filter(element => inferred.has(element.type));
    return this.inferenceList;
  }

  showSketchRegion(visible: boolean): void {
    this.isShowSketchRegion = visible;
    this.getElementByType(ElementType.SKETCHREGION)?.setVisible(visible);
  }

  updateElementObj3dList(): void {
    this.elementObj3dList.length = 0;
    for (const { obj3d } of this.elementMap.values()) if (obj3d) this.elementObj3dList.push(obj3d);
  }

  // -------------------------------------------------------------- the preview of a command

  preview(element: Element): void {
    this.previewElementList.push(element);
    if (element.obj3d) sceneAccess?.entityGroup.add(element.obj3d);
  }

  removePreview(): void {
    for (const element of this.previewElementList) takeAway(element);
    this.previewElementList = [];
  }

  // -------------------------------------------------------------- constraints and dimensions

  addElementConstraintEntry(geometryId: ElementId, constraintId: ElementId): void {
    addEntry(this.elementConstraintMap, geometryId, constraintId);
  }

  addElementDimConstraintEntry(geometryId: ElementId, dimensionId: ElementId): void {
    addEntry(this.elementDimConstraintMap, geometryId, dimensionId);
  }

  /** Not called yet. */
  getConstraintsByElementId(id: ElementId): ElementId[] {
    return this.elementConstraintMap.get(id) ?? [];
  }

  /** Not called yet. */
  getDimConstraintsByElementId(id: ElementId): ElementId[] {
    return this.elementDimConstraintMap.get(id) ?? [];
  }

  /** To be called while the element is still registered. */
  deleteElementInMap(id: ElementId): void {
    const element = this.elementMap.get(id);
    if (!element) return;
    if (element.type !== ElementType.CONSTRAINT) this.elementConstraintMap.delete(id);
    else
      for (const { geoId } of asConstraint(element).geometries)
        deleteEntry(this.elementConstraintMap, geoId, id);
  }

  /** To be called while the element is still registered. */
  deleteElementInDimMap(id: ElementId): void {
    const element = this.elementMap.get(id);
    if (!element) return;
    if (element.type !== ElementType.DIMENSION) this.elementDimConstraintMap.delete(id);
    else {
      const { geometries } = element as DimensionView;
      for (const { GeomId } of geometries) deleteEntry(this.elementDimConstraintMap, GeomId, id);
    }
  }

  /** Places the icons of all constraints. */
  buildConstraintObj3ds(): void {
    const constraints = this.elementsOfType(ElementType.CONSTRAINT).map(asConstraint);
    for (const constraint of constraints) this.placed?.set(constraint.id, constraint);
    this.constraintArrangementMap = arrangeConstraints(this.placed?.values() ?? constraints, this.sketchNorm);
    for (const constraint of constraints) {
      if (!constraint.obj3d) constraint.buildObject3d();
      constraint.setPosition(this.computeConstraintPosition(constraint));
      if (!constraint.obj3d || constraint.obj3d.parent) continue;
      sceneAccess?.entityGroup.add(constraint.obj3d);
      constraint.obj3d.updateMatrixWorld();
    }
  }

  /** Icons don't move up when others go, until the result is called. */
  holdConstraints(): () => void {
    this.placed = new Map();
    this.buildConstraintObj3ds();
    return () => {
      this.placed = undefined;
      this.buildConstraintObj3ds();
      sceneAccess?.render();
    };
  }

  computeConstraintPosition(constraint: ConstraintView): Vector3 {
    const place = this.constraintArrangementMap.get(constraint.id);
    if (!place) throw new Error(`Constraint ${constraint.id} has no place among the icons yet`);
    return constraintPosition(constraint, place);
  }

  /** Keeps the plane of the last sketch. */
  dispose(): void {
    this.removePreview();
    for (const element of this.elementMap.values()) takeAway(element);
    this.elementMap.clear();
    this.renamed.clear();
    this.elementObj3dList = [];
    this.elementConstraintMap.clear();
    this.elementDimConstraintMap.clear();
    this.constraintArrangementMap.clear();
    this.placed?.clear();
    this.inferenceList = null;
    this.isShowSketchRegion = true;
    this.sketchId = 0;
    this.setCurSketchFeature(null);
  }

  private elementsOfType(type: ElementType): Element[] {
    return this.elementList.filter(element => element.type === type);
  }

  /** Hidden symbols and numbers follow, too: they may show again without another move of the camera. */
  private keepSizes(camera: OrthographicCamera): void {
    for (const element of this.elementMap.values()) {
      if (element.type === ElementType.DIMENSION) element.attenuateSize(camera);
      if (element.type === ElementType.CONSTRAINT && this.constraintArrangementMap.has(element.id)) {
        const constraint = asConstraint(element);
        constraint.setPosition(this.computeConstraintPosition(constraint));
      }
    }
    for (const element of this.previewElementList) if (element.visible) element.attenuateSize(camera);
  }
}

const asConstraint = (element: Element) => element as ConstraintView;

function addEntry(index: CrossIndex, geometryId: ElementId, id: ElementId): void {
  const entries = index.get(geometryId);
  if (!entries) index.set(geometryId, [id]);
  else if (!entries.includes(id)) entries.push(id);
}

function deleteEntry(index: CrossIndex, geometryId: ElementId, id: ElementId): void {
  const entries = index.get(geometryId);
  if (entries?.includes(id)) entries.splice(entries.indexOf(id), 1);
}

function takeAway(element: Element): void {
  if (element.obj3d) sceneAccess?.entityGroup.remove(element.obj3d);
  element.dispose();
}

export const sketchManager = new SketchManager();
