import { expect, it } from 'vitest';
import type { KernelCommand } from '../commands/command.ts';
import type { Plain, PlainMessage } from '../messages/records.ts';
import { fixture } from '../samples/fixture.ts';
import { flange } from '../samples/flange.ts';
import { runOnPart } from './commands.ts';
import { PartDocument } from './PartDocument.ts';

type Known = Map<number | undefined, unknown>;
const byId = (records: readonly { ID?: number | undefined }[] = []): Known =>
  new Map(records.map(record => [record.ID, record]));

const byName = (records: readonly Plain<'VariableData'>[] = []) =>
  new Map(records.map(record => [record.VariableName ?? '', record]));

/** What a client keeps: it takes a load whole and follows every change. */
class Mirror {
  readonly elements: Known;
  readonly entities: Known;
  readonly features: Known;
  readonly variables: Map<string, Plain<'VariableData'>>;
  sketch: Known = new Map();

  constructor(load: Plain<'AssemblyPartData'>) {
    this.elements = byId(load.Elements);
    this.entities = byId(load.Entities);
    this.features = byId(load.FeatureDatas?.map(record => ({ ...record, Opt: '' })));
    this.variables = byName(load.Variables);
  }

  follow({ Mode, SketchWorkState, Data }: PlainMessage): void {
    if (Mode === 'init') return;
    const change = Data as Plain<'IncrementalData'>;
    if (!SketchWorkState) this.sketch = new Map();
    const shown = SketchWorkState ? this.sketch : this.elements;
    for (const id of Array.from(change.DelElements ?? [])) {
      this.sketch.delete(id);
      this.elements.delete(id);
    }
    if (!SketchWorkState) for (const id of Array.from(change.DelEntities ?? [])) this.entities.delete(id);
    for (const [id, record] of byId([...(change.AddElements ?? []), ...(change.ModElements ?? [])]))
      shown.set(id, record);
    for (const [id, record] of byId([...(change.AddEntities ?? []), ...(change.ModEntities ?? [])]))
      this.entities.set(id, record);
    for (const { VariableName = '' } of [...(change.DelVariables ?? []), ...(change.ModVariables ?? [])])
      this.variables.delete(VariableName);
    for (const record of change.AddVariables ?? []) this.variables.set(record.VariableName ?? '', record);
    for (const { NewName = '', ...record } of change.ModVariables ?? [])
      this.variables.set(NewName, { ...record, VariableName: NewName });
    for (const record of change.FeatureDatas ?? [])
      if (record.Opt === 'Delete') this.features.delete(record.ID);
      else this.features.set(record.ID, { ...record, Opt: '' });
  }
}

const command = (Type: string, Hid = 0, config?: object): KernelCommand => ({
  Type,
  Hid,
  Config: config ? JSON.stringify(config) : null,
  FeatureUUID: '',
});

const point = (x: number, y: number) => ({ x, y, z: 0 });

it('tells changes that lead to what a fresh load brings', () => {
  const document = new PartDocument(fixture);
  const entity = (key: string) => document.content.entities.get(document.idOf(key));
  const feature = (key: string) => document.state.features.find(known => known.key === key)?.id;
  const last = () => document.state.features.at(-1)?.id;

  const drawn = (at: number) => document.state.open?.sketch.curves[at]?.id;

  const changed = command('getSketchData', 0, { Type: 2 });
  const newSketch = [
    command('setWorkPlane', 0, { PlaneType: 'Plane', WPOnFace: 1, WPFaceId: entity('XY')?.ID }),
    command('newSketch'),
    command('getSketchData', 0, { Type: 0 }),
  ];
  const circle = [command('createCircle', 0, { CenterPnt: point(0, 0), CirclePnt: point(5, 0) }), changed];
  const line = [command('createLine', 0, { StartPnt: point(0, 0), EndPnt: point(9, 9) }), changed];
  const lift = () => ({
    MoveFaces: [entity('stud')?.TopoData?.Faces?.at(-1)?.ID],
    TransformMatrix: [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 3, 0],
  });

  const curves = () =>
    [...mirror.sketch.values()].filter(element => (element as { T: number }).T === 8).length;

  const create = (VariableName: string, Expression: number) =>
    command('createVariable', 0, { VariableName, Expression });
  const assign = (VariableName: string, Expression: string | number, NewName?: string) =>
    command('assignVariable', 0, { VariableName, Expression, NewName });

  /** A step may leave a sketch open with some curves in it. */
  const steps: [string, () => KernelCommand[], number?][] = [
    ['suppress the thread', () => [command('suppressFeature', feature('thread'))]],
    ['hide the plate', () => [command('setEntityVisible', 0, { EntityIds: ['plate'], IsVisible: 0 })]],
    ['roll back', () => [command('rollBack', feature('axis'))]],
    ['undo', () => [command('undo')]],
    ['undo', () => [command('undo')]],
    ['redo', () => [command('redo')]],
    ['open a sketch', () => newSketch, 0],
    ['draw a circle', () => circle, 1],
    ['draw a line', () => line, 2],
    [
      'mirror the circle',
      () => [command('mirror2d', 0, { EdgeIds: [drawn(0)], AxisId: drawn(1) }), changed],
      3,
    ],
    ['undo the mirror', () => [command('undo')], 2],
    ['undo the line', () => [command('undo')], 1],
    ['redo the line', () => [command('redo')], 2],
    ['close the sketch', () => [command('exitSketch')]],
    ['undo opens it again', () => [command('undo')], 2],
    ['redo closes it', () => [command('redo')]],
    ['edit the sketch', () => [command('initSketch', last())], 0],
    ['ask for its curves', () => [command('getSketchData', 0, { Type: 0 })], 2],
    ['draw a circle', () => circle, 3],
    ['close it', () => [command('editSketch', last())]],
    ['undo opens it again', () => [command('undo')], 3],
    ['delete a curve', () => [command('delElements', 0, { ElementIds: [drawn(0)] }), changed], 2],
    ['undo that', () => [command('undo')], 3],
    ['close it', () => [command('editSketch', last())]],
    ['move the top of the stud', () => [command('createMoveFace', 0, lift())]],
    ['add a plane', () => [command('createDatumPlane', 0, { FaceId: entity('XY')?.ID, Distance: 30 })]],
    ['shift it', () => [command('editDatumPlane', last(), { FaceId: entity('XY')?.ID, Distance: 35 })]],
    ['delete the cover', () => [command('deleteFeature', feature('cover'))]],
    ['bring the thread back', () => [command('unsuppressFeature', feature('thread'))]],
    ['make the plate as thick as a new variable', () => [create('wall', 9), assign('height', 'wall')]],
    ['name that differently', () => [assign('wall', 7, 'thickness')]],
    ['undo that', () => [command('undo')]],
    [
      'let the plate go its own way',
      () => [assign('height', 12), command('deleteVariable', 0, { VariableName: 'wall' })],
    ],
    ['open a sketch', () => newSketch, 0],
    ['draw a circle', () => circle, 1],
    ['undo the circle', () => [command('undo')], 0],
    ['undo the sketch', () => [command('undo')]],
    ['undo what came before it', () => [command('undo')]],
    ['redo that', () => [command('redo')]],
    ['redo the sketch', () => [command('redo')], 0],
    ['redo the circle', () => [command('redo')], 1],
    ['close it', () => [command('exitSketch')]],
    ['open a sketch', () => newSketch, 0],
    ['close it empty', () => [command('exitSketch')]],
  ];

  const mirror = new Mirror(document.load().Data as Plain<'AssemblyPartData'>);
  for (const [title, list, open] of steps) {
    const answer = runOnPart(document, list());
    expect([title, answer.Status ?? 0, answer.Error]).toEqual([title, 0, undefined]);
    mirror.follow(answer);
    expect([title, curves()]).toEqual([title, open ?? 0]);
    if (open !== undefined) continue;
    const { elements, entities, features, variables } = document.content;
    expect(mirror.elements, title).toEqual(elements);
    expect(mirror.entities, title).toEqual(entities);
    expect(mirror.variables, title).toEqual(byName(variables));
    expect(mirror.features, title).toEqual(byId(features.map(record => ({ ...record, Opt: '' }))));
  }
});

it('loses nothing of a sketch in which the client was loaded anew', () => {
  const document = new PartDocument(fixture);
  const plane = command('setWorkPlane', 0, {
    PlaneType: 'Plane',
    WPOnFace: 1,
    WPFaceId: document.idOf('XY'),
  });
  const circle = command('createCircle', 0, { CenterPnt: point(0, 0), CirclePnt: point(5, 0) });
  runOnPart(document, [plane, command('newSketch'), circle]);
  const mirror = new Mirror(document.load().Data as Plain<'AssemblyPartData'>);
  for (const list of [[plane, command('newSketch'), circle], [command('exitSketch')]])
    mirror.follow(runOnPart(document, list));
  const { elements, features } = document.content;
  expect(mirror.elements).toEqual(elements);
  expect([mirror.features.size, document.state.features.filter(({ sketch }) => sketch).length]).toEqual([
    features.length,
    3,
  ]);
});

it.each([
  ['stays', 20],
  ['is taken back', 14],
])('tells everybody what has waited for the end of a sketch, also who comes meanwhile: it %s', (_, last) => {
  const document = new PartDocument(fixture);
  const open = () => new Mirror(document.load().Data as Plain<'AssemblyPartData'>);
  const plane = { PlaneType: 'Plane', WPOnFace: 1, WPFaceId: document.idOf('XY') };
  const assign = (Expression: number) => command('assignVariable', 0, { VariableName: 'height', Expression });
  const mirrors = [open()];
  const run = (...list: KernelCommand[]) => {
    const answer = runOnPart(document, list);
    for (const mirror of mirrors) mirror.follow(answer);
  };
  run(command('setWorkPlane', 0, plane), command('newSketch'));
  run(assign(20));
  expect(document.whole.Mode).toBe('loadDoc');
  expect(document.load('other').SketchWorkState).toBe(false);
  mirrors.push(open());
  run(assign(last));
  run(command('exitSketch'));
  for (const { elements } of mirrors) expect(elements).toEqual(document.content.elements);
});

it('keeps the sketches of two users apart and tells a third what comes of them', () => {
  const document = new PartDocument(fixture);
  const third = new Mirror(document.load().Data as Plain<'AssemblyPartData'>);
  const run = (user: string, ...list: KernelCommand[]) => {
    const answer = runOnPart(document, list, user);
    const told = answer.Status ? undefined : document.told(answer, 'third');
    if (told) third.follow(told);
    return answer;
  };
  const plane = { PlaneType: 'Plane', WPOnFace: 1, WPFaceId: document.idOf('XY') };
  const circle = command('createCircle', 0, { CenterPnt: point(0, 0), CirclePnt: point(5, 0) });
  const line = command('createLine', 0, { StartPnt: point(0, 0), EndPnt: point(9, 9) });
  for (const user of ['first', 'second']) run(user, command('setWorkPlane', 0, plane), command('newSketch'));
  run('first', circle);
  run('first', command('createVariable', 0, { VariableName: 'wall', Expression: 'sqrt(height*2 + 4)/-2' }));
  run('second', line);
  run('first', line);
  run('second', command('exitSketch'));
  run('first', command('undo'));
  expect(run('first', command('redo'))).toMatchObject({ Status: 0, SketchWorkState: true });
  run('first', command('undo'));
  run('first', command('exitSketch'));

  const sketches = document.state.features.slice(-2);
  expect(sketches.map(({ name, sketch }) => [name, sketch?.curves.map(({ kind }) => kind)])).toEqual([
    ['草图3', ['line']],
    ['草图2', ['circle']],
  ]);
  expect(third.elements).toEqual(document.content.elements);
  expect(third.features.size).toBe(document.content.features.length);
  expect(third.variables).toEqual(byName(document.content.variables));
  expect(third.variables.get('wall')?.SystemValue).toBeCloseTo(-Math.sqrt(32) / 2);

  const edit = command('initSketch', sketches[0]?.id);
  expect([run('first', edit).Status ?? 0, run('second', edit).Status]).toEqual([0, 1]);
});

it('leaves a sketch to whoever has it open, though somebody else moves the face under it', () => {
  const document = new PartDocument(fixture);
  const third = new Mirror(document.load().Data as Plain<'AssemblyPartData'>);
  const run = (user: string, ...list: KernelCommand[]) => {
    const answer = runOnPart(document, list, user);
    const told = document.told(answer, 'third');
    if (told) third.follow(told);
    return answer;
  };
  const top = document.content.entities.get(document.idOf('stud'))?.TopoData?.Faces?.at(-1)?.ID;
  const line = command('createLine', 0, { StartPnt: point(0, 0), EndPnt: point(9, 9) });
  run('own', command('setWorkPlane', 0, { PlaneType: 'Plane', WPFaceId: top }), command('newSketch'), line);
  run('own', command('exitSketch'));
  const { id = 0, key = '' } = document.state.features.at(-1) ?? {};
  run('own', command('initSketch', id));
  run('own', line);
  const up = [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 5, 0];
  const moved = run('other', command('createMoveFace', 0, { MoveFaces: [top], TransformMatrix: up }));
  const piecesIn = (answer: PlainMessage = {}) => {
    const { ModElements = [], ModEntities = [] } = answer.Data as Plain<'IncrementalData'>;
    return [...ModElements, ...ModEntities].filter(({ FID }) => FID === id).length;
  };
  expect([piecesIn(moved), piecesIn(document.told(moved, 'own'))]).toEqual([2, 0]);
  // His client has the first line and the sketch itself where they were.
  expect(piecesIn(run('own', command('editSketch', id)))).toBe(2);
  expect(document.content.entities.get(document.idOf(key))?.Matrix?.[10]).toBe(67);
  expect(third.elements).toEqual(document.content.elements);
});

it('brings a user who is back in his sketch nothing that he has deleted there', () => {
  const document = new PartDocument(fixture);
  const id = document.idOfFeature('outline');
  const { sketch } = document.state.features.find(feature => feature.id === id) ?? {};
  const run = (user: string, ...list: KernelCommand[]) => runOnPart(document, list, user);
  run('own', command('initSketch', id));
  run('own', command('delElements', 0, { ElementIds: [sketch?.curves[0]?.id] }));
  run('own', command('editSketch', id));
  run('own', command('undo'));
  const hidden = run('other', command('setEntityVisible', 0, { EntityIds: ['plate'], IsVisible: 0 }));
  const added = (answer: PlainMessage = {}) => (answer.Data as Plain<'IncrementalData'>).AddElements?.length;
  // The others see the sketch again as it was before.
  expect([added(hidden), added(document.told(hidden, 'own'))]).toEqual([1, 0]);
});

it('leads back into a finished sketch only the user who takes it back, and the others see it go', () => {
  const document = new PartDocument(fixture);
  const other = new Mirror(document.load().Data as Plain<'AssemblyPartData'>);
  const seen = () => [new Map(other.elements), other.features.size];
  const before = seen();
  const run = (...list: KernelCommand[]) => {
    const answer = runOnPart(document, list, 'own');
    const told = document.told(answer, 'other');
    if (told) other.follow(told);
    return [answer.SketchWorkState, told?.SketchWorkState, told?.Mode];
  };
  const plane = { PlaneType: 'Plane', WPOnFace: 1, WPFaceId: document.idOf('XY') };
  const line = command('createLine', 0, { StartPnt: point(0, 0), EndPnt: point(9, 9) });
  run(command('setWorkPlane', 0, plane), command('newSketch'), line);
  run(command('exitSketch'));
  const whole = seen();
  expect(whole).not.toEqual(before);
  expect(run(command('undo'))).toEqual([true, false, 'attribute']);
  expect(seen()).toEqual(before);
  run(command('redo'));
  expect(seen()).toEqual(whole);
});

it('takes nobody back into a sketch that somebody else is editing', () => {
  const document = new PartDocument(fixture);
  const plane = { PlaneType: 'Plane', WPOnFace: 1, WPFaceId: document.idOf('XY') };
  const line = command('createLine', 0, { StartPnt: point(0, 0), EndPnt: point(9, 9) });
  const hole = command('createCircle', 0, { CenterPnt: point(4, 0), CirclePnt: point(5, 0) });
  runOnPart(document, [command('setWorkPlane', 0, plane), command('newSketch'), line], 'own');
  runOnPart(document, [command('exitSketch')], 'own');
  const id = document.state.features.at(-1)?.id;
  runOnPart(document, [command('initSketch', id), hole], 'other');
  expect(runOnPart(document, [command('undo')], 'own').Status).toBe(1);
  runOnPart(document, [command('editSketch', id)], 'other');
  expect(document.state.features.at(-1)?.sketch?.curves.map(({ kind }) => kind)).toEqual(['line', 'circle']);

  // Nor does it come back for all while one is in it again.
  expect(runOnPart(document, [command('undo')], 'other').SketchWorkState).toBe(true);
  expect(runOnPart(document, [command('redo')], 'own').Status).toBe(1);
  expect(runOnPart(document, [command('redo')], 'other').SketchWorkState).toBe(false);

  // Nor does anybody come back into it as it was before somebody else has changed or deleted it.
  const change = [command('initSketch', id), hole, command('editSketch', id)];
  for (const list of [change, [command('deleteFeature', id)]]) {
    runOnPart(document, [command('initSketch', id)], 'own');
    runOnPart(document, [command('undo')], 'own');
    runOnPart(document, list, 'other');
    expect(runOnPart(document, [command('redo')], 'own').Status).toBe(1);
  }
});

it('keeps whatever somebody has finished and each sketch to one user, however two undo and redo', () => {
  const document = new PartDocument(fixture);
  const plane = { PlaneType: 'Plane', WPOnFace: 1, WPFaceId: document.idOf('XY') };
  const line = command('createLine', 0, { StartPnt: point(0, 0), EndPnt: point(9, 9) });
  const begin = [command('setWorkPlane', 0, plane), command('newSketch')];
  const [undo, redo, close] = [command('undo'), command('redo'), command('exitSketch')];
  const run = (user: string, ...list: KernelCommand[]) => runOnPart(document, list, user).Status ?? 0;
  const sketches = () => document.history.shared.features.flatMap(({ sketch, name }) => (sketch ? name : []));
  const lines = () => document.history.shared.features.at(-1)?.sketch?.curves.length;

  // Another begins one while a new one is taken back.
  run('own', ...begin, line);
  run('own', undo);
  run('other', ...begin, line);
  run('own', redo);
  run('own', close);
  const ended = runOnPart(document, [close], 'other').Data as Plain<'IncrementalData'>;
  // Clients take a name only with what is added.
  expect(ended.FeatureDatas?.[0]).toMatchObject({ Opt: 'Add', Name: '草图3' });
  expect(sketches()).toEqual(['草图1', '草图2', '草图3']);

  // The client is loaded anew and opens the sketch again in which its user still is.
  const open = command('initSketch', document.state.features.at(-1)?.id);
  for (const list of [open, line, open]) run('own', list);
  expect([run('other', undo), lines()]).toEqual([1, 2]);
  run('own', close);

  // A sketch that is made again from its beginning has been finished and deleted meanwhile.
  run('own', ...begin);
  run('own', line);
  run('own', close);
  const id = document.state.features.at(-1)?.id;
  for (let i = 0; i < 3; i += 1) run('own', undo);
  run('other', redo);
  run('other', command('deleteFeature', id));
  expect([run('own', redo), run('other', undo)]).toEqual([0, 1]);
  run('own', close);

  // One who has taken back a new sketch and the step before it, makes both again and leaves.
  run('own', command('createDatumPlane', 0, { FaceId: plane.WPFaceId, Distance: 9 }));
  run('own', ...begin);
  for (const step of [undo, undo, redo, redo, close]) run('own', step);
  for (const step of [undo, redo]) run('other', step);
  expect(document.history.sketchers).toEqual([]);
});

it('shows nobody what is taken back in a finished sketch, though somebody else begins one meanwhile', () => {
  const document = new PartDocument(fixture);
  const third = new Mirror(document.load().Data as Plain<'AssemblyPartData'>);
  const plane = { PlaneType: 'Plane', WPOnFace: 1, WPFaceId: document.idOf('XY') };
  const line = command('createLine', 0, { StartPnt: point(0, 0), EndPnt: point(9, 9) });
  const begin = [command('setWorkPlane', 0, plane), command('newSketch')];
  /** All hear of it. */
  const runForAll = (...list: KernelCommand[]) => {
    const told = document.told(runOnPart(document, list, 'own'), 'third');
    if (told) third.follow(told);
  };
  runOnPart(document, [...begin, line], 'own');
  runForAll(command('exitSketch'));
  for (const next of [command('initSketch', document.state.features.at(-1)?.id), line])
    runOnPart(document, [next], 'own');
  runForAll(command('editSketch'));
  runForAll(command('undo'));
  runOnPart(document, [command('undo')], 'own');
  runOnPart(document, begin, 'other');
  runForAll(command('editSketch'));
  expect(third.elements).toEqual(document.content.elements);
});

it('leads nobody else into a new sketch whose beginning its user takes back and makes again', () => {
  const document = new PartDocument(flange);
  const plane = { PlaneType: 'Plane', WPOnFace: 1, WPFaceId: document.idOf('XY') };
  runOnPart(document, [command('setWorkPlane', 0, plane), command('newSketch')], 'own');
  runOnPart(document, [command('undo')], 'own');
  runOnPart(document, [command('createDatumPlane', 0, { FaceId: plane.WPFaceId, Distance: 9 })], 'other');
  const redone = runOnPart(document, [command('redo')], 'own');
  expect(redone).toMatchObject({ Status: 0, SketchWorkState: true });
  expect(document.told(redone, 'other')).toBeUndefined();
});

it('shows previews of every kind and changes nothing by them', () => {
  const document = new PartDocument(flange);
  const [face] = document.content.entities.get(document.idOf('disc'))?.TopoData?.Faces ?? [];
  const FaceId = document.idOf('XY');
  const preview = (name: string, config: object) => {
    const { Mode, EntityType, Data } = runOnPart(document, [command(name, 0, config)]);
    return [Mode, EntityType, Data?.kind];
  };
  const Matrix = [1, 0, 0, 0, 1, 0, 0, 0, 1, 5, 0, 0];
  const picks = { FirstPickPnt: point(0, 0), SecondPickPnt: point(9, 0), DimPosition: point(4, 5) };
  const before = document.state;
  expect([
    preview('previewMoveFace', { MoveFaces: [face?.ID], TransformMatrix: Matrix }),
    preview('previewDatumPlane', { FaceId, Distance: 10 }),
    preview('previewMeasuredDimension', picks),
  ]).toEqual([
    ['preview', 4, 'SerializePreviewData'],
    ['preview', 10, 'DatumPreviewData'],
    ['preview', 27, 'SketchPreviewData'],
  ]);
  expect(document.state).toBe(before);
});

it('renames and deletes a body that is named by its topology id', () => {
  const document = new PartDocument(fixture);
  const names = () =>
    [...document.content.entities.values()].flatMap(({ Name, TID }) => (TID === 'plate' ? Name : []));
  runOnPart(document, [command('renameEntity', 0, { EntityId: 'plate', Name: '底板' })]);
  expect(names()).toEqual(['底板']);
  runOnPart(document, [command('deleteEntity', 0, { EntityIds: ['plate'] })]);
  expect(names()).toEqual([]);
});

it('refuses what can not be done and changes nothing', () => {
  const document = new PartDocument(flange);
  const before = document.state;
  for (const list of [
    [command('deleteFeature', 1)],
    [command('deleteEntity', 0, { EntityIds: ['noSuchBody'] })],
    [command('createDatumPlane', 0, { FaceId: document.idOf('XY'), Distance: '5' })],
    [command('rollForward'), command('noSuchCommand')],
    [command('undo')],
  ])
    expect(runOnPart(document, list)).toMatchObject({
      Status: 1,
      Error: { Description: expect.any(String) },
    });
  expect(document.state).toBe(before);
});
