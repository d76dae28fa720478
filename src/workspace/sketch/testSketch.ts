// For tests: an open sketch of the local service's kernel, seen from above, and a pointer over it.
import type { ReactElement } from 'react';
import { Vector3 } from 'three';
import { expect, onTestFinished, vi } from 'vitest';
import type { Service } from '../../../service/main.ts';
import { signedInService } from '../../../service/testing.ts';
import { until } from '../../../service/until.ts';
import { runningCommand } from '../commands/runningCommand.ts';
import { toolbarController } from '../commands/toolbarController.ts';
import type { ToolName } from '../commands/toolTable.ts';
import { featureManager } from '../model/features/featureManager.ts';
import { emptyWorkspace } from '../model/testPart.ts';
import { scene } from '../scene/currentScene.ts';
import { ElementType } from '../scene/enums.ts';
import { canvasGestures } from '../scene/gestures/canvasGestures.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import { sketchManager } from '../scene/registry/sketchManager.ts';
import { sketchMode } from '../scene/sketchMode.ts';
import { closeWorkspace } from '../session/joining/closeWorkspace.ts';
import { openSample } from '../session/joining/testWorkspace.ts';
import { opening } from '../session/opening.ts';
import { sketchService } from './session/sketchService.ts';
import type { SketchTool } from './tools/SketchTool.ts';

export { drawn } from './sketchInWords.ts';

// Handles and labels come with a number that the user can tap.
const ownerDocument = { defaultView: { Element: class {} } };
const createElement = () => ({
  ...{ ownerDocument, style: {}, remove() {} },
  ...{ setAttribute() {}, addEventListener() {}, getContext: () => null },
});
vi.stubGlobal('document', { cookie: '', createElement, createElementNS: createElement });
vi.stubGlobal('Image', class {});
vi.stubGlobal('requestAnimationFrame', (draw: () => void) => setTimeout(draw));
vi.stubGlobal('cancelAnimationFrame', clearTimeout);
vi.stubGlobal('devicePixelRatio', 1);
vi.stubGlobal('innerWidth', 1000);
vi.stubGlobal('innerHeight', 1000);

/** One unit of the sketch is one pixel, and the origin lies in the middle. */
const size = 1000;

class View extends EventTarget {
  readonly style = {};
  readonly clientWidth = size;
  setPointerCapture(): void {}
  getBoundingClientRect = () => ({ left: 0, top: 0, width: size, height: size });
}
const view = new View();

async function openPart(service: Service, sample?: string): Promise<void> {
  emptyWorkspace();
  await openSample(service, sample);
  await until(() => expect(opening.state.phase).not.toBe('loading'));
}

const isOpen = (open: boolean) => until(() => expect(sketchMode.active).toBe(open));
/** To be called before the document closes: the view is no real canvas. */
export const withoutView = () => void Reflect.deleteProperty(scene ?? {}, 'renderer');

export async function openSketch(): Promise<Service> {
  const service = await signedInService();
  await openPart(service);
  const planes = elementManager.elementList.filter(({ type }) => type === ElementType.DATUMPLANE);
  sketchService.newSketch({ kind: 'plane', id: planes[0]?.id ?? 0 });
  await isOpen(true);
  lookAtSketch();
  onTestFinished(withoutView);
  return service;
}

/** Opens a part with its last sketch. */
export async function openLastSketch(service: Service, sample: string): Promise<void> {
  await openPart(service, sample);
  await editLastSketch();
  lookAtSketch();
}

function lookAtSketch(): void {
  canvasGestures.connect(view as unknown as HTMLElement);
  Object.defineProperty(scene, 'renderer', { value: { domElement: view }, configurable: true });
  const { camera } = scene ?? {};
  if (!camera) return;
  camera.position.copy(new Vector3(0, 0, size / 2).applyMatrix4(sketchManager.matrix));
  camera.up.copy(new Vector3(0, 1, 0).transformDirection(sketchManager.matrix));
  Object.assign(camera, { left: -size / 2, right: size / 2, top: size / 2, bottom: -size / 2, zoom: 1 });
  camera.lookAt(new Vector3().applyMatrix4(sketchManager.matrix));
  camera.updateProjectionMatrix();
  camera.updateMatrixWorld();
}

/** Opens the last sketch of the document, as the kernel knows it. */
export async function editLastSketch(): Promise<void> {
  const last = await until(() => {
    const feature = featureManager.featureList.at(-1);
    expect(feature?.type).toBe('Sketch');
    return feature;
  });
  await sketchService.editSketch(Number(last?.id));
  await isOpen(true);
}

export async function leaveAndReturn(): Promise<void> {
  sketchService.sketchOK();
  await isOpen(false);
  await editLastSketch();
}

export async function reopen(service: Service): Promise<void> {
  withoutView();
  closeWorkspace();
  await openPart(service);
}

/** Leaves the whole document while the sketch is open, and comes back. */
export async function closeAndReturn(service: Service): Promise<void> {
  await reopen(service);
  await editLastSketch();
}

type Pointer = 'mouse' | 'touch';

/** Without a time of its own the event comes now. */
export function send(
  type: string,
  x: number,
  y: number,
  pointerType: Pointer = 'mouse',
  timeStamp?: number,
): void {
  const place = { offsetX: size / 2 + x, offsetY: size / 2 - y };
  const event = Object.assign(new Event(type), {
    ...place,
    clientX: place.offsetX,
    clientY: place.offsetY,
    pointerId: 1,
    pointerType,
    button: 0,
  });
  if (timeStamp !== undefined) Object.defineProperty(event, 'timeStamp', { value: timeStamp });
  view.dispatchEvent(event);
}

type Place = readonly [x: number, y: number];

/** From one place of the sketch to another. */
export function slide(from: Place, ...way: readonly Place[]): void {
  send('pointerdown', ...from);
  for (const place of way) send('pointermove', ...place);
  send('pointerup', ...(way.at(-1) ?? from));
}

export function tap(x: number, y: number, pointer?: Pointer): void {
  send('pointerdown', x, y, pointer);
  send('pointerup', x, y, pointer);
}
export const hover = (x: number, y: number) => send('pointermove', x, y);

export const begin = (tool: ToolName) => toolbarController.handleClick(toolbarController.getTool(tool));
export const runningTool = () =>
  (runningCommand.state.panel as ReactElement<{ tool: SketchTool }>).props.tool;
