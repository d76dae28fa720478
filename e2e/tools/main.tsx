// The app with one more tool. Tests reach it as `tools`.
import { Box3, Vector3 } from 'three';
import { eventBus } from '../../src/common/eventBus.ts';
import { pause } from '../../src/common/pause.ts';
import { toolbarController } from '../../src/workspace/commands/toolbarController.ts';
import type { HandleBase } from '../../src/workspace/handles/HandleBase.ts';
import { onScreen } from '../../src/workspace/handles/screenWays.ts';
import { ValueHandle } from '../../src/workspace/handles/ValueHandle.ts';
import { DimensionElement } from '../../src/workspace/model/annotations/DimensionElement.ts';
import { ConstraintElement } from '../../src/workspace/model/elements/ConstraintElement.ts';
import { ConstraintType } from '../../src/workspace/model/elements/constraintTypes.ts';
import { FaceElement } from '../../src/workspace/model/elements/FaceElement.ts';
import { featureManager } from '../../src/workspace/model/features/featureManager.ts';
import { tweens } from '../../src/workspace/scene/camera/tweens.ts';
import { scene } from '../../src/workspace/scene/currentScene.ts';
import { ElementType, GeomType } from '../../src/workspace/scene/enums.ts';
import { modelLook } from '../../src/workspace/scene/modelLook.ts';
import { resolvePicking } from '../../src/workspace/scene/picking/PickResolver.ts';
import { elementManager } from '../../src/workspace/scene/registry/elementManager.ts';
import { selectionManager } from '../../src/workspace/scene/registry/selectionManager.ts';
import { sketchManager } from '../../src/workspace/scene/registry/sketchManager.ts';
import { fromXoy, toXoy } from '../../src/workspace/scene/sketchPlane/frame.ts';
import { getLayout } from '../../src/workspace/scene/viewportLayout.ts';
import { panels } from '../../src/workspace/screen/panels.tsx';
import { openPlace } from '../../src/workspace/session/documents/openPlace.ts';
import { switchVersionNode } from '../../src/workspace/session/versionList/switchDocument.ts';
import { versionController } from '../../src/workspace/session/versions/versionController.ts';
import { drawn as outline } from '../../src/workspace/sketch/sketchInWords.ts';
import { CarefulPanel, DatumPlane, DatumPlanePanel } from './DatumPlane.tsx';
import { type HandleKind, showHandle } from './showHandle.ts';
import '../../src/main.tsx';

panels.DatumPlane = () => <DatumPlanePanel command={new DatumPlane()} />;
panels.DatumLine = () => <CarefulPanel command={new DatumPlane()} />;

let shown: ReturnType<typeof showHandle> | undefined;

function onPage(point?: Vector3): [x: number, y: number] {
  const { left, top } = document.querySelector('canvas')?.getBoundingClientRect() ?? new DOMRect();
  const { x = 0, y = 0 } = scene?.worldToScreen(point) ?? {};
  return [left + x, top + y];
}

const nameOf = (type: GeomType) => Object.entries(GeomType).find(([, code]) => code === type)?.[0];

type Place = [x: number, y: number];

/** Where taps hit faces of this kind, in steps of so many pixels. None until the view has made room for a panel. */
function* facesOf(kind: keyof typeof GeomType, step = 20): Generator<{ place: Place; element: FaceElement }> {
  const { left, top, width, height } =
    document.querySelector('canvas')?.getBoundingClientRect() ?? new DOMRect();
  if (getLayout()?.height !== Math.round(height)) return;
  const elementAt = (x: number, y: number) => {
    const at = { locationX: x, locationY: y };
    return resolvePicking(
      scene?.calcIntersections(elementManager.elementObj3dList, { ...at, touches: [at] }) ?? [],
    );
  };
  for (let y = step; y < height; y += step)
    for (let x = step; x < width; x += step) {
      const element = elementAt(x, y);
      if (!(element instanceof FaceElement) || element.surfaceType !== GeomType[kind]) continue;
      // A finger near an edge may mean the edge.
      if ([-8, 8].every(way => elementAt(x + way, y) === element && elementAt(x, y + way) === element))
        yield { place: [left + x, top + y], element };
    }
}

const tools = {
  start: (tool: 'DatumPlane' | 'DatumLine' = 'DatumPlane') =>
    toolbarController.handleClick(toolbarController.getTool(tool)),
  planarFace: () => tools.face('PLANE'),
  /** Where a tap hits a face of this kind, once the view has made room for a panel. */
  face: (kind: keyof typeof GeomType): Place | undefined => facesOf(kind).next().value?.place,
  /** Two planar faces side by side, so near that quick taps on them could be taken for a double tap. */
  neighbours(): [Place, Place] | undefined {
    const found = [...facesOf('PLANE', 4)];
    for (const { place, element } of found) {
      const next = found.find(
        other => other.element !== element && other.place[0] === place[0] && other.place[1] === place[1] + 24,
      );
      if (next) return [place, next.place];
    }
    return undefined;
  },
  /** Shows the first version that was saved. */
  async showSaved(): Promise<void> {
    await versionController.getVersionNodes(openPlace().documentId);
    const saved = versionController.versionNodes.find(({ isVirtual }) => !isVirtual);
    if (saved) switchVersionNode(saved);
  },
  /** Where a finger takes a grip of the handle that is shown, once the user has seen it. */
  async grip(place = 0): Promise<Place> {
    scene?.render(true);
    await new Promise(done => requestAnimationFrame(() => requestAnimationFrame(done)));
    await pause(300);
    const handle = scene?.handleGroup.children[0]?.handleRef as HandleBase | undefined;
    return onPage(handle?.grips[place]?.middle);
  },
  /** Turns the value that is shown to its other side. */
  reverse(): void {
    const handle = scene?.handleGroup.children[0]?.handleRef;
    if (handle instanceof ValueHandle) handle.reverseDirection();
  },
  showHandle(kind: HandleKind) {
    shown = showHandle(kind);
  },
  told: () => shown?.told,
  /** Where the model's origin shows. */
  origin: () => onScreen(new Vector3()),
  /** Where a place of the open sketch shows. */
  inSketch: (x: number, y: number) => onPage(fromXoy(new Vector3(x, y))),
  outline,
  /** The radii and places of the circles in the open sketch, in its own coordinates. */
  circles: () =>
    sketchManager.elementList.flatMap(({ params: { centerPoint, radius } }) => {
      if (!centerPoint || !radius) return [];
      const { x, y } = toXoy(new Vector3(...centerPoint));
      return `R${Math.round(radius)} ${Math.round(x)},${Math.round(y)}`;
    }),
  /** The lengths of the lines in the open sketch. */
  lines: () =>
    sketchManager.elementList.flatMap(({ params: { type, startPoint, endPoint } }) =>
      type === GeomType.LINE && startPoint && endPoint
        ? Math.round(new Vector3(...startPoint).distanceTo(new Vector3(...endPoint)))
        : [],
    ),
  dimensions: () =>
    sketchManager.elementList.flatMap(element =>
      element instanceof DimensionElement ? Math.round(element.params.systemValue ?? 0) : [],
    ),
  /** What a tool of the sketch shows before it is there. */
  sketchPreviews: () => sketchManager.previewElementList.length,
  /** The kinds of the curves and points that are drawn in the open sketch. */
  drawn: () =>
    sketchManager.elementList
      .filter(({ type }) => type === ElementType.CURVE || type === ElementType.POINT)
      .map(({ params: { type = GeomType.POINT } }) => nameOf(type))
      .sort(),
  /** How many ends hold together in the open sketch. */
  joints: () =>
    sketchManager.elementList.filter(
      element =>
        element instanceof ConstraintElement &&
        element.subType === ConstraintType.CONSTRAINT_LOGICAL_COINCIDENCE,
    ).length,
  /** Where the text of the sketch's first dimension stands. */
  dimension: () =>
    onPage(
      sketchManager.elementList
        .find(element => element instanceof DimensionElement)
        ?.drawing?.getTextPosition(),
    ),
  /** How high the body is that a running command shows. */
  previewHeight(): number {
    const { obj3d } = elementManager.previewElement ?? {};
    return obj3d ? Math.round(new Box3().setFromObject(obj3d).getSize(new Vector3()).y) : 0;
  },
  features: () => featureManager.featureList.map(({ name }) => name),
  /** From where the model is looked at, how it is drawn and what is selected. */
  seen: () => ({
    from: scene?.camera.position
      .clone()
      .sub(scene.cameraControl.target)
      .normalize()
      .toArray()
      .map(part => Math.round(part * 1000)),
    renderMode: modelLook.state.renderMode,
    selected: selectionManager.selectedElements.map(({ id }) => id),
  }),
  /** The camera has arrived, and everything else that moves by itself. */
  isStill: () => tweens.getAll().length === 0,
  /** What a tool that has ended may not raise. */
  counts: () => ({ ...scene?.renderer?.info.memory, handlers: eventBus.size }),
};
export type Tools = typeof tools;
Object.assign(window, { tools });
