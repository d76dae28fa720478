import { eventBus } from '../../../common/eventBus.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { instanceTreeView } from '../../model/assembly/instanceTreeView.ts';
import { appStore } from '../../scene/appStore.ts';
import { clippingManager } from '../../scene/effects/ClippingManager.ts';
import type { FollowHub } from './FollowHub.ts';
import { readHidden } from './hiddenInside.ts';
import { readPicks } from './pickSync.ts';
import { readMovement } from './sharedView.ts';

type Tell = (destination: string, headers: Record<string, string | number | boolean>) => void;

/** Tells what this user shows, and each change of it until the result is called. */
export function tellFollowers(hub: FollowHub, tell: Tell): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let hidden: readonly string[] | undefined;
  let isHiddenTold = false;
  /** All that moves in one turn goes as one message. */
  const move = () => {
    timer ??= setTimeout(() => {
      timer = undefined;
      const movement = readMovement(isHiddenTold ? undefined : hidden);
      isHiddenTold = true;
      // A finger points nowhere while it isn't down.
      if (movement) tell('/syncMovement', { x: 0, y: 0, z: 0, ...movement });
    }, 0);
  };
  const hide = () => {
    const now = readHidden();
    if (now.join() === hidden?.join()) return;
    hidden = now;
    isHiddenTold = false;
    move();
  };
  const pick = () => readPicks(hub, (topoIdString, ctrl) => tell('/syncPick', { topoIdString, ctrl }));
  let renderMode: number | undefined;
  const style = () => {
    if (renderMode === appStore.state.renderMode) return;
    renderMode = appStore.state.renderMode;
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
  pick();
  style();
  seeThrough();
  const ends = [
    eventBus.on('cameraChange', move),
    clippingManager.subscribe(move),
    eventBus.on('selectElementsChanged', pick),
    appStore.subscribe(style),
    instanceTreeView.subscribe(seeThrough),
    instanceTreeView.subscribe(hide),
    () => clearTimeout(timer),
  ];
  return () => {
    for (const end of ends) end();
  };
}
