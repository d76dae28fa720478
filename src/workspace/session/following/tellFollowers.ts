import { eventBus } from '../../../common/eventBus.ts';
import { appStore } from '../../scene/appStore.ts';
import { clippingManager } from '../../scene/effects/ClippingManager.ts';
import type { FollowHub } from './FollowHub.ts';
import { readPicks } from './pickSync.ts';
import { readMovement } from './sharedView.ts';

type Tell = (destination: string, headers: Record<string, string | number | boolean>) => void;

/** Tells what this user shows, and each change of it until the result is called. */
export function tellFollowers(hub: FollowHub, tell: Tell): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** All that moves in one turn goes as one message. */
  const move = () => {
    timer ??= setTimeout(() => {
      timer = undefined;
      const movement = readMovement();
      // A finger points nowhere while it isn't down.
      if (movement) tell('/syncMovement', { x: 0, y: 0, z: 0, ...movement });
    }, 0);
  };
  const pick = () => readPicks(hub, (topoIdString, ctrl) => tell('/syncPick', { topoIdString, ctrl }));
  let renderMode: number | undefined;
  const style = () => {
    if (renderMode === appStore.state.renderMode) return;
    renderMode = appStore.state.renderMode;
    tell('/syncRenderMode', { renderMode });
  };
  move();
  pick();
  style();
  const ends = [
    eventBus.on('cameraChange', move),
    clippingManager.subscribe(move),
    eventBus.on('selectElementsChanged', pick),
    appStore.subscribe(style),
    () => clearTimeout(timer),
  ];
  return () => {
    for (const end of ends) end();
  };
}
