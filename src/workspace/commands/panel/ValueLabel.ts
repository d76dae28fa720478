import { type Camera, MathUtils, Vector3 } from 'three';
import { CSS2DObject } from 'three/addons/renderers/CSS2DRenderer.js';
import { scene } from '../../scene/currentScene.ts';
import { getLayout } from '../../scene/viewportLayout.ts';
import styles from './ValueLabel.module.css';

/** In pixels: what a finger may move on the label and still tap it. */
const tapSlack = 8;
/** In pixels: about what most numbers take, with some room beside them. */
const usualWidth = 72;
const place = new Vector3();

/** A number in the 3D view. With `edit` a tap on it lets the user type another one: see `valueEntry`. */
export class ValueLabel extends CSS2DObject {
  declare element: HTMLButtonElement;
  /** Where a finger has come down on it. */
  private pressed?: { x: number; y: number };

  constructor() {
    super(document.createElement('button'));
    this.element.className = styles.label ?? '';
    this.element.onpointerdown = ({ clientX, clientY }) => {
      this.pressed = { x: clientX, y: clientY };
    };
    this.element.onpointermove = this.handOver;
    scene?.css2DGroup.add(this);
  }

  /** At the edges of the view it moves in from its place, so that it can be read and tapped. */
  override onBeforeRender = (_renderer: unknown, _scene: unknown, camera: Camera) => {
    const { width } = getLayout() ?? { width: 0 };
    const { x } = place.setFromMatrixPosition(this.matrixWorld).project(camera);
    const left = ((x + 1) * width - usualWidth) / 2;
    const beyond = (pixels: number) => MathUtils.clamp(pixels / usualWidth, 0, 1);
    this.center.x = 0.5 + beyond(left + usualWidth - width) - beyond(-left);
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

  /**
   * Only taps are meant for it. A finger that goes on to move draws or turns the model, so the view takes it as if it
   * had come down there: browsers give labels the touches around them too.
   */
  private readonly handOver = ({ pointerId, pointerType, clientX, clientY, buttons }: PointerEvent) => {
    const { pressed } = this;
    if (!pressed || buttons === 0) return;
    if (Math.hypot(clientX - pressed.x, clientY - pressed.y) < tapSlack) return;
    this.pressed = undefined;
    const place = { pointerId, pointerType, clientX: pressed.x, clientY: pressed.y, buttons };
    scene?.renderer?.domElement.dispatchEvent(new PointerEvent('pointerdown', place));
  };
}
