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

/**
 * A rim shows ink on bodies and selected faces that are nearly as dark: dark ink has a light one, light ink a dark one.
 * That of a line is drawn under all lines, that of a character with itself: the sheet has it in red.
 */
const rimOpacity = 0.7;
const rim = 'vec3(dot(vColor.rgb, vec3(0.3, 0.6, 0.1)) < 0.55 ? 1.0 : 0.2)';
const lineRim = `diffuseColor.rgb = ${rim};`;
const letterRim = `
  vec2 letter = texture2D(alphaMap, vAlphaMapUv).gr;
  float around = ${rimOpacity} * letter.y * (1.0 - letter.x);
  diffuseColor.rgb = mix(diffuseColor.rgb, ${rim}, around / max(letter.x + around, 0.001));
  diffuseColor.a *= letter.x + around;`;

const replacing = (piece: string, other: string) => (program: { fragmentShader: string }) => {
  program.fragmentShader = program.fragmentShader.replace(piece, other);
};

/** Thinner lines would break up on the screens of phones. */
const widthOf = (width: number) => 0.4 + 0.8 * width;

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
    if (!this.brush) {
      this.brush = makeBrush();
      this.brush.onBeforeCompile = replacing('#include <alphamap_fragment>', letterRim);
    }
    return this.brush;
  }

  /** For names that stand in the model. The model can hide them. */
  get sign(): MeshBasicMaterial {
    this.signBrush ??= makeBrush({ depthTest: true });
    return this.signBrush;
  }

  lineRim(width = 1): LineMaterial {
    const key = `rim ${width}`;
    let pen = this.pens.get(key);
    if (!pen) {
      const look = { color: 0xffffff, opacity: rimOpacity, linewidth: widthOf(width) + 3 };
      pen = new LineMaterial({ ...look, vertexColors: true, ...onTop });
      pen.onBeforeCompile = replacing('#include <color_fragment>', lineRim);
      this.pens.set(key, pen);
    }
    return pen;
  }

  /** The colours of the lines are in their geometry. */
  line(width = 1, dash?: Dash): LineMaterial {
    const key = `${width} ${dash}`;
    let pen = this.pens.get(key);
    if (!pen) {
      pen = new LineMaterial({ linewidth: widthOf(width), vertexColors: true, ...onTop });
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
