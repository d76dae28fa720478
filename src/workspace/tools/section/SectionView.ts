import { attempt } from '../../../common/attempt.ts';
import { eventBus } from '../../../common/eventBus.ts';
import { Refusal } from '../../../common/httpClient.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { say } from '../../../common/notice.ts';
import { newestOnly } from '../../../common/watch.ts';
import { ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { addHandle } from '../../commands/addHandle.ts';
import { makeAssElementInfo, makeElementInfo } from '../../commands/elementInfo/elementInfoBuilder.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { HandleFactory } from '../../handles/HandleFactory.ts';
import { reversed } from '../../handles/TransformHandle.ts';
import { FaceElement } from '../../model/elements/FaceElement.ts';
import { type PickedBody, pickBody, pickElement } from '../../model/pickElement.ts';
import {
  clippingManager,
  makeSectionPlane,
  type PlaneId,
  type Section,
  type SectionPlane,
} from '../../scene/effects/ClippingManager.ts';
import { CutChoice } from '../../scene/effects/CutChoice.ts';
import { ElementType } from '../../scene/enums.ts';
import { claimGestures } from '../../scene/gestures/canvasGestures.ts';
import type { GestureEvent } from '../../scene/gestures/GestureTaker.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { KernelCommands } from '../../session/hub/KernelCommand.ts';
import { kernel } from '../../session/hub/kernel.ts';
import { chooseSelected, chooseTapped } from './chosenBodies.ts';
import { atDepth } from './depth.ts';
import { frameOfFace, isPlanar } from './faceFrame.ts';
import { frameOfMiddle, type MiddlePlane, middlePlaneOf } from './middlePlanes.ts';

interface State {
  /** What a tap in the model adds. */
  picking: 'planes' | 'bodies' | null;
  /** False while taps only look. */
  canSelectItem: boolean;
  /** The plane with the handle. */
  active: PlaneId | null;
  /** The planes whose options show. */
  unfolded: readonly PlaneId[];
}

const { FACE, DATUMPLANE } = ElementType;

/** Cuts the model open for this user alone. The section itself is `clippingManager`: it stays when the user keeps it. */
export class SectionView extends LiveState<State> {
  private readonly handle = HandleFactory.sectional(frame => this.move({ frame }));
  /** Tapped faces that the kernel is still asked about. */
  private asked: ReadonlyMap<PlaneId, PickedBody> = new Map();
  /** The user goes on with each thing that he does to a plane. What comes for an earlier one leaves his handle alone. */
  private readonly goOn = newestOnly();
  private readonly isRunning = runningCommand.watch();
  private isKept = false;

  constructor() {
    super({ picking: 'planes', canSelectItem: true, active: null, unfolded: [] });
    runningCommand.announce();
    runningCommand.handOver({
      takeBack: () => this.takeBack(),
      moment: () => {
        const { planes, asked } = this;
        const { active } = this.state;
        const restore = () => {
          this.activate(active, { planes });
          // As new ones, because an answer to the first question may still come.
          for (const picked of asked.values()) this.addPlane({ ...picked });
        };
        return { marks: [planes, active, asked], restore };
      },
      isLooking: true,
    });
    addHandle(this.handle);
    runningCommand.whileRunning(claimGestures('tool', { tap: this.tap }));
    runningCommand.whileRunning(eventBus.on('selectElementsChanged', () => this.takeSelection()));
    runningCommand.whileRunning(() => {
      if (this.isKept) clippingManager.change({ planes: marked(this.planes, null) });
      else this.discard();
    });
    this.activate(this.planes[0]?.id ?? null, { isShown: true });
    if (this.planes.length === 0) this.startWithSelection();
  }

  /**
   * The section stays, with every plane that was tapped, however late the kernel tells where it lies. Co-editors hear
   * nothing: for them nothing has happened.
   */
  confirm(): void {
    this.isKept = this.planes.length + this.asked.size > 0;
    runningCommand.end({ quiet: this.isKept });
  }

  private discard(): void {
    this.asked = new Map();
    clippingManager.dispose();
  }

  pickFor(picking: State['picking']): void {
    this.set({ picking });
  }

  toggleSelecting(): void {
    this.set({ canSelectItem: !this.state.canSelectItem });
  }

  // -------------------------------------------------------------- planes

  /** Folds the options of a plane in or out and puts the handle on it. */
  open(id: PlaneId): void {
    const { unfolded, active } = this.state;
    this.set({
      unfolded: unfolded.includes(id) ? unfolded.filter(other => other !== id) : [...unfolded, id],
    });
    if (id === active) return;
    this.goOn();
    this.activate(id);
  }

  remove(id: PlaneId): void {
    this.goOn();
    const place = this.planes.findIndex(plane => plane.id === id);
    const planes = this.planes.filter(plane => plane.id !== id);
    const { active } = this.state;
    const next = active === id ? (planes[Math.max(0, place - 1)]?.id ?? null) : active;
    this.activate(next, { planes });
  }

  reverse({ id, frame, negated }: SectionPlane): void {
    this.move({ frame: reversed(frame), negated: !negated }, id);
  }

  setDepth(plane: SectionPlane, depth: number): void {
    this.move({ frame: atDepth(plane, depth) }, plane.id);
  }

  showMarker({ id, hasMarker }: SectionPlane): void {
    clippingManager.changePlane(id, { hasMarker: !hasMarker });
  }

  /**
   * Undo drops a face that the kernel is still asked about, then puts the plane with the handle back, then removes it,
   * before it reaches for the document.
   */
  private takeBack(): boolean {
    const [last] = [...this.asked.keys()].slice(-1);
    if (last !== undefined) {
      this.forget(last);
      return true;
    }
    const { activePlane } = this;
    if (!activePlane) return false;
    const { id, frame, start } = activePlane;
    if (frame.equals(start)) this.remove(id);
    else this.move({ frame: start, negated: false });
    return true;
  }

  private get planes(): readonly SectionPlane[] {
    return clippingManager.state.planes;
  }

  private get activePlane(): SectionPlane | undefined {
    return this.planes.find(({ id }) => id === this.state.active);
  }

  private move(changed: Partial<SectionPlane>, id = this.state.active): void {
    if (id === null) return;
    this.goOn();
    clippingManager.changePlane(id, changed);
    if (id === this.state.active) this.placeHandle();
  }

  /** Gives a plane the handle and the marker. */
  private activate(active: PlaneId | null, changed: Partial<Section> = {}): void {
    this.set({ active });
    clippingManager.change({ ...changed, planes: marked(changed.planes ?? this.planes, active) });
    this.placeHandle();
  }

  private placeHandle(): void {
    const { activePlane } = this;
    if (activePlane) this.handle.place(activePlane.frame);
    this.handle.setVisible(activePlane !== undefined);
  }

  /** Cuts the model in half. */
  cutAt(plane: MiddlePlane): void {
    if (!this.has(plane.id)) this.add(makeSectionPlane(plane.id, frameOfMiddle(plane), plane.name));
  }

  private add(plane: SectionPlane): void {
    this.activate(plane.id, { planes: [...this.planes, plane], hasCaps: true });
  }

  private addPlane(picked: PickedBody): void {
    const { element, instance } = picked;
    const middle = middlePlaneOf(picked);
    if (middle) {
      this.cutAt(middle);
      return;
    }
    const id = instance ? `${instance.id} ${element.id}` : element.id;
    if (!isPlanar(element) || this.has(id) || this.asked.has(id)) return;
    this.asked = new Map(this.asked).set(id, picked);
    attempt(() => this.addAsked(id, picked));
  }

  /** The kernel knows where a face lies. */
  private async addAsked(id: PlaneId, picked: PickedBody): Promise<void> {
    const { element, instance } = picked;
    const isNewest = this.goOn();
    const isWanted = () => this.asked.get(id) === picked && (this.isRunning() || isThere());
    const { queryAttribute, getTopoIdFromId } = KernelCommands;
    const question = [queryAttribute(element.id, instance?.id), getTopoIdFromId(element.id, instance?.id)];
    const { outcome, replies: [reply, named] = [] } = await kernel.ask('attribute', question, isWanted);
    if (!isWanted()) return;
    this.forget(id);
    // The plane may be older than the last load, which has given the face another id.
    const lastingId = ModelDataReader.getIdDataValue(named)?.TopoId || id;
    if (outcome === 'dropped' || this.has(lastingId)) return;
    const on = element instanceof FaceElement ? element.points[0] : undefined;
    const frame = reply && frameOfFace(reply, instance, on);
    if (!frame) {
      // The user has kept a section that now gets no plane at all.
      if (!this.isRunning() && this.planes.length + this.asked.size === 0) clippingManager.dispose();
      throw new Refusal(ModelDataReader.getDescription(ModelDataReader.getError(reply)));
    }
    const info = instance ? makeAssElementInfo(element, instance.id) : makeElementInfo(element);
    const plane = makeSectionPlane(lastingId, frame, info?.name);
    if (isNewest() && this.isRunning()) this.add(plane);
    else clippingManager.change({ planes: [...this.planes, plane] });
  }

  private forget(id: PlaneId): void {
    this.asked = new Map([...this.asked].filter(([other]) => other !== id));
  }

  private has(id: PlaneId): boolean {
    return this.planes.some(plane => plane.id === id);
  }

  // -------------------------------------------------------------- picks

  /** Leaves chosen bodies whole, or cuts them alone. Asked once more, the section cuts all again. */
  limit(kind: 'exclude' | 'include'): void {
    const next = clippingManager.state.choice.kind === kind ? null : kind;
    clippingManager.change({ choice: new CutChoice(next) });
    selectionManager.clearSelections();
    this.pickFor(next ? 'bodies' : null);
  }

  private readonly tap = (event: GestureEvent): boolean => {
    const { picking, canSelectItem } = this.state;
    if (!canSelectItem || !picking) return true;
    const body = pickBody(event);
    const plane = picking === 'planes' && pickElement(event, [FACE, DATUMPLANE]);
    if (plane && isPlanar(plane.element)) {
      selectionManager.clearSelections();
      this.addPlane(plane);
    } else if (body && picking === 'planes') say('请选择平面或基准面');
    else if (body) chooseTapped(body);
    return true;
  };

  /** A plane that was selected before the command. A body that was has many faces. */
  private startWithSelection(): void {
    const { selectedElements, selectedInstanceElements } = selectionManager;
    const selected = [
      ...selectedElements.map(element => ({ element, instance: null })),
      ...selectedInstanceElements,
    ];
    selectionManager.clearSelections();
    const [first, ...others] = selected;
    if (first && others.length === 0) this.addPlane(first);
  }

  /** What the user selects elsewhere, such as in the list of bodies, counts too. */
  private takeSelection(): void {
    if (this.state.picking !== 'planes') {
      chooseSelected();
      return;
    }
    for (const element of selectionManager.selectedElements.filter(({ type }) => type === DATUMPLANE)) {
      this.addPlane({ element, instance: null });
      // From now on the marker shows where the plane lies.
      selectionManager.removeSelectElement(element);
    }
  }
}

/** Whether there is a section, shown or hidden. */
const isThere = () => clippingManager.state.isShown || clippingManager.state.planes.length > 0;

const marked = (planes: readonly SectionPlane[], id: PlaneId | null) =>
  planes.map(plane => ({ ...plane, hasMarker: plane.id === id }));
