import { CSS2DObject } from 'three/addons/renderers/CSS2DRenderer.js';
import { scene } from '../../scene/currentScene.ts';
import styles from './ValueLabel.module.css';

/** A number in the 3D view. With `edit` a tap on it lets the user type another one: see `valueEntry`. */
export class ValueLabel extends CSS2DObject {
  declare element: HTMLButtonElement;

  constructor() {
    super(document.createElement('button'));
    this.element.className = styles.label ?? '';
    scene?.css2DGroup.add(this);
  }

  show(text: string, edit?: (label: HTMLElement) => void): void {
    if (this.element.textContent !== text) this.element.textContent = text;
    this.element.disabled = !edit;
    this.element.onclick = () => edit?.(this.element);
  }
}
