import { CSS2DObject } from 'three/addons/renderers/CSS2DRenderer.js';
import { scene } from '../../scene/currentScene.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import type { Measure } from './Measure.ts';
import styles from './ValueLabels.module.css';

type Edit = (measure: Measure, label: HTMLElement) => void;

/** Numbers beside what they measure. With `edit` a tap on one changes it. */
export class ValueLabels {
  private readonly labels: CSS2DObject[] = [];

  show(measures: readonly Measure[], edit?: Edit): void {
    measures.forEach((measure, i) => {
      const label = this.labels[i] ?? makeLabel();
      this.labels[i] = label;
      const button = label.element as HTMLButtonElement;
      button.textContent = measure.sign + Number(measure.value.toFixed(2));
      button.disabled = !edit;
      button.onclick = () => edit?.(measure, button);
      label.position.copy(fromXoy(measure.at));
    });
    for (const label of this.labels.splice(measures.length)) label.removeFromParent();
    scene?.render();
  }

  clear(): void {
    this.show([]);
  }
}

function makeLabel(): CSS2DObject {
  const button = document.createElement('button');
  button.className = styles.label ?? '';
  const label = new CSS2DObject(button);
  scene?.css2DGroup.add(label);
  return label;
}
