import type { Vector3 } from 'three';
import type { Inference } from '../inference/infer.ts';
import { highlightRelated, linesOf, symbolsOf } from '../inference/showSuggestions.ts';
import type { Size } from '../labels/Measure.ts';
import { ValueLabels } from '../labels/ValueLabels.ts';
import { PreviewLayer } from '../preview/PreviewLayer.ts';
import type { Shape } from '../preview/shapes.ts';

/** What a drawing tool shows of the next shape while the pointer is in the view. */
export class HoverView {
  private readonly layer = new PreviewLayer();
  private readonly labels = new ValueLabels();

  /** The next point would come to this place, and make these shapes. */
  follow(place: Inference, shapes: readonly Shape[], sizes: readonly Size[]): void {
    highlightRelated(place);
    this.layer.show([{ points: [place.at] }, linesOf(place), ...shapes], symbolsOf(place));
    this.labels.show(sizes);
  }

  /** Only the points that are already set stay in sight. */
  leave(points: readonly Vector3[]): void {
    this.show([{ points }]);
    this.hideSizes();
  }

  show(shapes: readonly Shape[]): void {
    this.layer.show(shapes);
  }

  hideSizes(): void {
    this.labels.clear();
  }

  dispose(): void {
    this.layer.dispose();
    this.hideSizes();
  }
}
