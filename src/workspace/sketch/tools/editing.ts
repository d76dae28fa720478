// Tools that change what is drawn with one tap or two.
import { runningCommand } from '../../commands/runningCommand.ts';
import type { FaceElement } from '../../model/elements/FaceElement.ts';
import { ElementType, GeomType } from '../../scene/enums.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { isSpline, pointsOf, withoutPoint, withPoint } from '../kernel/splines.ts';
import type { Picked } from '../pointer/Picked.ts';
import { type Spot, type Touches, wholeCurve } from '../pointer/Spot.ts';
import { quickTool } from './quickTool.ts';

const { POINT, POINTONCURVE, CURVE, EDGE, FACE, DIMENSION, CONSTRAINT, SKETCHTEXT } = ElementType;

const ownCurves: Touches = { types: [CURVE], around: [] };

/** The edges around a planar face. Any other face counts as a whole. */
function edgesOf({ element }: Picked): readonly (number | string)[] {
  if ((element as FaceElement).surfaceType !== GeomType.PLANE) return [element.id];
  return (element as FaceElement).topoRelations.flat().flatMap(edge => edge?.id ?? []);
}

const { Start, End, Interpolation } = PointOnCurveType;

/** An inner point of a spline is deleted alone. Its ends can't be deleted. */
function remove({ element, touched, snap, point, id }: Picked): readonly KernelCommand[] {
  const isOnSpline = isSpline(element) && [Start, End, Interpolation].some(type => type === snap);
  if (!isOnSpline) return [SketchCommands.delElements([id])];
  const index = element.getPickPointIndex(touched.params.position ?? point);
  return index > 0 && index < pointsOf(element).length - 1 ? withoutPoint(element, index) : [];
}

const { autoTrimCurve, extendCurve } = SketchCommands;

/** Cuts a curve where its neighbours cross it. */
class Trim2d extends quickTool({
  steps: ['选择要剪裁的部分'],
  touches: ownCurves,
  byPlace: true,
  preview: ({ id, point }) => autoTrimCurve('preview', id, point),
  commands: ({ id, point }) => [autoTrimCurve('create', id, point)],
}) {
  /** Only the piece that will be cut off lights up, not the whole curve. */
  protected override hover(spot: Spot) {
    viewEffectManager.clearHighlights();
    super.hover(spot);
  }
}

/** Deletes elements, and single inner points of splines. */
class DelElement extends quickTool({
  steps: ['选择要删除的图元'],
  touches: {
    types: [CONSTRAINT, DIMENSION, POINT, POINTONCURVE, SKETCHTEXT, CURVE],
    around: [],
    // Only what the finger has touched is deleted, never something beside it.
    roomy: false,
  },
  commands: remove,
}) {
  /** When a sign goes, others would move up under a finger that is already on its way to one of them. */
  override begin(): void {
    runningCommand.whileRunning(sketchManager.holdConstraints());
    super.begin();
  }

  /** What will be deleted lights up. */
  protected override meant(spot: Spot) {
    return spot.element && isSpline(spot.element) ? spot : wholeCurve(spot);
  }
}

export const editingTools = {
  Trim2d,
  Extend2d: quickTool({
    steps: ['选择要延伸的曲线', '选择延伸到的曲线'],
    touches: ownCurves,
    byPlace: true,
    preview: (first, second) => second && extendCurve('preview', [first, second]),
    commands: (first, second) => second && [extendCurve('create', [first, second])],
  }),
  DelElement,
  ToggleReference: quickTool({
    steps: ['选择要转换的曲线'],
    touches: ownCurves,
    commands: ({ id }) => [SketchCommands.toggleReference(id)],
  }),
  AddSplinePnt: quickTool({
    steps: ['选择样条曲线上一点'],
    touches: ownCurves,
    byPlace: true,
    refusal: ({ element }) => (isSpline(element) ? undefined : 'Sketch.warning1'),
    commands: ({ element, point }) => (isSpline(element) ? withPoint(element, point) : []),
  }),
  ConvertEdge: quickTool({
    steps: ['选择模型的边、面或其他草图的曲线'],
    touches: { types: [], around: [EDGE, CURVE, FACE] },
    commands: pick => [SketchCommands.convertEdge(pick.point, edgesOf(pick))],
  }),
  Intersect2d: quickTool({
    steps: ['选择与草图平面相交的面'],
    touches: { types: [], around: [FACE] },
    commands: ({ id }) => [SketchCommands.intersect2d(id)],
  }),
};
