// The tools on what is drawn already, with the local service's kernel. What is selected before a tool begins is picked.
import { Vector3 } from 'three';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { toolbarController } from '../../commands/toolbarController.ts';
import type { ToolName } from '../../commands/toolTable.ts';
import { emptyWorkspace } from '../../model/testPart.ts';
import { ElementType, GeomType } from '../../scene/enums.ts';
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
const createElement = () => ({ style: {}, setAttribute() {}, addEventListener() {}, remove() {} });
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

const curves = () =>
  sketchManager.elementList.flatMap(({ type, params }) =>
    type === ElementType.CURVE ? `${params.type === GeomType.LINE ? 'line' : `R${params.radius}`}` : [],
  );

describe('debug', () => {
  it('x', async () => {
    const [a, b] = [await line([0, 0], [50, 0]), await line([0, 0], [0, 4])];
    console.log(a, b, curves());
    begin('Fillet2d', a, b);
    await until(() => expect(sketchManager.previewElementList).toHaveLength(1));
    begin('Line');
    await until(() => expect(curves()).toHaveLength(3));
    console.log(curves());
  });
});
