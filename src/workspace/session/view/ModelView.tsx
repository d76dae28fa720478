import { useEffect, useRef, useState } from 'react';
import { onSharpness } from '../../../common/onSharpness.ts';
import { scene } from '../../scene/currentScene.ts';
import { startFrameLoop } from '../../scene/frameLoop.ts';
import { setLayout } from '../../scene/viewportLayout.ts';
import { type KeptView, showView } from './keptView.ts';
import styles from './ModelView.module.css';
import { prepareSelection, takeRenderer } from './preparedRenderer.ts';
import { selectOnTap } from './selectOnTap.ts';
import { slideWithView } from './slideWithView.ts';
import { watchPicture } from './watchPicture.ts';

/** It begins with the whole model, unless the user has looked at it before. */
export function ModelView({ seen }: { seen?: KeptView | undefined }) {
  const view = useRef<HTMLDivElement>(null);
  const atFirst = useRef(seen);
  const [failed, setFailed] = useState(false);

  useEffect(() => {
    if (!view.current) return;
    try {
      const end = showScene(view.current);
      if (atFirst.current) showView(atFirst.current);
      return end;
    } catch (error) {
      console.error('no 3D view', error);
      setFailed(true);
    }
  }, []);
  useEffect(selectOnTap, []);

  return (
    <div ref={view} className={styles.view} data-testid="model-view">
      {failed && <p className={styles.failed}>当前设备不支持三维显示</p>}
    </div>
  );
}

/** Draws the scene in the view until the function that it returns is called. */
function showScene(view: HTMLElement): () => void {
  const renderer = takeRenderer();
  renderer.domElement.className = styles.canvas ?? '';
  view.append(renderer.domElement);
  const layOut = () => {
    // It fills its parent, so points of the screen are counted from its corner, like touches.
    const { offsetLeft: left, offsetTop: top, clientWidth: width, clientHeight: height } = view;
    setLayout({ left, top, width, height });
  };
  layOut();
  scene?.cameraTransition.zoomToFit();
  scene?.cameraTransition.arrive();
  scene?.setRenderer(renderer);
  const stopLoop = startFrameLoop();
  const stopWatching = watchPicture(renderer.domElement);
  const stopPreparing = prepareSelection(renderer);
  const stopFitting = onSharpness(() => scene?.fitToLayout());
  const slide = slideWithView(view);
  const resizing = new ResizeObserver(() => slide(layOut));
  resizing.observe(view);
  return () => {
    renderer.domElement.remove();
    resizing.disconnect();
    stopFitting();
    stopWatching();
    stopPreparing();
    stopLoop();
  };
}
