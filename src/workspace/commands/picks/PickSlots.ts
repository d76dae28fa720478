// What the user picks for a command. Each slot takes elements of its kind; taps in the model go to the active one.
import { eventBus } from '../../../common/eventBus.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { featureManager } from '../../model/features/featureManager.ts';
import { scene } from '../../scene/currentScene.ts';
import type { ElementType } from '../../scene/enums.ts';
import { claimGestures } from '../../scene/gestures/canvasGestures.ts';
import type { GestureEvent } from '../../scene/gestures/GestureTaker.ts';
import { elementOf, resolvePickingIntersect } from '../../scene/picking/PickResolver.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { inOneStep } from '../../scene/registry/oneStep.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import type { RayHit } from '../../scene/types.ts';
import type { ElementInfo } from '../elementInfo/ElementInfo.ts';
import type { Picked } from '../elementInfo/sharedInfo.ts';
import { runningCommand } from '../runningCommand.ts';
import { addAxisInfo, addInfo } from './addInfo.ts';
import { elementsOf } from './highlight.ts';

/** Makes the info of an element that the slot takes. What was selected before the command comes without a hit. */
export type FilterRule = (element: Picked, hit?: RayHit) => ElementInfo | undefined;

export interface Slot {
  title: string;
  /** One line, or two points. `maxCount` doesn't count then. */
  isAxis?: boolean;
  maxCount?: number;
  /** What a tap can hit. */
  pickPriority: readonly ElementType[];
  filterRules: readonly FilterRule[];
}

type Infos = readonly ElementInfo[];

interface State<Name extends string> {
  active: Name | null;
  picked: Readonly<Record<Name, Infos>>;
}

export class PickSlots<Name extends string> extends LiveState<State<Name>> {
  readonly slots: Readonly<Record<Name, Slot>>;

  /** Takes picks until the running command ends. The first slot is active. */
  constructor(slots: Readonly<Record<Name, Slot>>) {
    const names = Object.keys(slots) as Name[];
    const picked = Object.fromEntries(names.map(name => [name, []])) as unknown as Record<Name, Infos>;
    super({ active: names[0] ?? null, picked });
    this.slots = slots;
    runningCommand.whileRunning(claimGestures('tool', { tap: this.tap }));
    runningCommand.whileRunning(eventBus.on('parseFinish', () => this.dropGone()));
  }

  activate(name: Name | null): void {
    this.set({ active: name });
  }

  /** Fills the active slot with what was selected before the command began, unless that edits a feature. */
  takeSelection(): void {
    if (featureManager.featureInEdit) return;
    const { active } = this.state;
    if (!active) return;
    const { pickPriority, maxCount } = this.slots[active];
    const fitting = selectionManager.selectedElements.filter(({ type }) => pickPriority.includes(type));
    for (const element of fitting.slice(0, maxCount)) this.take(element);
    this.show();
  }

  /** Shows what an edited feature was made of. */
  fill(name: Name, elements: readonly Picked[]): void {
    this.activate(name);
    this.put(name, []);
    for (const element of elements) this.take(element);
    this.show();
  }

  /** Tells whether a slot waits for taps. */
  private readonly tap = (event: GestureEvent): boolean => {
    const { active } = this.state;
    if (!active) return false;
    const { elementObj3dList, tempObj3dList } = elementManager;
    const hits = scene?.calcIntersections([...elementObj3dList, ...tempObj3dList], event) ?? [];
    const hit = resolvePickingIntersect(hits, this.slots[active].pickPriority);
    const element = hit && elementOf(hit);
    if (element) this.take(element, hit);
    this.show();
    return true;
  };

  remove(name: Name, info: ElementInfo): void {
    this.put(
      name,
      this.state.picked[name].filter(other => other !== info),
    );
    this.show();
  }

  /** Shows again what was picked at an earlier moment. */
  restore(picked: State<Name>['picked']): void {
    if (picked !== this.state.picked) this.set({ picked });
    this.dropGone();
    this.show();
  }

  private take(element: Picked, hit?: RayHit): void {
    const { active, picked } = this.state;
    if (!active) return;
    const { filterRules, isAxis, maxCount = 100 } = this.slots[active];
    let infos = picked[active];
    for (const rule of filterRules) {
      const info = rule(element, hit);
      if (info) infos = isAxis ? addAxisInfo(infos, info) : addInfo(infos, info, maxCount);
    }
    this.put(active, infos);
  }

  private put(name: Name, infos: Infos): void {
    if (infos !== this.state.picked[name]) this.set({ picked: { ...this.state.picked, [name]: infos } });
  }

  /** A co-editor or an undo may take away what was picked. */
  private dropGone(): void {
    const isThere = (info: ElementInfo) => info.instanceId !== undefined || elementsOf(info).length > 0;
    for (const [name, infos] of Object.entries<Infos>(this.state.picked))
      if (!infos.every(isThere)) this.put(name as Name, infos.filter(isThere));
  }

  /** The selection shows what the slots hold. */
  private show(): void {
    const infos = Object.values<Infos>(this.state.picked).flat();
    inOneStep(() => {
      selectionManager.clearSelections();
      selectionManager.addMultipleSelectElements(infos.flatMap(elementsOf));
    });
    scene?.render();
  }
}
