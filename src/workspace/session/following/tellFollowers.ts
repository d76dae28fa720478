import { eventBus } from '../../../common/eventBus.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { instanceTreeView } from '../../model/assembly/instanceTreeView.ts';
import { clippingManager } from '../../scene/effects/ClippingManager.ts';
import { modelLook } from '../../scene/modelLook.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import { KernelCommands } from '../hub/KernelCommand.ts';
import { kernel } from '../hub/kernel.ts';
import { readHidden } from './hiddenInside.ts';
import { readPicks } from './pickSync.ts';
import { readMovement } from './sharedView.ts';

type Tell = (destination: string, headers: Record<string, string | number | boolean>) => void;

/** Tells what this user shows, and each change of it until the result is called. */
export function tellFollowers(tell: Tell): () => void {
  let hidden: readonly string[] | undefined;
  let isHiddenTold = false;
  const move = onceATurn(() => {
    const movement = readMovement(isHiddenTold ? undefined : hidden);
    isHiddenTold = true;
    // A finger points nowhere while it isn't down.
    if (movement) tell('/syncMovement', { x: 0, y: 0, z: 0, ...movement });
  });
  const hide = () => {
    const now = readHidden();
    if (now.join() === hidden?.join()) return;
    hidden = now;
    isHiddenTold = false;
    move.ask();
  };
  const pick = onceATurn(() => readPicks((topoIdString, ctrl) => tell('/syncPick', { topoIdString, ctrl })));
  let renderMode: number | undefined;
  const style = () => {
    if (renderMode === modelLook.state.renderMode) return;
    renderMode = modelLook.state.renderMode;
    tell('/syncRenderMode', { renderMode });
  };
  const seenThrough = new Set<string>();
  const seeThrough = () => {
    const { instances } = assemblyManager;
    const changed = new Set(instances.filter(({ id, transparent }) => transparent !== seenThrough.has(id)));
    for (const { id, transparent, parent } of changed) {
      if (transparent) seenThrough.add(id);
      else seenThrough.delete(id);
      // What sits in another one changes with it.
      if (!parent || !changed.has(parent))
        tell('/syncSetInstanceTransparent', { instanceId: id, transparent });
    }
  };
  hide();
  pick.ask();
  style();
  seeThrough();
  // A follower sees the answer too, and with it what has been drawn before he came.
  if (sketchMode.active) kernel.ask('aside', [KernelCommands.getSketchData(0)]);
  const ends = [
    eventBus.on('cameraChange', move.ask),
    clippingManager.subscribe(move.ask),
    eventBus.on('selectElementsChanged', pick.ask),
    modelLook.subscribe(style),
    instanceTreeView.subscribe(seeThrough),
    instanceTreeView.subscribe(hide),
    move.cancel,
    pick.cancel,
  ];
  return () => {
    for (const end of ends) end();
  };
}

/** Does the work once, when the turn is over in which it was asked for. */
function onceATurn(work: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return {
    ask() {
      timer ??= setTimeout(() => {
        timer = undefined;
        work();
      }, 0);
    },
    cancel: () => clearTimeout(timer),
  };
}
