// The view cube. Not called yet: on a phone the list of views takes its place. Whoever has the room puts it over the 3D
// view, in the same parent.
import { type PointerEvent, useEffect, useRef } from 'react';
import { LinearSRGBColorSpace, WebGLRenderer } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import { onSharpness } from '../../../common/onSharpness.ts';
import { useBusEvent } from '../../../common/useBusEvent.ts';
import { sharpness } from '../../scene/createRenderer.ts';
import { scene } from '../../scene/currentScene.ts';
import type { ViewTouchEvent } from '../../scene/types.ts';
import { touchOf } from './touchOf.ts';
import styles from './ViewCubeView.module.css';

/** The scene's view cube in a corner of its parent. A touch turns the camera and doesn't reach the model below. */
export function ViewCubeView() {
  const canvas = useRef<HTMLCanvasElement>(null);
  useBusEvent('cubeTouchStart', event => scene?.viewCube.onTouchDown(event));

  useEffect(() => {
    if (!canvas.current || !scene) return;
    const { viewCube } = scene;
    const renderer = new WebGLRenderer({ canvas: canvas.current, antialias: true, alpha: true });
    renderer.outputColorSpace = LinearSRGBColorSpace;
    const { clientWidth, clientHeight } = canvas.current;
    const sharpen = () => renderer.setDrawingBufferSize(clientWidth, clientHeight, sharpness());
    sharpen();
    viewCube.setRenderer(renderer);
    viewCube.setupView().catch(error => console.error('view cube', error));
    const stopFitting = onSharpness(() => {
      sharpen();
      viewCube.render();
    });
    return () => {
      stopFitting();
      viewCube.dispose();
      renderer.dispose();
      renderer.forceContextLoss();
    };
  }, []);

  function touch(event: PointerEvent): void {
    event.stopPropagation();
    const finger = touchOf(event);
    eventBus.emit('cubeTouchStart', { ...finger, touches: [finger] } satisfies ViewTouchEvent);
  }

  return <canvas ref={canvas} className={styles.cube} onPointerDown={touch} />;
}
