import { existsSync } from 'node:fs';
import { expect, it } from 'vitest';
import '../screen/joinRooms.ts';
import { featureIcon } from './featureIcon.ts';
import { textOf } from './texts/textOf.ts';
import { toolbarController } from './toolbarController.ts';

const tools = [...toolbarController.toolUnitMap.values()];

it('names every tool to users, and shows a picture that is there', async () => {
  const labels = await Promise.all(tools.map(({ label }) => textOf(label)));
  expect(labels.filter(label => label.includes('.'))).toEqual([]);
  const pictures = tools.map(({ name }) => `public/images/${featureIcon(name)}`);
  expect(pictures.filter(picture => !existsSync(picture))).toEqual([]);
});

it.each([
  ['CmdMoveFace', 'MoveFace', '移动面'],
  ['CmdClippingPlanes', 'SectionalView', '剖视图'],
  ['CmdExtractShell', 'Shell', '抽壳'],
  ['CmdInsertDwgFile', 'InsertDwgFile', '插入Dwg'],
])('knows the tool of %s', async (cmdMode, name, label) => {
  const tool = toolbarController.getToolUnit(cmdMode);
  expect(tool?.name).toBe(name);
  expect(await textOf(tool?.label)).toBe(label);
});
