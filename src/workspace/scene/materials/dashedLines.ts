import { LineDashedMaterial } from 'three';
import { LineMaterial } from 'three/addons/lines/LineMaterial.js';

/** Draws dashes a third as long, which looks dotted beside the dashed line. */
const dotScale = 3;

export class DashedWideLineMaterial extends LineMaterial {
  dotMaterial?: DashedWideLineMaterial;

  /** The dotted copy, made once and shared like the material itself. */
  getDotLineMaterial(): DashedWideLineMaterial {
    if (!this.dotMaterial) {
      this.dotMaterial = this.clone();
      this.dotMaterial.dashScale *= dotScale;
    }
    return this.dotMaterial;
  }
}

export class DashedThinLineMaterial extends LineDashedMaterial {
  dotMaterial?: DashedThinLineMaterial;

  getDotLineMaterial(): DashedThinLineMaterial {
    if (!this.dotMaterial) {
      this.dotMaterial = this.clone();
      this.dotMaterial.scale *= dotScale;
    }
    return this.dotMaterial;
  }
}

export type DashedMaterial = DashedWideLineMaterial | DashedThinLineMaterial;
