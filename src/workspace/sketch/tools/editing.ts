// Tools that change what is drawn with one tap each.

import type { FaceElement } from '../../model/elements/FaceElement.ts';
import { ElementType, GeomType } from '../../scene/enums.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { isSpline, pointsOf, reshape, withPoint } from '../kernel/splines.ts';
import type { Spot, Touches } from '../pointer/Spot.ts';
import { ElementTool, type Picked } from './ElementTool.ts';

const { POINT, POINTONCURVE, CURVE, EDGE, FACE, DIMENSION, CONSTRAINT, SKETCHTEXT } = ElementType;

interface Edit {
  step: string;
  touches: Touches;
  /** What the user reads when it is of no use here. */
  refusal?(pick: Picked): string | undefined;
  commands(pick: Picked): readonly KernelCommand[];
}

const edit = ({ step, touches, refusal, commands }: Edit) =>
  class extends ElementTool {
    protected override readonly touches = touches;
    protected readonly steps = [step];

    override begin() {
      this.takeSelection();
    }
    protected override refusal(pick: Picked) {
      return refusal?.(pick);
    }
    protected commands(pick?: Picked) {
      return pick && commands(pick);
    }
  };

/** The edges around a planar face; any other face as a whole. */
function edgesOf({ element }: Picked): readonly (number | string)[] {
  if ((element as FaceElement).surfaceType !== GeomType.PLANE) return [element.id];
  return (element as FaceElement).topoRelations.flat().flatMap(edge => edge?.id ?? []);
}

/** A point in the middle of a spline goes alone, and the ends don't go at all. */
function remove({ element, point, id }: Picked): readonly KernelCommand[] {
  const index = isSpline(element) ? element.getPickPointIndex(point) : -1;
  if (!isSpline(element) || index < 0) return [SketchCommands.delElements([id])];
  const points = pointsOf(element);
  const isEnd = index === 0 || index === points.length - 1;
  return isEnd ? [] : reshape(element, points.toSpliced(index, 1));
}

const { autoTrimCurve, extendCurve } = SketchCommands;

/** Cuts a curve at its neighbours. */
class Trim2d extends ElementTool {
  protected override readonly touches: Touches = { types: [CURVE] };
  protected readonly steps = ['选择要剪裁的部分'];

  /** The curve isn't lit as a whole: the user sees which piece of it goes. */
  protected override hover(spot: Spot) {
    viewEffectManager.clearHighlights();
    super.hover(spot);
  }
  protected override preview({ id, point }: Picked) {
    return autoTrimCurve('preview', id, point);
  }
  protected commands({ id, point }: Picked) {
    return [autoTrimCurve('create', id, point)];
  }
}

class Extend2d extends ElementTool {
  protected override readonly touches: Touches = { types: [CURVE] };
  protected readonly steps = ['选择要延伸的曲线', '选择延伸到的曲线'];

  override begin() {
    this.takeSelection();
  }
  protected override preview(first: Picked, second?: Picked) {
    return second && extendCurve('preview', [first, second]);
  }
  protected commands(first: Picked, second?: Picked) {
    return second && [extendCurve('create', [first, second])];
  }
}

export const editingTools = {
  Trim2d,
  Extend2d,
  DelElement: edit({
    step: '选择要删除的图元',
    touches: { types: [CONSTRAINT, DIMENSION, POINT, POINTONCURVE, SKETCHTEXT, CURVE] },
    commands: remove,
  }),
  ToggleReference: edit({
    step: '选择要转换的曲线',
    touches: { types: [CURVE] },
    commands: ({ id }) => [SketchCommands.toggleReference(id)],
  }),
  AddSplinePnt: edit({
    step: '选择样条曲线上一点',
    touches: { types: [CURVE] },
    refusal: ({ element }) => (isSpline(element) ? undefined : 'Sketch.warning1'),
    commands: ({ element, point }) => (isSpline(element) ? withPoint(element, point) : []),
  }),
  ConvertEdge: edit({
    step: '选择模型的边或面',
    touches: { types: [EDGE, FACE], anywhere: true },
    commands: pick => [SketchCommands.convertEdge(pick.point, edgesOf(pick))],
  }),
  Intersect2d: edit({
    step: '选择与草图平面相交的面',
    touches: { types: [FACE], anywhere: true },
    commands: ({ id }) => [SketchCommands.intersect2d(id)],
  }),
};
