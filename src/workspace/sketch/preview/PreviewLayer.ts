import { Group, type PointsMaterial, type Vector3 } from 'three';
import { sprite } from '../../model/elements/points.ts';
import { scene } from '../../scene/currentScene.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { Strokes } from '../../scene/Strokes.ts';
import type { Shape } from './shapes.ts';

export type Mark = { material: PointsMaterial; at: Vector3 };

/** Shows what a tool is about to draw. A thousand moves of the finger allocate nothing on the graphics card. */
export class PreviewLayer {
  private readonly group = new Group();
  private readonly marks = new Group();
  private readonly lines = new Strokes(materialStore.getMaterial('SketchCurveMaterials', 'preview'));
  private readonly dashes = new Strokes(materialStore.getMaterial('PreviewGeoMaterials', 'intellLine'));

  private shapes: readonly Shape[] = [];
  private symbols: readonly Mark[] = [];
  private readonly kept = new Set<readonly Shape[]>();

  /** What stands in the group of previews goes with the running command. */
  constructor() {
    this.group.add(this.lines, this.dashes, this.marks);
    this.group.matrixAutoUpdate = false;
    this.group.matrix.copy(sketchManager.matrix);
    scene?.tempGroup.add(this.group);
    this.clear();
  }

  show(shapes: readonly Shape[], symbols: readonly Mark[] = []): void {
    this.shapes = shapes;
    this.symbols = symbols;
    this.draw();
  }

  /** Shows these too, until the result is called. */
  keep(shapes: readonly Shape[]): () => void {
    this.kept.add(shapes);
    this.draw();
    return () => {
      this.kept.delete(shapes);
      this.draw();
    };
  }

  clear(): void {
    this.show([]);
  }

  dispose(): void {
    this.group.removeFromParent();
    this.lines.geometry.dispose();
    this.dashes.geometry.dispose();
    scene?.render();
  }

  private draw(): void {
    const shapes = [...this.kept, this.shapes].flat();
    this.lines.draw(shapes.flatMap(({ lines = [] }) => lines));
    this.dashes.draw(shapes.flatMap(({ dashes = [] }) => dashes));
    // A white ring sets a point off from whatever lies behind it.
    const looks = (['pointRing', 'pointPreview'] as const).map(look =>
      materialStore.getMaterial('PreviewGeoMaterials', look),
    );
    const places = shapes.flatMap(({ points = [], rim = [] }) => [...points, ...rim]);
    const points = looks.flatMap(material => places.map(at => ({ material, at })));
    // Sprites share one geometry, so new ones cost nothing.
    this.marks.clear();
    for (const { material, at } of [...points, ...this.symbols]) this.marks.add(sprite(material, at));
    this.group.updateMatrixWorld(true);
    scene?.render();
  }
}
