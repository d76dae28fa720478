// How users read what they have picked: "拉伸1的面[0]". The number stays the same for as long as the app runs.
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { featureManager } from '../../model/features/featureManager.ts';
import { ElementType, GeomType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import type { ElementId, ElementView, FeatureId } from '../../scene/types.ts';

/** Numbers the elements of one kind that a feature has made, in the order in which they were first named. */
class ElementIndexRegistry {
  private readonly numbers = new Map<string, Map<ElementId, number>>();

  getIndex(featureId: FeatureId | undefined, type: ElementType, id: ElementId, instanceId = 'none'): number {
    return this.numbers.get(`${featureId}-${type}-${instanceId}`)?.get(id) ?? -1;
  }

  setIndex(featureId: FeatureId | undefined, type: ElementType, id: ElementId, instanceId = 'none'): void {
    const key = `${featureId}-${type}-${instanceId}`;
    const numbers = this.numbers.get(key) ?? new Map<ElementId, number>();
    this.numbers.set(key, numbers);
    if (!numbers.has(id)) numbers.set(id, numbers.size);
  }
}

export const elementIndexRegistry = new ElementIndexRegistry();

type Owned = ElementView & { hi?: FeatureId };

export function getElementIndex({ id }: ElementView, instanceId?: string): number {
  const inInstance = instanceId && assemblyManager.getElement(id, instanceId);
  const inSketch = sketchMode.active && sketchManager.getElementById(id);
  const element: Owned | false | '' | null | undefined =
    elementManager.getElement(id) || inInstance || inSketch;
  if (!element) return 0;
  elementIndexRegistry.setIndex(element.hi, element.type, id, instanceId);
  return elementIndexRegistry.getIndex(element.hi, element.type, id, instanceId);
}

/** The name of an element by that of its owner. */
export function numbered(
  owner: string,
  type: ElementType,
  element: ElementView,
  instanceId?: string,
): string {
  return `${owner}的${elementManager.getElementType(type)}[${getElementIndex(element, instanceId)}]`;
}

const curveWords: Partial<Record<number, string>> = {
  [GeomType.LINE]: '线',
  [GeomType.ARC]: '圆弧',
  [GeomType.CIRCLE]: '圆',
  [GeomType.ELLIPSE]: '椭圆',
  [GeomType.ELLIPSEARC]: '椭圆弧',
  [GeomType.INTERPOLATIONNURBSCURVE]: '样条曲线',
  [GeomType.CONTROLNURBSCURVE]: '样条曲线',
};

const otherWords: Partial<Record<ElementType, string>> = {
  [ElementType.POINTONCURVE]: '点',
  [ElementType.SNAPPOINT]: '原点',
  [ElementType.ORIGINPOINT]: '原点',
  [ElementType.SURFACE]: '曲面',
};

/** What the user would call it. */
export const makeElementName = ({ type, params }: Pick<ElementView, 'type' | 'params'>): string =>
  type === ElementType.CURVE
    ? (curveWords[params.type ?? 0] ?? '曲线')
    : otherWords[type] || elementManager.getElementType(type) || '图元';

export const featureName = (id: FeatureId | undefined): string =>
  (id !== undefined && featureManager.getFeature(id)?.name) || '';
