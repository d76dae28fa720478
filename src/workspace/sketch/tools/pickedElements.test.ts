// The tools on what is drawn already, with the local service's kernel. What is selected before a tool begins is picked.
import { Vector3 } from 'three';
import { beforeEach, expect, it, vi } from 'vitest';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { toolbarController } from '../../commands/toolbarController.ts';
import type { ToolName } from '../../commands/toolTable.ts';
import { emptyWorkspace } from '../../model/testPart.ts';
import { ElementType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { ElementId } from '../../scene/types.ts';
import { openSample } from '../../session/hub/testWorkspace.ts';
import { opening } from '../../session/opening.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { changeSketch } from '../kernel/sketchSteps.ts';
import { sketchService } from '../session/sketchService.ts';

vi.stubGlobal('cancelAnimationFrame', () => {});
// Handles come with a number that the user can tap.
const ownerDocument = { defaultView: { Element: class {} } };
const createElement = () => ({
  ...{ ownerDocument, style: {} },
  ...{ setAttribute() {}, addEventListener() {}, getContext: () => null },
});
vi.stubGlobal('document', { createElement, createElementNS: createElement });

beforeEach(async () => {
  const service = await signedInService();
  emptyWorkspace();
  await openSample(service);
  await until(() => expect(opening.state.loading).toBe(false));
  const plane = elementManager.elementList.find(({ type }) => type === ElementType.DATUMPLANE);
  await sketchService.newSketch({ kind: 'plane', id: plane?.id ?? 0 });
  expect(sketchService.active).toBe(true);
});

const at = ([x, y]: readonly [number, number]) => new Vector3(x, y).applyMatrix4(sketchManager.matrix);

async function line(from: readonly [number, number], to: readonly [number, number]): Promise<ElementId> {
  const [id = 0] = (await changeSketch([SketchCommands.createLine(at(from), at(to), [])])) ?? [];
  return id;
}

function begin(tool: ToolName, ...selected: ElementId[]): void {
  selectionManager.addMultipleSelectElements(selected.map(id => sketchManager.getElementById(id)));
  toolbarController.handleClick(toolbarController.getTool(tool));
}

/** The lengths of the lines and the radii of the arcs. */
const drawn = () =>
  sketchManager.elementList
    .flatMap(({ type, params: { startPoint, endPoint, radius } }) => {
      if (type !== ElementType.CURVE || !startPoint || !endPoint) return [];
      const length = new Vector3(...startPoint).distanceTo(new Vector3(...endPoint));
      return radius ? `R${radius.toFixed(1)}` : length.toFixed(1);
    })
    .sort();

const corner = async (short = 20) => [await line([0, 0], [50, 0]), await line([0, 0], [0, short])] as const;

it.each([
  ['Fillet2d', 20, ['10.0', '40.0', 'R10.0']],
  // The kernel has shown a smaller one than it was asked for.
  ['Fillet2d', 4, ['0.0', '46.0', 'R4.0']],
  ['ChamferDD2d', 20, ['10.0', '14.1', '40.0']],
  ['Offset2d', 20, ['10.0', '20.0', '40.0', '50.0']],
  ['Mirror2d', 20, ['20.0', '20.0', '50.0']],
] as const)('%s on a side of %d makes what it shows when the user goes on', async (tool, short, made) => {
  begin(tool, ...(await corner(short)));
  await until(() => expect(sketchManager.previewElementList).not.toHaveLength(0));
  begin('Line');
  await until(() => expect(drawn()).toEqual(made));
});

it('deletes all that is selected in one step', async () => {
  begin('DelElement', ...(await corner()));
  await until(() => expect(drawn()).toEqual([]));
  begin('Undo');
  await until(() => expect(drawn()).toEqual(['20.0', '50.0']));
});
