import { attempt } from '../../../common/attempt.ts';
import { eventBus } from '../../../common/eventBus.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { say } from '../../../common/notice.ts';
import { addHandle } from '../../commands/addHandle.ts';
import { makeAssElementInfo, makeElementInfo } from '../../commands/elementInfo/elementInfoBuilder.ts';
import { explainTap, refuseMesh } from '../../commands/picks/refuseMesh.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { HandleFactory } from '../../handles/HandleFactory.ts';
import { reversed } from '../../handles/TransformHandle.ts';
import { type PickedBody, pickBody, pickElement, pickedBodyId, pickedId } from '../../model/pickElement.ts';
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
import { chooseSelected, chooseTapped } from './chosenBodies.ts';
import { atDepth } from './depth.ts';
import { isPlanar } from './faceFrame.ts';
import { frameOfMiddle, type MiddlePlane, middlePlaneOf } from './middlePlanes.ts';
import { placeFace } from './placeFace.ts';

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
const cutting = [FACE, DATUMPLANE];

/** Cuts the model open for this user alone. The section itself is `clippingManager`: it stays when the user keeps it. */
export class SectionView extends LiveState<State> {
  private readonly handle = HandleFactory.sectional(frame => this.move({ frame }));
  /** What the user has tapped. */
  private readonly tapped = new Map<PlaneId, PickedBody>();
  private isKept = false;

  constructor() {
    super({ picking: 'planes', canSelectItem: true, active: null, unfolded: [] });
    runningCommand.announce();
    runningCommand.handOver({
      takeBack: () => this.takeBack(),
      moment: () => {
        const { planes } = this;
        const { active } = this.state;
        const restore = () => {
          this.activate(active, { planes });
          // The kernel may have told where a face lies while its plane was taken back.
          for (const { id, isPlaced } of planes) if (!isPlaced) this.place(id);
        };
        return { marks: [planes, active], restore };
      },
      isLooking: true,
    });
    addHandle(this.handle);
    runningCommand.whileRunning(claimGestures('tool', { tap: this.tap, target: this.target }));
    runningCommand.whileRunning(eventBus.on('selectElementsChanged', () => this.takeSelection()));
    runningCommand.whileRunning(clippingManager.subscribe(() => this.placeHandle()));
    runningCommand.whileRunning(() => {
      if (this.isKept) clippingManager.change({ planes: marked(this.planes, null) });
      else clippingManager.dispose();
    });
    this.activate(this.planes[0]?.id ?? null, { isShown: true });
    if (this.planes.length === 0) this.startWithSelection();
  }

  /** The section stays. Co-editors hear nothing: for them nothing has happened. */
  confirm(): void {
    this.isKept = this.planes.length > 0;
    runningCommand.end({ quiet: this.isKept });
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
    if (id !== active) this.activate(id);
  }

  remove(id: PlaneId): void {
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

  /** Undo puts the plane with the handle back, then removes it, before it reaches for the document. */
  private takeBack(): boolean {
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
    if (id !== null) clippingManager.changePlane(id, changed);
  }

  /** Gives a plane the handle and the marker. */
  private activate(active: PlaneId | null, changed: Partial<Section> = {}): void {
    this.set({ active });
    clippingManager.change({ ...changed, planes: marked(changed.planes ?? this.planes, active) });
  }

  private placeHandle(): void {
    const { activePlane } = this;
    if (activePlane?.isPlaced) this.handle.place(activePlane.frame);
    this.handle.setVisible(activePlane?.isPlaced ?? false);
  }

  /** Cuts the model in half. */
  cutAt(plane: MiddlePlane): void {
    if (!this.has(plane.id)) this.add(makeSectionPlane(plane.id, frameOfMiddle(plane), plane.name));
  }

  private add(plane: SectionPlane): void {
    if (refuseMesh()) return;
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
    if (!isPlanar(element) || this.has(id)) return;
    const info = instance ? makeAssElementInfo(element, instance.id) : makeElementInfo(element);
    this.tapped.set(id, picked);
    this.add(makeSectionPlane(id, undefined, info?.name));
    this.place(id);
  }

  private place(id: PlaneId): void {
    const picked = this.tapped.get(id);
    if (picked) attempt(() => placeFace(id, picked));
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
    const plane = picking === 'planes' && pickElement(event, cutting);
    if (plane && isPlanar(plane.element)) {
      selectionManager.clearSelections();
      this.addPlane(plane);
    } else if (body && picking === 'planes') say('请选择平面或基准面');
    else if (body) chooseTapped(body);
    else explainTap(event);
    return true;
  };

  private readonly target = (event: GestureEvent) =>
    this.state.picking === 'planes' ? pickedId(event, cutting) : pickedBodyId(event);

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

const marked = (planes: readonly SectionPlane[], id: PlaneId | null) =>
  planes.map(plane => ({ ...plane, hasMarker: plane.id === id }));
