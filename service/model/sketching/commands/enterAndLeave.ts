// Commands that open a sketch and close it.
import { type Command, Refusal, type Run, refuseTaken } from '../../commands/command.ts';
import { chosenPlane } from '../../commands/planes.ts';
import { EntityKind } from '../../messages/kinds.ts';
import { differs } from '../../state/differences.ts';
import type { SketchData } from '../../state/sketch.ts';
import { changeFeature, type Feature, isLedBy, withFeature, withoutLead } from '../../state/state.ts';
import { upToDate } from './following/followModel.ts';
import { openSketchOf } from './openSketch.ts';

export const sessionCommands: Record<string, Command> = {
  setWorkPlane: (run, { PlaneType, WPFaceId, WPSketchId }) => {
    const base = PlaneType === 'Sketch' ? WPSketchId : WPFaceId;
    run.workPlane = { frame: chosenPlane(run, base), base };
  },
  newSketch: run => {
    if (!run.workPlane) throw new Refusal('请选择草图平面');
    leave(run);
    const id = run.document.nextId();
    const name = freeName([...run.state.features, ...run.document.taken]);
    const { frame, base } = run.workPlane;
    const feature = { id, key: `sketch${id}`, type: 'Sketch', name, base };
    const sketch = { frame, curves: [], constraints: [] };
    run.state = { ...run.state, open: { feature, sketch, isNew: true } };
    run.mode = 'work';
  },
  initSketch: (run, { Hid }) => {
    leave(run);
    const feature = run.state.features.find(({ id }) => id === Hid);
    if (!feature?.sketch) throw new Refusal('草图不存在');
    refuseTaken(run.document.taken.some(({ id }) => id === Hid));
    const content = run.document.contentOf(run.state);
    const sketch = upToDate(run.state, content, content.sketches.get(Hid) ?? feature.sketch);
    run.state = { ...run.state, open: { feature, sketch, isNew: false } };
    const UndoData = [run.document.idOf(feature.key)];
    run.answer = {
      EntityType: EntityKind.PART,
      Mode: 'init',
      SketchWorkState: true,
      Data: { kind: 'InitCmdData', InitData: { UndoData }, FeatureId: Hid },
    };
  },
  /** 0 asks for a sketch just entered, 2 for what a change has made of it. */
  getSketchData: (run, { Type }) => {
    openSketchOf(run);
    run.mode = 'work';
    run.wholeSketch = Type === 0;
  },
  exitSketch: run => close(run, 'create'),
  editSketch: run => close(run, 'edit'),
};

/** The first that no feature has: sketches may have gone from between the others. */
function freeName(features: readonly Feature[]): string {
  const names = new Set(features.map(({ name }) => name));
  let number = 1;
  while (names.has(`草图${number}`)) number += 1;
  return `草图${number}`;
}

/** Closes the open sketch, which the client may no longer know of. */
function leave(run: Run): void {
  if (run.state.open) close(run, run.mode);
}

/** An empty new sketch leaves nothing behind. One that somebody has deleted meanwhile comes back. */
function close(run: Run, mode: string): void {
  const { feature, sketch, isNew } = openSketchOf(run);
  const state = { ...run.state, open: undefined };
  run.mode = mode;
  const { features } = state;
  // Whoever only looks into a sketch that has followed the model leaves it as it was kept.
  const { sketches } = run.document.contentOf(state);
  const before = sketches.get(feature.id);
  if (!differs(sketch, before)) run.state = state;
  else if (features.some(({ id }) => id === feature.id)) {
    const others = withoutLead(state, sketches, isLedBy(goneFrom(before, sketch)));
    run.state = changeFeature(others, feature.id, { sketch });
  } else if (isNew && sketch.curves.length === 0) run.state = state;
  else {
    // Another sketch may have come by its name while this one was taken back.
    const isNamed = features.some(({ name }) => name === feature.name);
    const name = isNamed ? freeName(features) : feature.name;
    run.state = withFeature(state, { ...feature, name, sketch });
  }
}

/** The curves that are there no more. */
function goneFrom(before: SketchData | undefined, { curves }: SketchData): Set<number> {
  const gone = new Set(before?.curves.map(({ id }) => id));
  for (const { id } of curves) gone.delete(id);
  return gone;
}
