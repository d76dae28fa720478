import { ValueLabel } from '../../commands/panel/ValueLabel.ts';
import { scene } from '../../scene/currentScene.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import type { Measure } from './Measure.ts';

type Edit = (measure: Measure, label: HTMLElement) => void;

/** Numbers beside what they measure. With `edit` a tap on one changes it. */
export class ValueLabels {
  private readonly labels: ValueLabel[] = [];

  show(measures: readonly Measure[], edit?: Edit): void {
    measures.forEach((measure, i) => {
      const label = this.labels[i] ?? new ValueLabel();
      this.labels[i] = label;
      const text = measure.sign + Number(measure.value.toFixed(2));
      label.show(text, edit && (element => edit(measure, element)));
      label.position.copy(fromXoy(measure.at));
    });
    for (const label of this.labels.splice(measures.length)) label.removeFromParent();
    scene?.render();
  }

  clear(): void {
    this.show([]);
  }
}
