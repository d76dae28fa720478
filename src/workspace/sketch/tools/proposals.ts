// Corners that are rounded, curves that are copied aside or mirrored.
import { Vector3 } from 'three';
import { DistanceHandle } from '../../handles/DistanceHandle.ts';
import type { ValueOptions } from '../../handles/ValueHandle.ts';
import { GeomType } from '../../scene/enums.ts';
import { SketchCommands, type Step, typed } from '../kernel/SketchCommands.ts';
import type { Picked } from './ElementTool.ts';
import { first, type Picks, ProposalTool, SizedTool } from './ProposalTool.ts';

type Options = Pick<ValueOptions, 'onChange' | 'onTyped'>;

const idsOf = (picks: Picks) => picks.map(({ id }) => id);

class Fillet2d extends SizedTool {
  protected readonly steps = ['选择圆角的第一条边', '选择圆角的第二条边', '拖动或输入半径'];

  protected override changed(): void {
    super.changed();
    this.size = typed(first);
  }
  protected override refusal(_pick: Picked, ...before: Picks) {
    return before.length < 2 ? undefined : '';
  }
  protected propose(step: Step, [first, second]: Picks) {
    const { size } = this;
    const isRound = size.variableName !== null || size.variableValue > 0;
    return first && second && isRound ? SketchCommands.filletCurve(step, [first, second], size) : undefined;
  }
  protected handleFor(options: Options) {
    return new DistanceHandle('radius', { title: '半径', sign: 'R', min: 0, ...options });
  }
  /** It leads from the centre to the arc. The wider the corner, the less room there is for that on its way. */
  protected placeOf(origin: Vector3, direction: Vector3, value: number) {
    const line = this.state.picks.find(({ element }) => element.params.type === GeomType.LINE);
    const { startPoint = [0, 0, 0], endPoint = [0, 0, 0] } = line?.element.params ?? {};
    const along = new Vector3(...endPoint).sub(new Vector3(...startPoint)).normalize();
    const slant = line ? along.cross(direction).length() : Math.SQRT1_2;
    return { origin: origin.clone().addScaledVector(direction, -value), direction, travel: 1 - 1 / slant };
  }
}

class Offset2d extends SizedTool {
  protected readonly steps = ['选择要偏移的曲线', '拖动或输入距离，或选更多曲线'];

  protected propose(step: Step, picks: Picks) {
    const { size } = this;
    const isAside = size.variableName !== null || size.variableValue !== 0;
    return picks.length > 0 && isAside ? SketchCommands.offsetCurve(step, idsOf(picks), size) : undefined;
  }
  protected handleFor(options: Options) {
    return new DistanceHandle('offset', { title: '距离', ...options });
  }
  /** On the other side of the curve the distance is negative. */
  protected placeOf(origin: Vector3, direction: Vector3, value: number) {
    return { origin, direction: value < 0 ? direction.clone().negate() : direction };
  }
}

class Mirror2d extends ProposalTool {
  protected readonly steps = ['选择镜像轴', '选择要镜像的曲线', '选择更多要镜像的曲线'];

  protected override refusal({ element }: Picked, ...before: Picks) {
    return before.length > 0 || element.params.type === GeomType.LINE ? undefined : 'Sketch.warning2';
  }
  protected propose(step: Step, [axis, ...mirrored]: Picks) {
    return axis && mirrored.length > 0 ? SketchCommands.mirror2d(step, idsOf(mirrored), axis.id) : undefined;
  }
  protected override kept(picks: Picks) {
    return picks.slice(0, 1);
  }
}

export const proposalTools = { Fillet2d, Offset2d, Mirror2d };
