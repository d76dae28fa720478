// What labels are drawn with: over the model, unless it says otherwise. Labels of one look share a material.
import { DoubleSide, MeshBasicMaterial, type MeshBasicMaterialParameters } from 'three';
import { LineMaterial } from 'three/addons/lines/LineMaterial.js';
import { eventBus } from '../../../common/eventBus.ts';
import { onTop } from '../materials/pens.ts';
import { glyphSheet } from './glyphSheet.ts';
import { labelUnit } from './reader.ts';

/**
 * Dash, gap and where a line begins in them, in the units of labels. Dots between the spaced dashes make a centre
 * line.
 */
const dashes = { dashes: [7, 4, 0], dots: [2, 3, 0], spaced: [12, 7, 0], between: [2, 17, 4.5] } as const;
export type Dash = keyof typeof dashes;

const makeBrush = (more: MeshBasicMaterialParameters = {}) =>
  new MeshBasicMaterial({
    alphaMap: glyphSheet.texture ?? null,
    vertexColors: true,
    side: DoubleSide,
    forceSinglePass: true,
    ...onTop,
    ...more,
  });

class InkMaterials {
  private readonly pens = new Map<string, LineMaterial>();
  private brush?: MeshBasicMaterial;
  private signBrush?: MeshBasicMaterial;
  private dashScale = 1;

  constructor() {
    // Dashes keep their length on the screen.
    eventBus.on('attenuateSize', camera => {
      this.dashScale = 1 / labelUnit(camera);
      for (const pen of this.pens.values()) pen.dashScale = this.dashScale;
    });
  }

  /** For all letters and filled shapes. Their colours are in their geometry. */
  get paint(): MeshBasicMaterial {
    this.brush ??= makeBrush();
    return this.brush;
  }

  /** For names that stand in the model. The model can hide them. */
  get sign(): MeshBasicMaterial {
    this.signBrush ??= makeBrush({ depthTest: true });
    return this.signBrush;
  }

  /** The colours of the lines are in their geometry. */
  line(width = 1, dash?: Dash): LineMaterial {
    const key = `${width} ${dash}`;
    let pen = this.pens.get(key);
    if (!pen) {
      // Thinner lines would break up on the screens of phones.
      pen = new LineMaterial({ linewidth: 0.4 + 0.8 * width, vertexColors: true, ...onTop });
      if (dash) {
        const [dashSize, gapSize, dashOffset] = dashes[dash];
        Object.assign(pen, { dashed: true, dashSize, gapSize, dashOffset, dashScale: this.dashScale });
      }
      this.pens.set(key, pen);
    }
    return pen;
  }

  /** The materials outlive the renderer and would keep it in memory. */
  release(): void {
    for (const pen of this.pens.values()) pen.dispose();
    this.brush?.dispose();
    this.signBrush?.dispose();
    glyphSheet.release();
  }
}

export const inkMaterials = new InkMaterials();
