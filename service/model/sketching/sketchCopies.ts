// Sketch commands that make curves from curves, each with its preview.
import { type Command, type Parameters, Refusal, type Run } from '../command.ts';
import type { Vec2 } from '../profile.ts';
import type { PlainMessage } from '../records.ts';
import { curveElement, type Shape, type SketchCurve } from './sketch.ts';
import { addCurves, openSketch } from './sketchCommands.ts';

const SKETCH = 6;

function mirrored(shape: SketchCurve, axis: SketchCurve): Shape {
  if (axis.kind !== 'line') throw new Refusal('请选择直线作为镜像轴');
  const { from: start, to: end } = axis;
  const angle = Math.atan2(end[1] - start[1], end[0] - start[0]);
  const [cosine, sine] = [Math.cos(2 * angle), Math.sin(2 * angle)];
  const flip = ([x, y]: Vec2): Vec2 => {
    const [dx, dy] = [x - start[0], y - start[1]];
    return [start[0] + dx * cosine + dy * sine, start[1] + dx * sine - dy * cosine];
  };
  if (shape.kind === 'line') return { kind: 'line', from: flip(shape.from), to: flip(shape.to) };
  if (shape.kind === 'point') return { kind: 'point', at: flip(shape.at) };
  const { center, radius, from, sweep } = shape;
  return { kind: 'arc', center: flip(center), radius, from: 2 * angle - from - sweep, sweep };
}

/** To the left of a line's direction, and out of an arc. */
function offset(shape: SketchCurve, distance: number): Shape {
  if (shape.kind === 'point') throw new Refusal('点不能偏移');
  if (shape.kind === 'arc') {
    if (shape.radius + distance <= 0) throw new Refusal('偏移距离过大');
    return { ...shape, radius: shape.radius + distance };
  }
  const { from, to } = shape;
  const length = Math.hypot(to[0] - from[0], to[1] - from[1]);
  const move = ([x, y]: Vec2): Vec2 => [
    x - (distance * (to[1] - from[1])) / length,
    y + (distance * (to[0] - from[0])) / length,
  ];
  return { kind: 'line', from: move(from), to: move(to) };
}

type Copy = (curves: readonly SketchCurve[], parameters: Parameters) => Shape[];

const named = (curves: readonly SketchCurve[], ids: readonly number[]) =>
  curves.filter(({ id }) => ids.includes(id));

const mirror: Copy = (curves, { EdgeIds, AxisId }) => {
  const axis = curves.find(({ id }) => id === AxisId);
  if (!axis) throw new Refusal('请选择直线作为镜像轴');
  return named(curves, EdgeIds).map(curve => mirrored(curve, axis));
};

const offsets: Copy = (curves, { OffsetCurveIds, OffsetDis }) =>
  named(curves, OffsetCurveIds).map(curve => offset(curve, OffsetDis.variableValue));

const create =
  (copy: Copy): Command =>
  (run, parameters) =>
    addCurves(run, copy(openSketch(run).sketch.curves, parameters));

const preview =
  (copy: Copy, message: PlainMessage): Command =>
  (run: Run, parameters) => {
    const { frame, curves } = openSketch(run).sketch;
    const PreviewData = copy(curves, parameters).map(shape =>
      curveElement({ ...shape, id: 0 } as SketchCurve, frame, 0),
    );
    run.answer = { ...message, SketchWorkState: true, Data: { kind: 'SketchPreviewData', PreviewData } };
  };

export const sketchCopies: Record<string, Command> = {
  mirror2d: create(mirror),
  previewMirror2d: preview(mirror, { Mode: 'preview', EntityType: SKETCH }),
  createOffsetCurve: create(offsets),
  previewOffsetCurve: preview(offsets, { Mode: 'previewCurve', EntityType: SKETCH }),
};
