import { beforeEach, expect, it, onTestFinished } from 'vitest';
import { Kernel } from '../../../../service/model/kernel.ts';
import { eventBus } from '../../../common/eventBus.ts';
import { DocumentLoader } from '../../model/DocumentLoader.ts';
import { emptyWorkspace, received } from '../../model/testPart.ts';
import { ElementType } from '../../scene/enums.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { makeElementInfo } from '../elementInfo/commandElementInfoBuilder.ts';
import type { ElementInfo } from '../elementInfo/ElementInfo.ts';
import { runningCommand } from '../runningCommand.ts';
import { addAxisInfo, addInfo } from './addInfo.ts';
import { PickSlots } from './PickSlots.ts';

beforeEach(() => {
  emptyWorkspace();
  DocumentLoader.parseModelData(received(new Kernel().document('fixture').load()));
});

const all = (type: ElementType) => elementManager.elementList.filter(element => element.type === type);

it('takes what was selected before and fits, and follows what the model loses', () => {
  const [edge, face, other] = [ElementType.EDGE, ElementType.FACE, ElementType.FACE].map(
    (type, i) => all(type)[i],
  ) as Element[];
  selectionManager.addMultipleSelectElements([edge, face, other]);
  runningCommand.begin('MoveFace');
  onTestFinished(() => runningCommand.end());
  const picks = new PickSlots({
    faces: { title: '移动的面', pickPriority: [ElementType.FACE], filterRules: [makeElementInfo] },
  });
  picks.takeSelection();
  const ids = () => picks.state.picked.faces.map(({ id }) => id);
  expect(ids()).toEqual([face?.id, other?.id]);
  expect(selectionManager.selectedElements).toEqual([face, other]);
  elementManager.removeElement(face?.id ?? '');
  eventBus.emit('parseFinish');
  expect(ids()).toEqual([other?.id]);
});

it('keeps one line or two points in an axis slot, and the latest pick in a full one', () => {
  const [a, b, c] = all(ElementType.VERTEX).map(makeElementInfo) as [ElementInfo, ElementInfo, ElementInfo];
  const edge = makeElementInfo(all(ElementType.EDGE)[0] as Element);
  const axisAfter = (...picked: ElementInfo[]) => picked.reduce(addAxisInfo, []);
  expect(axisAfter(a, b, b)).toEqual([a, b]);
  expect(axisAfter(a, b, c)).toEqual([a, c]);
  expect(axisAfter(a, b, edge, edge)).toEqual([edge]);
  expect(axisAfter(edge, a)).toEqual([a]);
  expect(addInfo([a, b], b, 2)).toEqual([a, b]);
  expect(addInfo([a, b], c, 2)).toEqual([a, c]);
});
