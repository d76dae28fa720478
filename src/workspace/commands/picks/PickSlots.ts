// What the user picks for a command. Each slot takes elements of its kind; taps in the model go to the active one.
import type { Vector3 } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { say } from '../../../common/notice.ts';
import { featureManager } from '../../model/features/featureManager.ts';
import { pickElement, pickedId } from '../../model/pickElement.ts';
import { scene } from '../../scene/currentScene.ts';
import type { ElementType } from '../../scene/enums.ts';
import { claimGestures } from '../../scene/gestures/canvasGestures.ts';
import type { GestureEvent } from '../../scene/gestures/GestureTaker.ts';
import { inOneStep } from '../../scene/registry/oneStep.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import type { RayHit } from '../../scene/types.ts';
import type { ElementInfo } from '../elementInfo/ElementInfo.ts';
import { makePlacedInfo, type Picked } from '../elementInfo/sharedInfo.ts';
import { runningCommand } from '../runningCommand.ts';
import { addAxisInfo, addInfo, isGone, isSameEntity } from './addInfo.ts';
import { type Place, placesOf, pointOut } from './highlight.ts';
import { explainTap } from './refuseMesh.ts';

/** Makes the info of an element that the slot takes. What was selected before the command comes without a hit. */
export type FilterRule = (element: Picked, hit?: RayHit) => ElementInfo | undefined;

export interface Slot {
  title: string;
  /** One line, or two points. `maxCount` doesn't count then. */
  isAxis?: boolean;
  maxCount?: number;
  /** In an assembly it takes elements of instances, too. */
  takesInstances?: boolean;
  /** All that it holds belongs to one body, that of the first pick. */
  sameEntity?: boolean;
  /** What a tap can hit. */
  pickPriority: readonly ElementType[];
  filterRules: readonly FilterRule[];
}

type Infos = readonly ElementInfo[];

interface State<Name extends string> {
  active: Name | null;
  /** The user can neither fill nor empty these. */
  locked: readonly Name[];
  /** The directions in these count the other way round. */
  inverted: readonly Name[];
  picked: Readonly<Record<Name, Infos>>;
}

export class PickSlots<Name extends string> extends LiveState<State<Name>> {
  readonly slots: Readonly<Record<Name, Slot>>;
  /** Where in the model the last pick was made, if by a tap. */
  touched?: Vector3 | undefined;
  /** What lies under the mouse. */
  private pointed: Place | null = null;

  /** Takes picks until the running command ends. The first slot is active. */
  constructor(slots: Readonly<Record<Name, Slot>>) {
    const names = Object.keys(slots) as Name[];
    const picked = Object.fromEntries(names.map(name => [name, []])) as unknown as Record<Name, Infos>;
    super({ active: names[0] ?? null, locked: [], inverted: [], picked });
    this.slots = slots;
    runningCommand.whileRunning(
      claimGestures('tool', {
        tap: this.tap,
        target: event => this.open && pickedId(event, this.open.pickPriority),
        hover: this.hover,
        leave: () => this.pointAt(null),
      }),
    );
    runningCommand.whileRunning(() => pointOut([]));
    runningCommand.whileRunning(eventBus.on('modelChanged', () => this.renew(this.state.picked)));
  }

  activate(name: Name | null): void {
    this.set({ active: name });
  }

  lock(name: Name, isLocked = true): void {
    this.set({ locked: withOrWithout(this.state.locked, name, isLocked) });
  }

  changeInvert(name: Name): void {
    const { inverted } = this.state;
    this.set({ inverted: withOrWithout(inverted, name, !inverted.includes(name)) });
  }

  /** The slot that the user fills now. */
  private get open(): (Slot & { name: Name }) | undefined {
    const { active: name, locked } = this.state;
    return name && !locked.includes(name) ? { ...this.slots[name], name } : undefined;
  }

  /** Fills the active slot with what was selected before the command began, unless that edits a feature. */
  takeSelection(): void {
    if (featureManager.featureInEdit) return;
    const { open } = this;
    if (!open) return;
    const { selectedElements, selectedInstanceElements } = selectionManager;
    const selected = [
      ...selectedElements.map(element => ({ element, instance: null })),
      ...selectedInstanceElements,
    ];
    const fitting = selected.filter(({ element }) => open.pickPriority.includes(element.type));
    const { name, title, maxCount = fitting.length } = open;
    for (const place of fitting.slice(0, maxCount)) this.take(name, place);
    if (fitting.length > maxCount) say(`${title}最多${maxCount}个，其余未选中`);
    this.show();
  }

  /** Shows what an edited feature was made of. */
  fill(name: Name, elements: readonly Picked[]): void {
    this.activate(name);
    this.put(name, []);
    for (const element of elements) this.take(name, { element, instance: null });
    this.show();
  }

  /** Tells whether a slot waits for taps. */
  private readonly tap = (event: GestureEvent): boolean => {
    const { open } = this;
    if (!open) return false;
    const picked = pickElement(event, open.pickPriority);
    if (picked) this.take(open.name, picked, picked.intersect);
    else explainTap(event);
    this.show();
    return true;
  };

  /** With a mouse the user sees what a click would mean: a face, a curve or just one of its points. */
  private readonly hover = (event: GestureEvent): boolean => {
    const { open } = this;
    if (!open) return false;
    const picked = pickElement(event, open.pickPriority);
    const isWanted = picked && this.accepted(open.name, picked, picked.intersect).length > 0;
    this.pointAt(isWanted ? picked : null);
    return true;
  };

  private pointAt(next: Place | null): void {
    const { pointed } = this;
    this.pointed = next;
    if (next?.element !== pointed?.element || next?.instance !== pointed?.instance)
      pointOut(next ? [next] : []);
  }

  remove(name: Name, info: ElementInfo): void {
    this.put(
      name,
      this.state.picked[name].filter(other => other !== info),
    );
    this.show();
  }

  /** Shows again what was picked at an earlier moment. */
  restore(picked: State<Name>['picked']): void {
    this.renew(picked);
    this.show();
  }

  private take(name: Name, place: Place, hit?: RayHit): void {
    const { isAxis, maxCount = 100 } = this.slots[name];
    this.touched = hit?.point;
    let infos = this.state.picked[name];
    for (const info of this.accepted(name, place, hit))
      infos = isAxis ? addAxisInfo(infos, info) : addInfo(infos, info, maxCount);
    this.put(name, infos);
  }

  private accepted(name: Name, place: Place, hit?: RayHit): Infos {
    const { filterRules, takesInstances, sameEntity } = this.slots[name];
    const { element, instance } = place;
    if ((instance && !takesInstances) || (sameEntity && !isSameEntity(this.state.picked[name], place)))
      return [];
    const infos = filterRules.flatMap(rule => rule(element, hit) ?? []);
    return instance ? infos.map(() => makePlacedInfo(element, instance.id)) : infos;
  }

  private put(name: Name, infos: Infos): void {
    if (infos !== this.state.picked[name]) this.set({ picked: { ...this.state.picked, [name]: infos } });
  }

  /**
   * A co-editor or an undo may have taken away what was picked, or changed its body. So the picks always count as changed,
   * and the tool shows anew what it makes of them.
   */
  private renew(picked: State<Name>['picked']): void {
    const present = Object.entries<Infos>(picked).map(([name, infos]) => [
      name,
      infos.filter(info => !isGone(info)),
    ]);
    this.set({ picked: Object.fromEntries(present) });
  }

  /** The selection shows what the slots hold. */
  private show(): void {
    inOneStep(() => {
      selectionManager.clearSelections();
      for (const { element, instance } of Object.values<Infos>(this.state.picked).flat().flatMap(placesOf))
        if (instance) selectionManager.addSelectInstanceElement(element, instance, null);
        else selectionManager.addSelectElement(element, true);
    });
    scene?.render();
  }
}

function withOrWithout<Name>(names: readonly Name[], name: Name, isIn: boolean): Name[] {
  const others = names.filter(other => other !== name);
  return isIn ? [...others, name] : others;
}
