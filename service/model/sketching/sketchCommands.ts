// Commands that open, change and close a sketch.
import { type Command, type Parameters, type Point, Refusal, type Run } from '../command.ts';
import { planeOf } from '../planes.ts';
import type { Vec2 } from '../profile.ts';
import { changeFeature, withFeature, withoutFeature } from '../state.ts';
import { dot, minus } from '../vector.ts';
import type { Shape, SketchCurve, SketchData } from './sketch.ts';

export function openSketch({ state }: Run) {
  if (!state.open) throw new Refusal('没有打开的草图');
  return state.open;
}

function edit(run: Run, change: (sketch: SketchData) => readonly SketchCurve[]): void {
  const open = openSketch(run);
  run.state = { ...run.state, open: { ...open, sketch: { ...open.sketch, curves: change(open.sketch) } } };
  run.mode = 'work';
}

export function addCurves(run: Run, shapes: readonly Shape[]): void {
  edit(run, ({ curves }) => [
    ...curves,
    ...shapes.map(shape => ({ ...shape, id: run.document.nextId() }) as SketchCurve),
  ]);
}

/** A point, or the name that an earlier command of the list gave it. */
type Place = Point | string;

/** Adds what a drawing tool made; its points come in the part's coordinates. */
function draw(shapes: (at: (place: Place) => Vec2, parameters: Parameters) => Shape[]): Command {
  return (run, parameters) => {
    const { frame } = openSketch(run).sketch;
    const local = (place: Place): Vec2 => {
      const point = typeof place === 'string' ? run.points?.[place] : place;
      if (!point) throw new Refusal('点不存在');
      const offset = minus([point.x, point.y, point.z], frame.origin);
      return [dot(offset, frame.x), dot(offset, frame.y)];
    };
    addCurves(run, shapes(local, parameters));
  };
}

const line = (from: Vec2, to: Vec2): Shape => ({ kind: 'line', from, to });
const distance = (a: Vec2, b: Vec2) => Math.hypot(a[0] - b[0], a[1] - b[1]);
const angleOf = (center: Vec2, point: Vec2) => Math.atan2(point[1] - center[1], point[0] - center[0]);
const box = ([ax, ay]: Vec2, [bx, by]: Vec2): Shape[] => [
  line([ax, ay], [bx, ay]),
  line([bx, ay], [bx, by]),
  line([bx, by], [ax, by]),
  line([ax, by], [ax, ay]),
];

export const sketchCommands: Record<string, Command> = {
  setWorkPlane: (run, { PlaneType, WPFaceId, WPSketchId }) => {
    const sketch = run.state.features.find(({ key }) => run.document.idOf(key) === WPSketchId)?.sketch;
    run.workPlane = PlaneType === 'Sketch' && sketch ? sketch.frame : planeOf(run, WPFaceId);
  },
  newSketch: run => {
    if (!run.workPlane) throw new Refusal('请选择草图平面');
    const count = run.state.features.filter(({ type }) => type === 'Sketch').length + 1;
    const key = `sketch${run.document.nextId()}`;
    run.state = {
      ...withFeature(run.state, { key, type: 'Sketch', name: `草图${count}` }),
      open: { key, sketch: { frame: run.workPlane, curves: [] }, isNew: true },
    };
    run.mode = 'work';
  },
  initSketch: (run, { Hid }) => {
    const feature = run.state.features.find(({ id }) => id === Hid);
    if (!feature?.sketch) throw new Refusal('草图不存在');
    run.state = { ...run.state, open: { key: feature.key, sketch: feature.sketch, isNew: false } };
    const UndoData = [run.document.idOf(feature.key)];
    run.answer = {
      EntityType: 1,
      Mode: 'init',
      SketchWorkState: true,
      Data: { kind: 'InitCmdData', InitData: { UndoData }, FeatureId: Hid },
    };
  },
  /** 0 asks for a sketch just entered, 2 for what a change has made of it. */
  getSketchData: (run, { Type }) => {
    openSketch(run);
    run.mode = 'work';
    run.wholeSketch = Type === 0;
  },
  exitSketch: run => close(run, 'create'),
  editSketch: run => close(run, 'edit'),

  createLine: draw((at, { StartPnt, EndPnt }) => [line(at(StartPnt), at(EndPnt))]),
  createRectangle: draw((at, { StartPnt, EndPnt }) => box(at(StartPnt), at(EndPnt))),
  createRectangleForCenter: draw((at, { CentertPnt, EndPnt }) => {
    const [center, corner] = [at(CentertPnt), at(EndPnt)];
    return box([2 * center[0] - corner[0], 2 * center[1] - corner[1]], corner);
  }),
  createCircle: draw((at, { CenterPnt, CirclePnt }) => {
    const center = at(CenterPnt);
    return [{ kind: 'arc', center, radius: distance(center, at(CirclePnt)), from: 0, sweep: 2 * Math.PI }];
  }),
  createArc: draw((at, { CenterPnt, StartPnt, EndPnt }) => {
    const [center, start] = [at(CenterPnt), at(StartPnt)];
    const from = angleOf(center, start);
    const sweep = (angleOf(center, at(EndPnt)) - from + 4 * Math.PI) % (2 * Math.PI);
    return [{ kind: 'arc', center, radius: distance(center, start), from, sweep }];
  }),
  pointCoords: (run, { x, y, z, varRef }) => {
    run.points = { ...run.points, [varRef]: { x, y, z } };
  },
  createAbsRelPoint: draw((at, { PickPnt }) => [{ kind: 'point', at: at(PickPnt) }]),
  delElements: (run, { ElementIds }) =>
    edit(run, ({ curves }) => curves.filter(({ id }) => !ElementIds.includes(id))),
  toggleReference: (run, { CurveId }) =>
    edit(run, ({ curves }) =>
      curves.map(curve => (curve.id === CurveId ? { ...curve, reference: !curve.reference } : curve)),
    ),
};

/** An empty new sketch leaves nothing behind. */
function close(run: Run, mode: string): void {
  const { key, sketch, isNew } = openSketch(run);
  const id = run.state.features.find(feature => feature.key === key)?.id ?? 0;
  const kept =
    isNew && sketch.curves.length === 0
      ? withoutFeature(run.state, id)
      : changeFeature(run.state, id, { sketch });
  run.state = { ...kept, open: undefined };
  run.mode = mode;
}
