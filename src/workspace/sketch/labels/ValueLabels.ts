import { ValueLabel } from '../../commands/panel/ValueLabel.ts';
import type { AskedValue } from '../../commands/panel/valueEntry.ts';
import { rounded } from '../../model/annotations/drawings/valueText.ts';
import { scene } from '../../scene/currentScene.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { PointTol } from '../../scene/sketchPlane/tolerances.ts';
import type { Size } from './Measure.ts';

/** Numbers beside what they measure. With `edit` a tap on one changes it. */
export class ValueLabels {
  private readonly labels: ValueLabel[] = [];

  show<Shown extends Size>(
    all: readonly Shown[],
    edit?: (size: Shown, label: AskedValue['label']) => void,
  ): void {
    // Where both its points are one, a size has no place.
    const sizes = all.filter(({ value }) => value > PointTol);
    sizes.forEach((size, i) => {
      const label = this.labels[i] ?? new ValueLabel({ isInDrawing: true });
      this.labels[i] = label;
      const { sign = '', value, unit, at, variable } = size;
      const text = `${sign}${rounded(value)}${unit === '°' ? unit : ''}`;
      label.show(variable ? `<${text}>` : text, edit && (element => edit(size, element)));
      label.position.copy(fromXoy(at));
    });
    for (const label of this.labels.splice(sizes.length)) label.removeFromParent();
    scene?.render();
  }

  clear(): void {
    this.show([]);
  }
}
