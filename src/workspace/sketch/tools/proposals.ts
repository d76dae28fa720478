// Corners that are rounded, curves that are copied aside or mirrored.
import { Vector3 } from 'three';
import { SketchCommands, type TypedValue, typed } from '../kernel/SketchCommands.ts';
import { isLine, type Picks } from '../pointer/Picked.ts';
import { proposalTool } from './proposalTool.ts';
import { SizeArrow } from './SizeArrow.ts';

const { filletCurve, offsetCurve, mirror2d } = SketchCommands;

const usualSize = typed(10);
const isSomething = ({ variableName, variableValue }: TypedValue) =>
  variableName !== null || variableValue !== 0;
const idsOf = (picks: Picks) => picks.map(({ id }) => id);

/**
 * The arrow leads from the centre to the arc. The wider the corner, the less the arc moves for the same change of the
 * radius.
 */
function placeInCorner(origin: Vector3, direction: Vector3, value: number, picks: Picks) {
  const { startPoint = [0, 0, 0], endPoint = [0, 0, 0] } = picks.find(isLine)?.element.params ?? {};
  const along = new Vector3(...endPoint).sub(new Vector3(...startPoint)).normalize();
  const slant = along.cross(direction).length() || Math.SQRT1_2;
  return { origin: origin.clone().addScaledVector(direction, -value), direction, travel: 1 - 1 / slant };
}

export const proposalTools = {
  Fillet2d: proposalTool({
    steps: ['选择圆角的第一条边', '选择圆角的第二条边', '拖动或输入半径'],
    most: 2,
    usualSize,
    propose: (verb, [one, other], radius) =>
      one && other && isSomething(radius) ? filletCurve(verb, [one, other], radius) : undefined,
    control: sizing => new SizeArrow(sizing, { kind: 'radius', title: '半径', place: placeInCorner }),
  }),
  Offset2d: class extends proposalTool({
    steps: ['选择要偏移的曲线', '拖动或输入距离，或选更多曲线'],
    usualSize,
    keepsSize: true,
    propose: (verb, picks, distance) =>
      picks.length > 0 && isSomething(distance) ? offsetCurve(verb, idsOf(picks), distance) : undefined,
    control: sizing =>
      new SizeArrow(sizing, {
        kind: 'offset',
        title: '距离',
        // On the other side of the curve the distance is negative.
        place: (origin, direction, value) => ({
          origin,
          direction: value < 0 ? direction.clone().negate() : direction,
        }),
      }),
  }) {
    override get option() {
      return this.canFinish ? { title: '反向', isOn: this.state.size.variableValue < 0 } : undefined;
    }
    override toggleOption(): void {
      this.control?.reverse?.();
    }
  },
  Mirror2d: class extends proposalTool({
    steps: ['选择镜像轴', '选择要镜像的曲线。镜像轴保留，再点它可更换', '选择更多要镜像的曲线'],
    usualSize: undefined,
    refusal: (pick, axis) => (axis || isLine(pick) ? undefined : 'Sketch.warning2'),
    propose: (verb, [axis, ...mirrored]) =>
      axis && mirrored.length > 0 ? mirror2d(verb, idsOf(mirrored), axis.id) : undefined,
    kept: ([axis]) => (axis ? [axis] : []),
  }) {
    /** When the axis is dropped, no mirrored curve may become the axis. */
    protected override without(place: number) {
      return place === 0 ? [] : super.without(place);
    }
  },
};
