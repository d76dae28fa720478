// A finger hides the point that it sets, so what lies under it shows beside it, enlarged.
import type { Vector3 } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import { scene } from '../../scene/currentScene.ts';
import type { GestureEvent } from '../../scene/gestures/GestureTaker.ts';
import styles from './loupe.module.css';

/** In pixels: the size of the glass, and how far beside and above the finger its middle stands. */
const size = 112;
const gap = 80;
/** A finger that is hardly beside what it draws from leaves the glass where it is. */
const clear = 24;
const enlarged = 2;
/** What a size above the shape takes. */
const numberRoom = 36;

class Loupe {
  private canvas?: HTMLCanvasElement;
  private stopCopying?: () => void;
  private finger = { x: 0, y: 0 };
  /** -1 stands left of the finger, where the right hand hides nothing. */
  private side = -1;

  /** `drawnFrom` is where the finger draws from: the glass stays on the other side. */
  show({ locationX: x, locationY: y }: GestureEvent, drawnFrom?: Vector3): void {
    const view = scene?.renderer?.domElement;
    if (!view || !scene) return;
    this.finger = { x, y };
    this.canvas ??= this.open(view);
    const from = drawnFrom && scene.worldToScreen(drawnFrom);
    const way = from ? x - from.x : 0;
    if (Math.abs(way) > clear) this.side = Math.sign(way);
    // At the edge of the view it changes sides, and rises above what is drawn there. Straight above the finger it would
    // cover what is drawn downwards.
    const left = x + this.side * gap;
    const isAtEdge = left < size / 2 || left > view.clientWidth - size / 2;
    if (isAtEdge) this.side *= -1;
    const low = isAtEdge && from ? Math.min(y, from.y) - numberRoom - size / 2 : y - gap;
    const top = Math.max(Math.min(low, y - gap), size / 2);
    this.canvas.style.transform = `translate(${x + this.side * gap - size / 2}px, ${top - size / 2}px)`;
    scene.render();
  }

  hide(): void {
    this.canvas?.remove();
    this.canvas = undefined;
    this.stopCopying?.();
    this.stopCopying = undefined;
  }

  private open(view: HTMLCanvasElement): HTMLCanvasElement {
    const canvas = document.createElement('canvas');
    canvas.className = styles.loupe ?? '';
    canvas.width = size * devicePixelRatio;
    canvas.height = canvas.width;
    view.parentElement?.append(canvas);
    this.stopCopying = eventBus.on('afterFrame', () => this.copy(view));
    return canvas;
  }

  private copy(view: HTMLCanvasElement): void {
    const pen = this.canvas?.getContext('2d');
    if (!pen) return;
    const scale = view.width / view.clientWidth;
    const seen = (size / enlarged) * scale;
    const { x, y } = this.finger;
    const { width } = pen.canvas;
    pen.clearRect(0, 0, width, width);
    pen.drawImage(view, x * scale - seen / 2, y * scale - seen / 2, seen, seen, 0, 0, width, width);
  }
}

export const loupe = new Loupe();
