import { expect, it, onTestFinished } from 'vitest';
import { documentsOf } from '../../../../service/documents.ts';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import '../../joinRooms.ts';
import { loadProject } from '../../session/documents/openDocument.ts';
import { opening } from '../../session/opening.ts';
import { openWorkspace } from '../../session/openWorkspace.ts';
import { changeDocument } from '../changeDocument.ts';
import { runningCommand } from '../runningCommand.ts';
import { cacheVariableManager } from './cacheVariableManager.ts';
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
  const document = documentsOf(data, project).find(({ sample }) => sample === 'flange');
  onTestFinished(openWorkspace(document?.id ?? ''));
  await until(() => expect(opening.state.loading).toBe(false));
}

const send = (commands: ReturnType<typeof createVariable>) => changeDocument(commands, () => undefined);
const values = () =>
  variableManager.variableList.map(({ variableName, variableValue }) => [variableName, variableValue]);

it('follows the variables of the document, and undoes what an unconfirmed panel did to them', async () => {
  await open();
  const before = values();
  send(createVariable(depth));
  await until(() => expect(values()).toEqual([...before, ['深度', 12.5]]));

  cacheVariableManager.oldInfoList = [depth];
  send(editVariable({ ...depth, expression: '20', variableValue: 20 }));
  await until(() => expect(values()).toEqual([...before, ['深度', '20.00000']]));
  runningCommand.begin('Hole');
  await until(() => expect(values()).toEqual([...before, ['深度', '12.50000']]));

  send(deleteVariable(depth));
  await until(() => expect(values()).toEqual(before));
});
