// Commands that open a sketch and close it.
import { type Command, Refusal, type Run } from '../../command.ts';
import { planeOf } from '../../planes.ts';
import { changeFeature, withFeature, withoutFeature } from '../../state.ts';
import { drivenAnew } from './dimensionCommands.ts';
import { openSketch } from './openSketch.ts';

export const sessionCommands: Record<string, Command> = {
  setWorkPlane: (run, { PlaneType, WPFaceId, WPSketchId }) => {
    const sketch = run.state.features.find(({ key }) => run.document.idOf(key) === WPSketchId)?.sketch;
    run.workPlane = PlaneType === 'Sketch' && sketch ? sketch.frame : planeOf(run, WPFaceId);
  },
  newSketch: run => {
    if (!run.workPlane) throw new Refusal('请选择草图平面');
    leave(run);
    const count = run.state.features.filter(({ type }) => type === 'Sketch').length + 1;
    const key = `sketch${run.document.nextId()}`;
    run.state = {
      ...withFeature(run.state, { key, type: 'Sketch', name: `草图${count}` }),
      open: { key, sketch: { frame: run.workPlane, curves: [], constraints: [] }, isNew: true },
    };
    run.mode = 'work';
  },
  initSketch: (run, { Hid }) => {
    leave(run);
    const feature = run.state.features.find(({ id }) => id === Hid);
    if (!feature?.sketch) throw new Refusal('草图不存在');
    run.state = {
      ...run.state,
      open: { key: feature.key, sketch: drivenAnew(run.state, feature.sketch), isNew: false },
    };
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
};

/** A client that was loaded anew in the middle of a sketch knows of none that is open. */
function leave(run: Run): void {
  if (run.state.open) close(run, run.mode);
}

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
