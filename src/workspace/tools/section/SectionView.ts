import { Matrix4, Plane, Vector3 } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { addHandle } from '../../commands/addHandle.ts';
import { makeAssElementInfo, makeElementInfo } from '../../commands/elementInfo/elementInfoBuilder.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { TransformHandle } from '../../handles/TransformHandle.ts';
import { type InstancePickResult, pickElement } from '../../model/assembly/pickElement.ts';
import type { FaceElement } from '../../model/elements/FaceElement.ts';
import { appStore } from '../../scene/appStore.ts';
import { scene } from '../../scene/currentScene.ts';
import { clippingManager, type SectionPlane, setPlane } from '../../scene/effects/ClippingManager.ts';
import { CutChoice, type CutId } from '../../scene/effects/CutChoice.ts';
import { ElementType, EntityType, GeomType } from '../../scene/enums.ts';
import { claimGestures } from '../../scene/gestures/canvasGestures.ts';
import type { GestureEvent } from '../../scene/gestures/GestureTaker.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { inOneStep } from '../../scene/registry/oneStep.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import type { ElementId, ElementView } from '../../scene/types.ts';
import { hubConnection } from '../../session/hub/hubConnection.ts';
import { KernelCommands } from '../../session/hub/KernelCommand.ts';
import { frameOfFace } from './faceFrame.ts';

interface State {
  /** What a tap in the model adds. */
  picking: 'planes' | 'bodies' | null;
  /** False: taps add nothing. */
  canSelectItem: boolean;
  /** The plane with the handle. */
  active: ElementId | null;
  /** The planes whose options show. */
  unfolded: readonly ElementId[];
}

const { FACE, DATUMPLANE } = ElementType;

/** Cuts the model open for this user alone. The section itself is `clippingManager`: it stays when the user keeps it. */
export class SectionView extends LiveState<State> {
  private readonly handle = new TransformHandle({ move: [0], turn: [1, 2] }, frame => this.move({ frame }));
  private isKept = false;

  constructor() {
    super({ picking: 'planes', canSelectItem: true, active: null, unfolded: [] });
    runningCommand.announce();
    appStore.setUseGlobalHighlight(false);
    addHandle(this.handle);
    runningCommand.whileRunning(claimGestures('tool', { tap: this.tap }));
    runningCommand.whileRunning(eventBus.on('selectElementsChanged', () => this.takeSelection()));
    runningCommand.whileRunning(() => {
      if (this.isKept) this.mark(null);
      else clippingManager.dispose();
    });
    clippingManager.change({ isShown: true });
    this.activate(this.planes[0]?.id ?? null);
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
  open(id: ElementId): void {
    const { unfolded, active } = this.state;
    this.set({
      unfolded: unfolded.includes(id) ? unfolded.filter(other => other !== id) : [...unfolded, id],
    });
    if (id !== active) this.activate(id);
  }

  remove(id: ElementId): void {
    const place = this.planes.findIndex(plane => plane.id === id);
    const planes = this.planes.filter(plane => plane.id !== id);
    clippingManager.change({ planes });
    const active = planes.some(plane => plane.id === this.state.active) ? this.state.active : null;
    this.activate(active ?? planes[Math.max(0, place - 1)]?.id ?? null);
  }

  reverse({ id, frame, negated }: SectionPlane): void {
    const turned = frame.clone().multiply(new Matrix4().makeRotationZ(Math.PI));
    this.move({ frame: turned, negated: !negated }, id);
  }

  /** How far behind its first place a plane cuts. */
  setDepth({ id, frame, start }: SectionPlane, depth: number): void {
    const normal = new Vector3().setFromMatrixColumn(frame, 0);
    const way = depthOf({ frame, start }) - depth;
    const place = new Vector3().setFromMatrixPosition(frame).addScaledVector(normal, way);
    this.move({ frame: frame.clone().setPosition(place) }, id);
  }

  showMarker({ id, hasMarker }: SectionPlane): void {
    clippingManager.changePlane(id, { hasMarker: !hasMarker });
  }

  private get planes(): readonly SectionPlane[] {
    return clippingManager.state.planes;
  }

  private move(changed: Partial<SectionPlane>, id = this.state.active): void {
    if (id === null) return;
    clippingManager.changePlane(id, changed);
    if (id === this.state.active) this.placeHandle();
  }

  private activate(active: ElementId | null): void {
    this.set({ active });
    this.mark(active);
    this.placeHandle();
  }

  private placeHandle(): void {
    const plane = this.planes.find(({ id }) => id === this.state.active);
    if (plane) this.handle.place(plane.frame);
    this.handle.setVisible(plane !== undefined);
  }

  /** Shows the marker of one plane, or none. */
  private mark(id: ElementId | null): void {
    clippingManager.change({ planes: this.planes.map(plane => ({ ...plane, hasMarker: plane.id === id })) });
  }

  /** The kernel knows where a face lies. */
  private addPlane({ element, instance, intersect }: Pick): void {
    const { id, type } = element;
    const isPlane = type === DATUMPLANE || (element as FaceElement).surfaceType === GeomType.PLANE;
    if (!isPlane || this.has(id)) return;
    let isWanted = true;
    runningCommand.whileRunning(() => {
      isWanted = false;
    });
    hubConnection.executeCommands([KernelCommands.queryAttribute(id, instance?.id)], reply => {
      const frame = frameOfFace(reply, instance, intersect?.point);
      if (!isWanted || !frame || this.has(id)) return;
      const info = instance ? makeAssElementInfo(element, instance.id) : makeElementInfo(element);
      const plane = setPlane(new Plane(), frame);
      const start = new Vector3().setFromMatrixPosition(frame);
      const added = { id, name: info?.name ?? '', frame, plane, start, negated: false, hasMarker: true };
      clippingManager.change({ planes: [...this.planes, added], hasCaps: true });
      this.activate(id);
    });
  }

  private has(id: ElementId): boolean {
    return this.planes.some(plane => plane.id === id);
  }

  // -------------------------------------------------------------- bodies and instances

  /** Leaves the chosen ones whole, or cuts them alone. Chosen once more, all are cut again. */
  limit(kind: 'exclude' | 'include'): void {
    const next = clippingManager.state.choice.kind === kind ? null : kind;
    clippingManager.change({ choice: new CutChoice(next) });
    selectionManager.clearSelections();
    this.pickFor(next ? 'bodies' : null);
  }

  release(id: CutId): void {
    const { kind, ids } = clippingManager.state.choice;
    inOneStep(() => {
      clippingManager.change({
        choice: new CutChoice(
          kind,
          ids.filter(other => other !== id),
        ),
      });
      selectionManager.removeMultipleElements(
        selectionManager.selectedElements.filter(({ entityId }) => entityId === id),
      );
    });
    scene?.render();
  }

  private choose(chosen: readonly CutId[]): void {
    const { kind, ids } = clippingManager.state.choice;
    const added = chosen.filter(id => !ids.includes(id));
    if (kind && added.length > 0)
      clippingManager.change({ choice: new CutChoice(kind, [...new Set([...ids, ...added])]) });
  }

  // -------------------------------------------------------------- picks

  private readonly tap = (event: GestureEvent): boolean => {
    const { picking, canSelectItem } = this.state;
    const picked = canSelectItem && picking ? pickElement(event, [FACE, DATUMPLANE]) : null;
    if (picked && picking === 'planes') this.addPlane(picked);
    else if (picked) this.addBody(picked);
    return true;
  };

  private addBody({ element: { entityId }, instance }: Pick): void {
    if (instance) this.choose([instance.id]);
    if (instance || entityId === undefined || !isBody(entityId)) return;
    const faces = elementManager.getElementsByEntity(entityId).filter(({ type }) => type === FACE);
    selectionManager.addMultipleSelectElements(faces);
    scene?.render();
  }

  /** What the user selects elsewhere, such as in the list of bodies, counts too. */
  private takeSelection(): void {
    const { selectedElements, selectedInstanceElements } = selectionManager;
    if (this.state.picking === 'planes') {
      for (const element of selectedElements)
        if (element.type === DATUMPLANE) this.addPlane({ element, instance: null });
      return;
    }
    const bodies = selectedElements.flatMap(({ entityId }) => entityId ?? []).filter(isBody);
    this.choose([...bodies, ...selectedInstanceElements.map(({ instance }) => instance.id)]);
  }
}

type Pick = { element: ElementView } & Partial<InstancePickResult> & {
    instance: InstancePickResult['instance'];
  };

function isBody(id: CutId): boolean {
  const type = entityManager.getEntity(id)?.type;
  return type === EntityType.SOLID || type === EntityType.SHELL;
}

export function depthOf({ frame, start }: { frame: Matrix4; start: Vector3 }): number {
  const way = start.clone().sub(new Vector3().setFromMatrixPosition(frame));
  return Math.round(way.dot(new Vector3().setFromMatrixColumn(frame, 0)) * 1000) / 1000 + 0;
}
