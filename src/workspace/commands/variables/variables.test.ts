import { expect, it, onTestFinished } from 'vitest';
import { documentsOf } from '../../../../service/documents.ts';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import '../../screen/joinRooms.ts';
import { loadProject } from '../../session/documents/openDocument.ts';
import { openWorkspace } from '../../session/joining/openWorkspace.ts';
import { opening } from '../../session/opening.ts';
import { unanswered } from '../../session/unanswered.ts';
import { changeDocument } from '../changeDocument.ts';
import { finishWork } from '../finishWork.ts';
import { type AskedValue, textOf, valueEntry } from '../panel/valueEntry.ts';
import { runningCommand } from '../runningCommand.ts';
import { cacheVariableManager, heldExpression } from './cacheVariableManager.ts';
import { offeredVariables } from './offeredVariables.ts';
import { VariableCommands } from './VariableCommands.ts';
import { variableManager } from './variableManager.ts';

const { createVariable, editVariable, deleteVariable } = VariableCommands;

const depth = {
  variableName: '深度',
  expression: '12.5',
  variableValue: 12.5,
  systemValue: 12.5,
  variableType: 'Length',
  variableUnit: 'mm',
  variableDescription: '',
} as const;

async function open() {
  const { data } = await signedInService();
  const project = data.projects.find(({ ownerId }) => ownerId === '1')?.id ?? '';
  await loadProject(project);
  const document = documentsOf(data, project).find(({ model }) => model === 'flange');
  onTestFinished(openWorkspace(document?.id ?? ''));
  await until(() => expect(opening.state.phase).not.toBe('loading'));
  return data;
}

const label = { getBoundingClientRect: () => ({}) as DOMRect };
const send = (commands: ReturnType<typeof createVariable>) => changeDocument(commands, () => undefined);
const values = () =>
  variableManager.variableList.map(({ variableName, variableValue }) => [variableName, variableValue]);

it('follows the variables of the document', async () => {
  await open();
  const before = values();
  send(createVariable(depth));
  await until(() => expect(values()).toEqual([...before, ['深度', 12.5]]));

  send(editVariable({ ...depth, expression: '20', variableValue: 20 }));
  await until(() => expect(values()).toEqual([...before, ['深度', '20.00000']]));
  send(deleteVariable(depth));
  await until(() => expect(values()).toEqual(before));
});

it('keeps a typed expression as a variable: for good once it is confirmed, else until the next command', async () => {
  const data = await open();
  const before = values();
  const taken: unknown[] = [];
  async function type(text: string, variable = '', variables = true) {
    const accept = (...given: unknown[]) => taken.push(given);
    const asked: AskedValue = { title: '半径', value: 1, variable, variables, label, accept };
    valueEntry.ask(asked);
    valueEntry.answer(asked, text);
    return valueEntry.state.asked;
  }

  expect(await type('2*(3+4)')).toBeNull();
  expect(await type('expression0 / 2')).toBeNull();
  expect(taken).toEqual([
    [14, 'expression0'],
    [7, 'expression1'],
  ]);
  cacheVariableManager.saveCacheVariable();
  const recorded = () => data.savedChanges.map(({ operationTarget }) => operationTarget);
  await until(() =>
    expect(recorded().slice(-2)).toEqual(['expression0 = 2*(3+4)', 'expression1 = expression0 / 2']),
  );

  await type('20', 'expression0');
  await type('5*4', 'expression0');
  await type('expression2 - 11');
  // What was taken earlier stays: an undo leads back to it.
  expect(taken.slice(2)).toEqual([
    [20, ''],
    [20, 'expression2'],
    [9, 'expression3'],
  ]);
  // Nothing has the others now.
  const offered = () => offeredVariables().filter(({ variableName }) => heldExpression(variableName));
  expect(offered()).toMatchObject([{ variableName: 'expression3' }]);
  runningCommand.begin('Hole');
  await until(() => expect(values()).toEqual([...before, ['expression0', 14], ['expression1', 7]]));
  expect(offered()).toEqual([]);
  // Whoever leaves begins no other.
  await type('7*7');
  await finishWork();
  expect(values()).toHaveLength(before.length + 2);

  await type('expression0 / 4', '', false);
  expect(taken.at(-1)).toEqual([3.5, '']);

  // What can't be taken leaves the question open.
  for (const text of ['expression0 / 0', '3 - 4', '-1', 'width']) expect(await type(text)).not.toBeNull();
  expect(taken).toHaveLength(7);
});

it('undoes what a panel has changed in a variable, or records it once it is confirmed', async () => {
  const { savedChanges } = await open();
  await send(createVariable(depth));
  for (const [end, value] of [
    ['deleteCacheVariable', '12.50000'],
    ['saveCacheVariable', '20.00000'],
  ] as const) {
    cacheVariableManager.oldInfoList = [depth];
    await send(editVariable({ ...depth, expression: '20', variableValue: 20 }));
    cacheVariableManager[end]();
    await unanswered.settled();
    expect(values().at(-1)).toEqual(['深度', value]);
  }
  await until(() => expect(savedChanges.at(-1)?.operationTarget).toBe('new expression : 20; '));
});

it('keeps the sign of a value that is shown without it', async () => {
  await open();
  await send(createVariable({ ...depth, expression: '-12.5', variableValue: -12.5, systemValue: -12.5 }));
  const taken: unknown[] = [];
  async function type(variable: string, text?: string) {
    const accept = (...given: unknown[]) => taken.push(given);
    const asked: AskedValue = {
      title: '距离',
      value: 12,
      variable,
      label,
      accept,
      signed: true,
      isNegative: true,
    };
    valueEntry.ask(asked);
    valueEntry.answer(asked, text ?? textOf(asked));
    return textOf(asked);
  }
  expect([await type('', '6*2'), await type('expression0'), await type('深度')]).toEqual([
    '12',
    '6*2',
    '深度',
  ]);
  expect(taken).toEqual([
    [-12, 'expression0'],
    [-12, 'expression0'],
    [-12.5, '深度'],
  ]);
});
