import { eventBus } from '../../../common/eventBus.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import type { ElementInfo } from '../../commands/elementInfo/ElementInfo.ts';
import { makeAssElementInfo, makeElementInfo } from '../../commands/elementInfo/elementInfoBuilder.ts';
import { explainTap } from '../../commands/picks/refuseMesh.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { pickElement, pickedId } from '../../model/pickElement.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType } from '../../scene/enums.ts';
import { claimGestures } from '../../scene/gestures/canvasGestures.ts';
import type { GestureEvent } from '../../scene/gestures/GestureTaker.ts';
import { elementOf } from '../../scene/picking/elementOf.ts';
import { resolvePickingForSketch } from '../../scene/picking/PickResolver.ts';
import { Element } from '../../scene/registry/Element.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { ElementView } from '../../scene/types.ts';
import { KernelCommands } from '../../session/hub/KernelCommand.ts';
import { kernel } from '../../session/hub/kernel.ts';
import { userOptionManager } from '../units/userOptionManager.ts';
import { GuideLines } from './GuideLines.ts';
import type { Measures } from './quantities.ts';

const { FACE, DATUMPLANE, CURVE, EDGE, VERTEX, POINT, POINTONCURVE, ORIGINPOINT } = ElementType;
const measurable = [FACE, DATUMPLANE, CURVE, EDGE, VERTEX, POINT, POINTONCURVE, ORIGINPOINT];

interface State {
  /** What is measured, in the order of selection. */
  picked: readonly ElementInfo[];
  /** Undefined as long as the kernel hasn't answered. */
  measures?: Measures | undefined;
}

/** Measures what is selected, whenever that changes. Taps add to the selection. */
export class Measuring extends LiveState<State> {
  private readonly lines = new GuideLines();

  constructor() {
    super({ picked: [] });
    userOptionManager.getUserOption();
    const target = (event: GestureEvent) => drawnPoint(event)?.id ?? pickedId(event, measurable);
    runningCommand.whileRunning(claimGestures('tool', { tap: this.tap, target }));
    runningCommand.whileRunning(eventBus.on('selectElementsChanged', () => this.measure()));
    runningCommand.whileRunning(eventBus.on('modelChanged', () => this.followModel()));
    runningCommand.whileRunning(() => kernel.drop('measure'));
    runningCommand.whileRunning(
      userOptionManager.subscribe(() => this.lines.show(this.state.measures ?? {})),
    );
    this.measure();
  }

  private readonly tap = (event: GestureEvent): boolean => {
    const point = drawnPoint(event);
    const picked = point ? null : pickElement(event, measurable);
    if (point) selectionManager.toggleSelectElement(point);
    else if (picked) {
      const { instance, intersect } = picked;
      // A click on the middle of an edge may mean that point. It is measured as the edge.
      const element = Element.findElementRefofElement(picked.element);
      selectionManager.leaveWholes(element, instance);
      if (instance) selectionManager.addSelectInstanceElement(element, instance, intersect, true);
      else selectionManager.toggleSelectElement(element);
    } else {
      explainTap(event);
      selectionManager.clearSelections();
    }
    scene?.render();
    return true;
  };

  /** A co-editor or an undo may have changed the size of what is measured. */
  private followModel(): void {
    if (this.state.picked.length === 0) return;
    this.show(this.state.picked);
    this.measure();
  }

  private async measure(): Promise<void> {
    const isMeasurable = ({ type }: ElementView) => (measurable as readonly ElementType[]).includes(type);
    const selected = selectionManager.selectedElements.filter(isMeasurable);
    // A line may have been selected by its end before.
    const elements = [...new Set(selected.map(Element.findElementRefofElement))];
    const placed = selectionManager.selectedInstanceElements.filter(({ element }) => isMeasurable(element));
    const picked = [
      ...elements.map(makeElementInfo),
      ...placed.map(({ element, instance }) => makeAssElementInfo(element, instance.id)),
    ].filter(info => info !== undefined);
    // The last list and its figures stay until the answer is there, so that the panel doesn't flicker.
    if (picked.length === 0 || this.state.picked.length === 0) this.show(picked);
    const ids = [...elements, ...placed.map(({ element }) => element)].map(({ id }) => id);
    const instanceIds = [...elements.map(() => ''), ...placed.map(({ instance }) => instance.id)];
    const question = [KernelCommands.getMeasureInfo(ids, instanceIds)];
    const { outcome, reply } = await kernel.ask('measure', question);
    if (outcome !== 'dropped') this.show(picked, reply && measuresOf(reply));
  }

  private show(picked: readonly ElementInfo[], measures?: Measures): void {
    this.set({ picked, measures });
    this.lines.show(measures ?? {});
  }
}

/** The open sketch itself takes the taps on its curves, but leaves single points to the model behind them. */
function drawnPoint(event: GestureEvent): ElementView | null {
  const hits = scene?.calcIntersections(sketchManager.elementObj3dList, event) ?? [];
  const hit = resolvePickingForSketch(hits, [POINT]);
  return hit && elementOf(hit);
}

/** Empty where the kernel can't measure. */
const measuresOf = (reply: Message): Measures =>
  (ModelDataReader.getStatus(reply) !== -1 && ModelDataReader.getData<'MeasureInforData'>(reply)) || {};
