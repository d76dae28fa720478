import { type PointerEvent, useEffect, useRef, useState } from 'react';
import { eventBus } from '../../../common/eventBus.ts';
import { createRenderer } from '../../scene/createRenderer.ts';
import { scene } from '../../scene/currentScene.ts';
import { startFrameLoop } from '../../scene/frameLoop.ts';
import type { ViewTouch, ViewTouchEvent } from '../../scene/types.ts';
import { setLayout } from '../../scene/viewportLayout.ts';
import styles from './ModelView.module.css';
import { selectOnTap } from './selectOnTap.ts';
import { touchOf } from './touchOf.ts';

/** The 3D view. It says on the event bus what fingers do on it, for whoever handles gestures. */
export function ModelView() {
  const view = useRef<HTMLDivElement>(null);
  const [failed, setFailed] = useState(false);
  const touches = useTouches();

  useEffect(() => {
    if (!view.current) return;
    try {
      return showScene(view.current);
    } catch (error) {
      console.error('no 3D view', error);
      setFailed(true);
    }
  }, []);
  useEffect(selectOnTap, []);

  return (
    <div ref={view} className={styles.view} data-testid="model-view" {...touches}>
      {failed ? (
        <p className={styles.failed}>当前设备不支持三维显示</p>
      ) : (
        <canvas className={styles.canvas} />
      )}
    </div>
  );
}

/** Draws the scene in the view until the function that it returns is called. */
function showScene(view: HTMLElement): () => void {
  const renderer = createRenderer(view.querySelector('canvas') as HTMLCanvasElement);
  const layOut = () => {
    // It fills its parent, so points of the screen are counted from its corner, like touches.
    const { offsetLeft: left, offsetTop: top, clientWidth: width, clientHeight: height } = view;
    setLayout({ left, top, width, height });
  };
  layOut();
  scene?.setRenderer(renderer);
  scene?.render();
  scene?.cameraTransition.zoomToFit();
  const stopLoop = startFrameLoop();
  const resizing = new ResizeObserver(layOut);
  resizing.observe(view);
  return () => {
    resizing.disconnect();
    stopLoop();
  };
}

/** Fingers, and a pressed mouse, as touches in pixels of the view. */
function useTouches() {
  const down = useRef(new Map<number, ViewTouch>());

  function tell(
    name: 'touchStart' | 'touchMove' | 'touchEnd',
    event: PointerEvent,
    change: (touch: ViewTouch) => void,
  ): void {
    const touch = touchOf(event);
    change(touch);
    const cancelled = event.type === 'pointercancel';
    const notice: ViewTouchEvent = { ...touch, touches: [...down.current.values()], cancelled };
    eventBus.emit(name, notice);
  }

  function lift(event: PointerEvent): void {
    if (down.current.has(event.pointerId))
      tell('touchEnd', event, () => down.current.delete(event.pointerId));
  }

  return {
    onPointerDown: (event: PointerEvent) =>
      tell('touchStart', event, touch => down.current.set(event.pointerId, touch)),
    onPointerMove(event: PointerEvent) {
      if (down.current.has(event.pointerId))
        tell('touchMove', event, touch => down.current.set(event.pointerId, touch));
    },
    onPointerUp: lift,
    onPointerCancel: lift,
  };
}
