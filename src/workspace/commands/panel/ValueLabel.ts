import { MathUtils, type Vector2Like } from 'three';
import { CSS2DObject } from 'three/addons/renderers/CSS2DRenderer.js';
import { scene } from '../../scene/currentScene.ts';
import { canvasGestures } from '../../scene/gestures/canvasGestures.ts';
import { letThrough } from '../../scene/picking/canMean.ts';
import { getLayout } from '../../scene/viewportLayout.ts';
import styles from './ValueLabel.module.css';
import type { AskedValue } from './valueEntry.ts';

/** In pixels: what a finger may move on the label and still tap it. */
const tapSlack = 8;
/** In pixels, as in its style: how far beside it a finger may come down. */
const roomBeside = 10;
/** In pixels, as in its style: a digit, what is beside the text, the height, and the gap to the edge of the view. */
const [digit, padding, labelHeight, gap] = [7, 20, 32, 6];
/** In pixels: a number whose place lies further outside leaves the view with it, unless it is kept there. */
const farthest = 60;

/** A number in the 3D view. With `edit` a tap on it lets the user type another one: see `valueEntry`. */
export class ValueLabel extends CSS2DObject {
  declare element: HTMLButtonElement;
  /** Where a finger has come down on it. */
  private pressed?: { x: number; y: number };
  private readonly isInDrawing: boolean;
  private readonly isKept: boolean;

  /**
   * In a drawing the next point may lie under the label, where a finger that draws in a steady pace goes on, or right
   * beside it, where touches aren't meant for it. A number that is kept in view can be changed wherever its place lies.
   */
  constructor({ isInDrawing = false, isKept = false } = {}) {
    super(document.createElement('button'));
    this.isInDrawing = isInDrawing;
    this.isKept = isKept;
    this.element.className = `${styles.label} ${isInDrawing ? styles.drawn : styles.roomy}`;
    this.element.disabled = true;
    this.element.onpointerdown = this.take;
    this.element.onpointermove = this.handOver;
    scene?.css2DGroup.add(this);
  }

  override onBeforeRender = () => {
    const [place, seen] = [this.place, this.seenAt];
    this.element.style.translate = `${seen.x - place.x}px ${seen.y - place.y}px`;
  };

  /**
   * Where its middle shows, in pixels of the view. At the edges it moves in from its place, so that it can be read and
   * tapped.
   */
  get seenAt(): Vector2Like {
    const { x, y } = this.place;
    const { width, height } = getLayout() ?? { width: 0, height: 0 };
    const ownWidth = padding + digit * (this.element.textContent?.length ?? 0);
    return { x: this.within(width, x, ownWidth), y: this.within(height, y, labelHeight) };
  }

  /** Also of a number that has just left the view, because the user has given another value before. */
  getBoundingClientRect(): DOMRect {
    const { left = 0, top = 0 } = scene?.renderer?.domElement.getBoundingClientRect() ?? {};
    const { x, y } = this.seenAt;
    return new DOMRect(left + x, top + y - labelHeight / 2, 0, labelHeight);
  }

  private get place(): Vector2Like {
    return scene?.worldToScreen(this.position) ?? { x: 0, y: 0 };
  }

  show(text: string, edit?: (label: AskedValue['label']) => void): void {
    if (this.element.textContent !== text) this.element.textContent = text;
    // Whoever wants to type a size stops for it.
    if (edit && this.element.disabled)
      letThrough(this.element, this.isInDrawing ? canvasGestures.endOfPace : 0);
    this.element.disabled = !edit;
    this.element.onclick = ({ detail }) => {
      // The tap that sets a point ends in a click on whatever lies there by then, such as a label that has just come.
      const isMeant = this.pressed || detail === 0;
      this.pressed = undefined;
      if (isMeant) edit?.(this);
    };
  }

  /** Browsers give a label the touches around it too, which are meant for the view. */
  private readonly take = (event: PointerEvent) => {
    const { clientX: x, clientY: y } = event;
    const { left, right, top, bottom } = this.element.getBoundingClientRect();
    const margin = this.isInDrawing ? 0 : roomBeside;
    const isOnIt = x > left - margin && x < right + margin && y > top - margin && y < bottom + margin;
    // A busy phone hands a touch over late.
    const drawsOn = this.isInDrawing && event.timeStamp < canvasGestures.endOfPace;
    if (isOnIt && !drawsOn) this.pressed = { x, y };
    else passOn(event, { x, y });
  };

  /** Only taps are meant for it. A finger that goes on to move draws or turns the model. */
  private readonly handOver = (event: PointerEvent) => {
    const { pressed } = this;
    if (!pressed || event.buttons === 0) return;
    if (Math.hypot(event.clientX - pressed.x, event.clientY - pressed.y) < tapSlack) return;
    this.pressed = undefined;
    passOn(event, pressed);
  };

  /** Moves the middle of something of this size so that it doesn't reach out of the room. */
  private within(room: number, middle: number, size: number): number {
    const most = this.isKept ? Number.POSITIVE_INFINITY : size / 2 + farthest;
    const beyond = (pixels: number) => MathUtils.clamp(pixels + gap, 0, most);
    return middle + beyond(size / 2 - middle) - beyond(middle + size / 2 - room);
  }
}

/** The view takes the finger as if it had come down there. */
export function passOn(
  { pointerId, pointerType, buttons }: PointerEvent,
  { x, y }: { x: number; y: number },
): void {
  const down = new PointerEvent('pointerdown', { pointerId, pointerType, clientX: x, clientY: y, buttons });
  scene?.renderer?.domElement.dispatchEvent(down);
}
