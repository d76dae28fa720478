import { eventBus } from '../../../common/eventBus.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { instanceTreeView } from '../../model/assembly/instanceTreeView.ts';
import { clippingManager } from '../../scene/effects/ClippingManager.ts';
import { modelLook } from '../../scene/modelLook.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import type { ViewTouch, ViewTouchEvent } from '../../scene/types.ts';
import { KernelCommands } from '../hub/KernelCommand.ts';
import { kernel } from '../hub/kernel.ts';
import { readHidden } from '../view/hiddenInside.ts';
import { readMovement, readPointer } from '../view/sharedView.ts';
import { readPicks } from './pickSync.ts';

/** Clients that want to know the camera or the mouse alone are told that often, in ms. */
const sometimes = 200;

type Tell = (destination: string, headers: Record<string, string | number | boolean>) => void;

/** Tells what this user shows, and each change of it until the result is called. */
export function tellFollowers(tell: Tell): () => void {
  let hidden: readonly string[] | undefined;
  let isHiddenTold = false;
  let mouse: ViewTouch | undefined;
  const move = onceIn(0, () => {
    const movement = readMovement(isHiddenTold ? undefined : hidden);
    isHiddenTold = true;
    if (movement) tell('/syncMovement', { ...readPointer(mouse), ...movement });
  });
  const moveAlone = onceIn(sometimes, () => {
    const movement = readMovement();
    if (movement) tell('/syncCamera', movement);
  });
  const pointAlone = onceIn(sometimes, () => tell('/syncMouse', readPointer(mouse)));
  const point = ({ pointerType, locationX, locationY }: ViewTouchEvent) => {
    // A finger hides what it points at, and is gone afterwards.
    const isFinger = pointerType === 'touch';
    if (isFinger && !mouse) return;
    mouse = isFinger ? undefined : { locationX, locationY };
    move.ask();
    pointAlone.ask();
  };
  const hide = () => {
    const now = readHidden();
    if (now.join() === hidden?.join()) return;
    hidden = now;
    isHiddenTold = false;
    move.ask();
  };
  const pick = onceIn(0, () => readPicks((topoIdString, ctrl) => tell('/syncPick', { topoIdString, ctrl })));
  let renderMode: number | undefined;
  const style = () => {
    if (renderMode === modelLook.state.renderMode) return;
    renderMode = modelLook.state.renderMode;
    tell('/syncRenderMode', { renderMode });
  };
  const seenThrough = new Set<string>();
  const seeThrough = () => {
    for (const top of assemblyManager.instanceTree ?? [])
      for (const instance of top.subtree()) {
        const { id: instanceId, transparent } = instance;
        if (transparent === seenThrough.has(instanceId)) continue;
        tell('/syncSetInstanceTransparent', { instanceId, transparent });
        // What sits in it changes with it. If that looks different here, it is told next.
        for (const { id } of instance.subtree())
          if (transparent) seenThrough.add(id);
          else seenThrough.delete(id);
      }
  };
  hide();
  pick.ask();
  style();
  seeThrough();
  // Followers see the answer too, and so they get what was drawn before they came.
  if (sketchMode.active) kernel.ask('aside', [KernelCommands.getSketchData(0)]);
  const ends = [
    eventBus.on('cameraChange', move.ask),
    eventBus.on('cameraChange', moveAlone.ask),
    eventBus.on('touchMove', point),
    clippingManager.subscribe(move.ask),
    eventBus.on('selectElementsChanged', pick.ask),
    modelLook.subscribe(style),
    instanceTreeView.subscribe(seeThrough),
    instanceTreeView.subscribe(hide),
    move.cancel,
    moveAlone.cancel,
    pointAlone.cancel,
    pick.cancel,
  ];
  return () => {
    for (const end of ends) end();
  };
}

/** Does the work so many ms after it was asked for, however often that was. With 0 it is once a turn. */
function onceIn(pause: number, work: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return {
    ask() {
      timer ??= setTimeout(() => {
        timer = undefined;
        work();
      }, pause);
    },
    cancel: () => clearTimeout(timer),
  };
}
