// Display objects of everything that isn't a body: they hold those of their elements.
import { Group, type Material, type Object3D } from 'three';
import { ElementType, RenderOrder } from '../../scene/enums.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import type { Element } from '../../scene/registry/Element.ts';
import type { PointOnCurveElement } from '../elements/pointElements.ts';

/** Constraints and dimensions only show while the sketch is edited. */
const sketched: ReadonlySet<ElementType> = new Set([
  ElementType.SKETCHREGION,
  ElementType.POINT,
  ElementType.SKETCHTEXT,
  ElementType.CURVE,
]);

export function buildSketch(elements: readonly Element[]): Group {
  const sketch = buildPieces(elements.filter(({ type }) => sketched.has(type)));
  sketch.renderOrder = RenderOrder.Curve;
  sketch.noRenderMode = true;
  return sketch;
}

/** Curves in space look like lines of the model, without their points. */
export function buildCurves(elements: readonly Element[]): Group {
  for (const element of elements) {
    const { curvePoints = [] } = element as { curvePoints?: readonly PointOnCurveElement[] };
    const hidden = materialStore.getMaterial('VertexMaterials', 'hidden');
    for (const { display } of curvePoints) setMaterial(display?.children ?? [], hidden);
    setMaterial(element.obj3d?.children ?? [], materialStore.getMaterial('Curve3DMaterials', 'outwork'));
  }
  const curves = buildPieces(elements);
  curves.renderOrder = RenderOrder.Curve;
  return curves;
}

export function buildPieces(elements: readonly Element[]): Group {
  const group = new Group();
  for (const { obj3d } of elements) if (obj3d) group.add(obj3d);
  return group;
}

function setMaterial(objects: readonly Object3D[], material: Material): void {
  for (const object of objects) if ('material' in object) object.material = material;
}
