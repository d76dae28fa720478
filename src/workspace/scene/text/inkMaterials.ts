// What labels are drawn with: over the model, never hidden by it. Labels of one look share a material.
import { type Color, DoubleSide, MeshBasicMaterial } from 'three';
import { LineMaterial } from 'three/addons/lines/LineMaterial.js';
import { onTop } from '../materials/pens.ts';
import { glyphSheet } from './glyphSheet.ts';

/** Dashes and the gaps behind them, in labels' units. */
const dashes = { long: [6, 3], dots: [1, 3] } as const;
export type Dash = keyof typeof dashes;

class InkMaterials {
  private readonly pens = new Map<string, LineMaterial>();
  private brush?: MeshBasicMaterial;

  /** For all letters and filled shapes: their colour is in their geometry. */
  get paint(): MeshBasicMaterial {
    this.brush ??= new MeshBasicMaterial({
      alphaMap: glyphSheet.texture ?? null,
      vertexColors: true,
      side: DoubleSide,
      forceSinglePass: true,
      ...onTop,
    });
    return this.brush;
  }

  line(color: Color, width = 1, dash?: Dash): LineMaterial {
    const key = `${color.getHexString()} ${width} ${dash}`;
    let pen = this.pens.get(key);
    if (!pen) {
      // Finer lines break up on the screens of phones.
      pen = new LineMaterial({ color, linewidth: 0.4 + 0.8 * width, ...onTop });
      if (dash) {
        const [dashSize, gapSize] = dashes[dash];
        Object.assign(pen, { dashed: true, dashSize, gapSize });
      }
      this.pens.set(key, pen);
    }
    return pen;
  }

  /** Dashes keep their length on the screen. */
  fitDashes(unit: number): void {
    for (const pen of this.pens.values()) if (pen.dashed) pen.dashScale = 1 / unit;
  }

  /** They outlive the renderer, which they would keep alive. */
  release(): void {
    for (const pen of this.pens.values()) pen.dispose();
    this.brush?.dispose();
    glyphSheet.release();
  }
}

export const inkMaterials = new InkMaterials();
