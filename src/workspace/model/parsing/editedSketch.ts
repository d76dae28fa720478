// The elements and the entity of the sketch that is edited. They live in a registry of their own.
import { Vector3 } from 'three';
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { ElementType, ViewState } from '../../scene/enums.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { ElementId } from '../../scene/types.ts';
import { DimensionElement } from '../annotations/DimensionElement.ts';
import { ConstraintElement } from '../elements/ConstraintElement.ts';
import { CurveElement } from '../elements/CurveElement.ts';
import { SnapPointElement } from '../elements/pointElements.ts';
import { Entity } from '../entities/Entity.ts';
import { triple } from '../numbers.ts';
import { build, setWorkMode } from './addModel.ts';
import { type ElementData, ElementParser } from './ElementParser.ts';
import { parseSketchTopoData } from './topology.ts';

type EntityData = Node<'EntityData'>;

const sketched: ReadonlySet<number> = new Set([
  ElementType.POINT,
  ElementType.CURVE,
  ElementType.SKETCHREGION,
  ElementType.SKETCHTEXT,
  ElementType.CONSTRAINT,
  ElementType.DIMENSION,
]);

export function addSketchElement(data: ElementData): Element | undefined {
  if (!sketched.has(ModelDataReader.getT(data) ?? 0)) return undefined;
  const element = ElementParser.parseElement(data);
  if (element instanceof ConstraintElement) {
    for (const { geoId } of element.geometries) sketchManager.addElementConstraintEntry(geoId, element.id);
  } else {
    if (element instanceof DimensionElement)
      for (const { GeomId } of element.geometries)
        sketchManager.addElementDimConstraintEntry(GeomId, element.id);
    setWorkMode(element, true);
    build(element, data);
  }
  sketchManager.addElement(element);
  return element;
}

/** What was selected stays selected, the points of a curve included. */
export function replaceSketchElement(data: ElementData): void {
  const before = sketchManager.getElementById(ModelDataReader.getID(data) ?? 0);
  const wasSelected = before?.isSelected() ?? false;
  const element = addSketchElement(data);
  if (before && element && !(element instanceof ConstraintElement)) passOn(before, element, wasSelected);
}

function passOn(before: Element, element: Element, wasSelected: boolean): void {
  if (before instanceof CurveElement && element instanceof CurveElement) passPointsOn(before, element);
  if (wasSelected) selectionManager.editSelectElement(before, element);
  else if (before.viewState !== ViewState.Highlight) element.setViewState(before.viewState);
}

/** The kernel has made what was shown under an id of the client's own. If it has made nothing, the element just goes. */
export function takePlace(id: number, made?: ElementId): void {
  const before = sketchManager.getElementById(id);
  const element = made === undefined ? undefined : sketchManager.getElementById(made);
  if (before && element) passOn(before, element, before.isSelected());
  removeSketchElement(id);
  if (made !== undefined) sketchManager.renamed.set(id, made);
}

function passPointsOn(before: CurveElement, after: CurveElement): void {
  for (const point of before.curvePoints) {
    if (!point.isSelected()) continue;
    const next =
      after.curvePoints.find(({ id }) => id === point.id) ??
      after.curvePoints.find(({ pntType }) => pntType === point.pntType);
    selectionManager.editSelectElement(point, next);
  }
}

export function removeSketchElement(id: number): void {
  const element = sketchManager.getElementById(id);
  if (!element) return;
  const points = element instanceof CurveElement ? element.curvePoints : [];
  for (const piece of [element, ...points])
    if (piece.isSelected()) selectionManager.removeSelectElement(piece);
  sketchManager.deleteElementInMap(id);
  sketchManager.deleteElementInDimMap(id);
  sketchManager.removeElement(id);
}

export function addSketchEntity(data: EntityData): void {
  const entity = Entity.parse(data);
  placeSnapPoint(data);
  const topology = ModelDataReader.getTopoData(data);
  if (topology) parseSketchTopoData(topology, entity);
  entityManager.addEntity(entity);
}

/** The entity stays the same: the sketch session holds it. */
export function rebuildSketchEntity(data: EntityData): void {
  placeSnapPoint(data);
  const entity = entityManager.getEntity(ModelDataReader.getID(data) ?? 0);
  if (!(entity instanceof Entity)) return;
  const topology = ModelDataReader.getTopoData(data);
  if (topology) parseSketchTopoData(topology, entity);
}

/** A sketch can be tied to its own origin, its element 0, which moves with the plane that the sketch stands on. */
function placeSnapPoint(data: EntityData): void {
  const matrix = ModelDataReader.getMatrixArray(data);
  const origin = triple(matrix && Array.from(matrix).slice(9));
  const known = sketchManager.getElementById(0);
  if (!known) sketchManager.addElement(new SnapPointElement(origin ?? [0, 0, 0]));
  else if (known instanceof SnapPointElement && origin) known.setPosition(new Vector3(...origin));
}

/** The constraints' icons and what a tap can hit. */
export function showSketch(): void {
  sketchManager.buildConstraintObj3ds();
  sketchManager.updateElementObj3dList();
}
