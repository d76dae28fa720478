import { expect, it } from 'vitest';
import { runOnPart } from '../part/commands.ts';
import { PartDocument } from '../part/PartDocument.ts';
import { fixture } from '../samples/fixture.ts';
import { at, command, measured, SketchClient } from '../sketching/testClient.ts';
import { lengthOf } from '../sketchShapes/shapes.ts';

function assign(document: PartDocument, Type: string, VariableName: string, Expression: string) {
  const Config = JSON.stringify({ VariableName, Expression });
  const { Status } = runOnPart(document, [{ Type, Hid: 0, Config, FeatureUUID: '' }]);
  const variable = document.state.variables.find(known => known.VariableName === VariableName);
  return [Status, variable?.SystemValue];
}

it('works out variables that are made of each other, each once', () => {
  const document = new PartDocument(fixture);
  expect(assign(document, 'createVariable', 'a0', '0.5')).toEqual([0, 0.5]);
  for (let i = 1; i <= 40; i += 1)
    assign(
      document,
      'createVariable',
      `a${i}`,
      `a${i - 1} - (-a${i - 1}) + sin(30)*-a${i - 1} - a${i - 1}/2`,
    );
  // Nobody would see an undo of that.
  expect(document.history.steps.UndoStepNum).toBe(0);
  expect(assign(document, 'assignVariable', 'a0', '-2')).toEqual([0, -2]);
  expect(document.state.variables.at(-1)).toMatchObject({ VariableName: 'a40', SystemValue: -2 });
  // A variable can't be made of itself.
  expect(assign(document, 'assignVariable', 'a0', 'a40*0')).toEqual([1, -2]);
});

it('takes no variable from a sketch when somebody takes back what he did before it came', () => {
  const document = new PartDocument(fixture);
  const run = (user: string, ...list: Parameters<typeof runOnPart>[1]) =>
    expect(runOnPart(document, list, user)).toMatchObject({ Status: 0 });
  const plane = { PlaneType: 'Plane', WPOnFace: 1, WPFaceId: document.idOf('XY') };
  run('other', command('setEntityVisible', { EntityIds: ['plate'], IsVisible: 0 }));
  run('other', command('assignVariable', { VariableName: 'height', Expression: '20' }));
  run('own', command('setWorkPlane', plane), command('newSketch'));
  run('own', command('createVariable', { VariableName: 'wall', Expression: 'height/2' }));
  for (const [way, hidden, wall] of [
    ['undo', 1, 7],
    ['undo', 0, 7],
    ['redo', 1, 7],
    ['redo', 1, 10],
  ] as const) {
    run('other', command(way));
    const { shown, variables } = document.state;
    expect([shown.size, variables.at(-1)]).toMatchObject([
      hidden,
      { VariableName: 'wall', SystemValue: wall },
    ]);
  }
});

it('leaves a sketch as large as it is when the variable goes that has made it so', () => {
  const client = new SketchClient();
  client.send(command('createVariable', { VariableName: 'wide', Expression: '10' }));
  const [line] = client.change('createLine', { StartPnt: at(0, 0), EndPnt: at(15, 0) });
  client.change('createDimension', {
    ...measured([line]),
    DimPosition: at(5, 5),
    Direction: 3,
    Type: 0,
    ChangeDimVal: 1,
    DimVal: { variableValue: 10, variableName: 'wide' },
  });
  client.send(command('exitSketch'));
  client.send(command('assignVariable', { VariableName: 'wide', Expression: '20' }));
  client.send(command('deleteVariable', { VariableName: 'wide' }));
  const { features } = client.document.state;
  const sketch = client.document.content.sketches.get(features.at(-1)?.id ?? 0);
  expect(sketch?.curves.map(lengthOf)).toEqual([expect.closeTo(20, 5)]);
});
