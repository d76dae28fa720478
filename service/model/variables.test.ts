import { expect, it } from 'vitest';
import { runOnPart } from './commands.ts';
import { PartDocument } from './PartDocument.ts';
import { fixture } from './samples/fixture.ts';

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
