/*
 * Finds, adds, removes, shows and hides the annotations of the model, and keeps those that drive
 * features apart from them. The former live in `elementManager` and are filtered out by class at
 * each request, so no second list can fall out of step. The latter live in a map here and are
 * drawn in the scene's `handleGroup` instead of its `entityGroup`.
 */
import { scene } from '../../scene/currentScene.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import type { ElementId, EntityId, FeatureId } from '../../scene/types.ts';
import { featureManager } from '../features/featureManager.ts';
import { DimensionElement } from './DimensionElement.ts';
import { viewManager } from './viewManager.ts';

const isAnnotation = (element: unknown): element is DimensionElement => element instanceof DimensionElement;

/** The dimensions and labels among the elements of the model. */
class MbdManager {
  /** The dimensions that a feature was made with. They aren't elements of the model. */
  private readonly driving = new Map<ElementId, DimensionElement>();

  get annotations(): readonly DimensionElement[] {
    return elementManager.elementList.filter(isAnnotation);
  }

  getElementsByEntity(id: EntityId): DimensionElement[] {
    return elementManager.getElementsByEntity(id).filter(isAnnotation);
  }

  // ------------------------------------------- not called yet: for commands that make and edit annotations

  get3dElementById(id: ElementId): DimensionElement | null {
    const element = elementManager.getElement(id);
    return isAnnotation(element) ? element : null;
  }

  getElemByFeatureId(id: FeatureId): DimensionElement | undefined {
    return elementManager.getElementsByFeature({ id }).find(isAnnotation);
  }

  /** Annotations that refer to this instance alone. */
  getInstanceRelatedMBD(instanceId: string): DimensionElement[] {
    // An annotation without an instance of its own never equals a given ID, so it is left out.
    return this.annotations.filter(({ instanceId: own }) => own === instanceId);
  }

  addDim3dEle(element: DimensionElement): void {
    // Leaving before anything is changed keeps a repeated ID from being entered in the view's list
    // a second time.
    if (elementManager.existElement(element.id)) return;
    elementManager.addElement(element);
    if (element.drawing) scene?.entityGroup.add(element.drawing);
    viewManager.addRelPMI(element.relViewId ?? 0, Number(element.id));
  }

  removeDim3dEle(id: ElementId): DimensionElement | null {
    const element = this.get3dElementById(id);
    if (!element) return null;
    // Undoes the three steps of `addDim3dEle`: the entry in the view, the drawing in the scene and
    // the registration.
    viewManager.delRelPMI(element.relViewId ?? 0, Number(id));
    element.drawing?.removeFromParent();
    elementManager.removeElement(id);
    return element;
  }

  setMBDVisible(element: DimensionElement, visible: boolean): void {
    element.setVisible(visible);
    // The feature that made the annotation has a flag of its own, which has to follow.
    const feature = viewManager.pmiFeatures.getFeature(element.hi ?? 0);
    if (feature) feature.visible = visible;
  }

  set3dEleVisible(visible: boolean): void {
    for (const element of this.annotations) this.setMBDVisible(element, visible);
  }

  /** Opens the feature that made the annotation, so that the next command changes that. */
  editPMI({ hi }: DimensionElement): void {
    const feature = viewManager.pmiFeatures.getFeature(hi ?? 0);
    if (feature) featureManager.featureInEdit = feature;
  }

  addDriveDimEle(element: DimensionElement): void {
    // The first element with an ID stays; a later one with the same ID is ignored.
    if (!this.driving.has(element.id)) this.driving.set(element.id, element);
  }

  removeDriveDimEle(id: ElementId): void {
    this.driving.get(id)?.dispose();
    this.driving.delete(id);
  }

  /** Shows what drives these features, until `removeDriveDimObjs`. */
  createDriveDimObjs(featureIds: readonly FeatureId[]): void {
    for (const element of this.driving.values()) {
      if (!featureIds.includes(element.hi ?? 0)) continue;
      // Must come before the next line, which reads the drawing.
      element.buildObject3d();
      if (element.drawing) scene?.handleGroup.add(element.drawing);
    }
  }

  /**
   * The elements stay in the map, so `createDriveDimObjs` can build and show them again.
   */
  removeDriveDimObjs(): void {
    for (const element of this.driving.values()) {
      element.drawing?.removeFromParent();
      element.dispose();
    }
  }

  dispose(): void {
    // Has to run before the map is cleared, because it finds the drawings to take away through the
    // map.
    this.removeDriveDimObjs();
    this.driving.clear();
  }
}

export const mbdManager = new MbdManager();
