// The views from which the annotations of the part are read.
import { Box3, Matrix4, Vector3 } from 'three';
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { scene } from '../../scene/currentScene.ts';
import { placementMatrix } from '../../scene/placement.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import { PmiFeatures } from './PmiFeatures.ts';

type Records = readonly Node<'ViewData'>[] | undefined;

export interface AnnotationView {
  id: number;
  viewName: string;
  /** "BaseView" for those that every part has. */
  categoryName: string;
  /** The origin is what is looked at, the second axis points up, the third one towards the camera. */
  viewMatrix: Matrix4;
  /** The annotations that belong to it. */
  relPMIList: readonly number[];
  /** Only views that a user has saved have it. */
  zoom?: number;
}

const parseView = (data: Node<'ViewData'>): AnnotationView => ({
  id: ModelDataReader.getID(data) ?? 0,
  viewName: ModelDataReader.getName(data) ?? '',
  categoryName: ModelDataReader.getCategoryName(data) ?? '',
  viewMatrix: placementMatrix(ModelDataReader.getMatrixArray(data) ?? [], new Matrix4()),
  relPMIList: Array.from(ModelDataReader.getRelPMIArray(data) ?? []),
});

export class ViewManager {
  baseViews: AnnotationView[] = [];
  customViews: AnnotationView[] = [];
  /** What the user has saved and the service hasn't confirmed. */
  unsaved: readonly AnnotationView[] = [];
  /** The view that the user has chosen last. After a load it is the first one of the part. */
  active: AnnotationView | undefined;
  readonly pmiFeatures = new PmiFeatures();

  createView(records: Records): void {
    const views = (records ?? []).map(parseView);
    this.baseViews = views.filter(({ categoryName }) => categoryName === 'BaseView');
    this.customViews = views.filter(({ categoryName }) => categoryName !== 'BaseView');
    [this.active] = this.baseViews;
  }

  /** All views that are listed besides those of every part. */
  get listed(): readonly AnnotationView[] {
    return withOthers(this.customViews, this.unsaved);
  }

  /** The listed view that is active. Two may have one name, and one that was just saved has no id yet. */
  get chosen(): AnnotationView | undefined {
    const named = this.listed.filter(({ viewName }) => viewName === this.active?.viewName);
    return named.find(({ id }) => id === this.active?.id) ?? named.at(-1);
  }

  /** A view that is there already is replaced in its place. */
  addCustomViews(views: readonly AnnotationView[]): void {
    for (const view of views) {
      const at = this.customViews.findIndex(({ id }) => id === view.id);
      if (at < 0) this.customViews.push(view);
      else this.customViews[at] = view;
    }
  }

  parseAnnotationView(records: Records): void {
    this.addCustomViews((records ?? []).map(parseView));
  }

  updateAnnotationView(records: Records): void {
    const known = (records ?? [])
      .map(parseView)
      .filter(({ id }) => this.customViews.some(view => view.id === id));
    this.addCustomViews(known);
  }

  removeCustomView(id: number): void {
    this.customViews = this.customViews.filter(view => view.id !== id);
  }

  /** Adds a new annotation to its view. `mbdManager` calls it. */
  addRelPMI(viewId: number, annotationId: number): void {
    const view = this.getView(viewId);
    if (view) view.relPMIList = [...view.relPMIList, annotationId];
  }

  delRelPMI(viewId: number, annotationId: number): void {
    const view = this.getView(viewId);
    if (view) view.relPMIList = view.relPMIList.filter(id => id !== annotationId);
  }

  private getView(id: number): AnnotationView | undefined {
    return [...this.baseViews, ...this.customViews].find(view => view.id === id);
  }

  /** Turns the camera to the view and points out what belongs to it. */
  setActive(view: AnnotationView): void {
    const { viewMatrix, zoom, relPMIList } = view;
    this.active = view;
    viewEffectManager.clearHighlights();
    const annotations = relPMIList.flatMap(id => elementManager.getElement(id) ?? []);
    scene?.cameraTransition.orient(viewMatrix);
    scene?.cameraTransition.cameraAnimation(
      undefined,
      undefined,
      undefined,
      zoom ?? zoomFor(viewMatrix, annotations),
    );
    for (const annotation of annotations) viewEffectManager.addHighlightElement(annotation);
    scene?.render();
  }

  /** The number for the name of the next view, if there are these besides those that are listed. */
  getViewIndex(others: readonly AnnotationView[] = []): number {
    const names = withOthers(this.listed, others).map(({ viewName }) => viewName);
    let next = names.length + 1;
    while (names.includes(`视图${next}`)) next += 1;
    return next;
  }

  dispose(): void {
    this.baseViews = [];
    this.customViews = [];
    this.unsaved = [];
    this.active = undefined;
    this.pmiFeatures.dispose();
  }
}

function withOthers(views: readonly AnnotationView[], others: readonly AnnotationView[]) {
  const names = new Set(views.map(({ viewName }) => viewName));
  return [...views, ...others.filter(({ viewName }) => !names.has(viewName))];
}

/** How much of a fitted view is left for what annotations point at. Their texts stand at its sides. */
const betweenTexts = 0.8;

/** Keeps the present zoom unless annotations would be cut off. */
function zoomFor(view: Matrix4, annotations: readonly Element[]): number | undefined {
  if (!scene) return undefined;
  const middle = new Vector3().setFromMatrixPosition(view);
  const reach = new Vector3();
  for (const { obj3d } of annotations) {
    if (!obj3d) continue;
    const { min, max } = new Box3().setFromObject(obj3d);
    for (const corner of [min, max]) {
      const { x, y, z } = corner.sub(middle);
      reach.max(new Vector3(Math.abs(x), Math.abs(y), Math.abs(z)));
    }
  }
  if (!(reach.length() < Number.POSITIVE_INFINITY)) return undefined;
  const box = new Box3().setFromCenterAndSize(middle, reach.multiplyScalar(2));
  const [up, back] = [1, 2].map(axis => new Vector3().setFromMatrixColumn(view, axis));
  const fitting = scene.cameraTransition.calcScaleBoxWithCanvas(box, up, back);
  return Math.min(scene.cameraTransition.view.zoom, betweenTexts * fitting);
}

export const viewManager = new ViewManager();
