import { type Camera, MathUtils, Vector3 } from 'three';
import { CSS2DObject } from 'three/addons/renderers/CSS2DRenderer.js';
import { scene } from '../../scene/currentScene.ts';
import { getLayout } from '../../scene/viewportLayout.ts';
import styles from './ValueLabel.module.css';

/** In pixels: what a finger may move on the label and still tap it. */
const tapSlack = 8;
/** In pixels, as in its style. */
const roomBeside = 10;
/** In pixels, as in its style: a digit, what is beside the text, the height, and the gap to the edge of the view. */
const [digit, padding, labelHeight, gap] = [7, 20, 32, 6];
/** In pixels: a number whose place lies further outside leaves the view with it. */
const farthest = 60;
const place = new Vector3();

/** A number in the 3D view. With `edit` a tap on it lets the user type another one: see `valueEntry`. */
export class ValueLabel extends CSS2DObject {
  declare element: HTMLButtonElement;
  /** Where a finger has come down on it. */
  private pressed?: { x: number; y: number };
  /** How far beside it a finger may come down, in pixels. */
  private readonly margin: number;

  /** In a drawing the next point may lie right beside the label, so that touches there aren't meant for it. */
  constructor({ isInDrawing = false } = {}) {
    super(document.createElement('button'));
    this.margin = isInDrawing ? 0 : roomBeside;
    this.element.className = `${styles.label} ${isInDrawing ? styles.drawn : styles.roomy}`;
    this.element.onpointerdown = this.take;
    this.element.onpointermove = this.handOver;
    scene?.css2DGroup.add(this);
  }

  /** At the edges of the view it moves in from its place, so that it can be read and tapped. */
  override onBeforeRender = (_renderer: unknown, _scene: unknown, camera: Camera) => {
    const view = getLayout() ?? { width: 0, height: 0 };
    const { x, y } = place.setFromMatrixPosition(this.matrixWorld).project(camera);
    const width = padding + digit * (this.element.textContent?.length ?? 0);
    this.center.set(
      shareBefore(((1 + x) * view.width) / 2, width, view.width),
      shareBefore(((1 - y) * view.height) / 2, labelHeight, view.height),
    );
  };

  show(text: string, edit?: (label: HTMLElement) => void): void {
    if (this.element.textContent !== text) this.element.textContent = text;
    this.element.disabled = !edit;
    this.element.onclick = ({ detail }) => {
      // The tap that sets a point ends in a click on whatever lies there by then, such as a label that has just come.
      const isMeant = this.pressed || detail === 0;
      this.pressed = undefined;
      if (isMeant) edit?.(this.element);
    };
  }

  /** Browsers give a label the touches around it too, which are meant for the view. */
  private readonly take = (event: PointerEvent) => {
    const { clientX: x, clientY: y } = event;
    const { left, right, top, bottom } = this.element.getBoundingClientRect();
    const { margin } = this;
    const isOnIt = x > left - margin && x < right + margin && y > top - margin && y < bottom + margin;
    if (isOnIt) this.pressed = { x, y };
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
}

/** How much of something of this size stands before its place: half of it, but where it would reach out of the room. */
function shareBefore(place: number, size: number, room: number): number {
  const beyond = (pixels: number) => MathUtils.clamp(pixels + gap, 0, size / 2 + farthest) / size;
  return 0.5 + beyond(place + size / 2 - room) - beyond(size / 2 - place);
}

/** The view takes the finger as if it had come down there. */
function passOn({ pointerId, pointerType, buttons }: PointerEvent, { x, y }: { x: number; y: number }): void {
  const down = new PointerEvent('pointerdown', { pointerId, pointerType, clientX: x, clientY: y, buttons });
  scene?.renderer?.domElement.dispatchEvent(down);
}
