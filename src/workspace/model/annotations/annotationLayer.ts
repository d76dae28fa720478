// Draws all dimensions and labels with a few calls, however many there are. Each of them stands in the scene where it
// belongs, to be hidden, moved and picked, but holds nothing that is drawn.
import { Group, Mesh, type Object3D } from 'three';
import { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { eventBus } from '../../../common/eventBus.ts';
import { scene } from '../../scene/currentScene.ts';
import { RenderOrder } from '../../scene/enums.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import { type Dash, inkMaterials } from '../../scene/text/inkMaterials.ts';
import { PaintGeometry } from '../../scene/text/PaintGeometry.ts';
import { StrokeSheet } from '../../scene/text/StrokeSheet.ts';
import { whileOpen } from '../../scene/workspaceLife.ts';
import type { Ink } from './Ink.ts';

export interface Look {
  width: number;
  dash?: Dash;
}

interface Drawn extends Object3D {
  readonly ink: Ink;
  /** How its styled lines are drawn: in two goes for dashes with dots between them. */
  readonly looks: readonly Look[];
  /** Draws itself anew when the camera's zoom or side asks for it. */
  follow(): void;
}

/** What is drawn at once: all letters and filled shapes, and all lines of one look. */
class Sheet extends Group {
  override renderOrder = RenderOrder.annotation;
  private readonly paint = new PaintGeometry();
  private readonly lines = new Map<string, StrokeSheet>();
  private readonly rims = new Group();
  private readonly shapeRims = new StrokeSheet();

  constructor() {
    super();
    this.add(this.rims);
    this.show(new LineSegments2(this.shapeRims, inkMaterials.lineRim(1)), this.rims);
    this.show(new Mesh(this.paint, inkMaterials.paint));
  }

  draw(drawings: Iterable<Drawn>): void {
    // They lie on selected faces, but under the curves of an open sketch, which they would cut off at its dimensions.
    this.rims.renderOrder = sketchMode.active ? -1 : RenderOrder.annotation - 0.5;
    for (const drawn of [this.paint, this.shapeRims, ...this.lines.values()]) drawn.begin();
    for (const { ink, looks, matrixWorld } of drawings) {
      this.paint.add(ink.paint, matrixWorld);
      this.shapeRims.add(ink.rims, matrixWorld);
      this.linesOf({ width: 1 }).add(ink.strokes, matrixWorld);
      for (const look of looks) this.linesOf(look).add(ink.styled, matrixWorld);
    }
    for (const drawn of [this.paint, this.shapeRims, ...this.lines.values()]) drawn.end();
  }

  private linesOf({ width, dash }: Look): StrokeSheet {
    const key = `${width} ${dash}`;
    let strokes = this.lines.get(key);
    if (!strokes) {
      strokes = new StrokeSheet();
      this.lines.set(key, strokes);
      this.show(new LineSegments2(strokes, inkMaterials.line(width, dash)));
      this.show(new LineSegments2(strokes, inkMaterials.lineRim(width)), this.rims);
    }
    return strokes;
  }

  private show(object: Object3D, group: Group = this): void {
    object.frustumCulled = false;
    group.add(object);
  }
}

class AnnotationLayer {
  private readonly drawings = new Set<Drawn>();
  /** What the last frame has drawn. */
  private readonly shown = new Set<Drawn>();
  private sheet?: Sheet;
  private isStale = false;

  constructor() {
    eventBus.on('cameraChangeUpdate', () => this.drawings.forEach(follow));
    eventBus.on('beforeFrame', () => this.refresh());
  }

  changed(drawing: Drawn): void {
    this.drawings.add(drawing);
    this.isStale = true;
  }

  remove(drawing: Drawn): void {
    this.drawings.delete(drawing);
    this.shown.delete(drawing);
    this.isStale = true;
  }

  private refresh(): void {
    this.drawings.forEach(this.look);
    if (!this.isStale) return;
    this.isStale = false;
    this.openSheet()?.draw(this.shown);
  }

  /** Its owner may have been hidden or taken out of the scene. */
  private readonly look = (drawing: Drawn) => {
    const isShown = isInSight(drawing);
    if (isShown === this.shown.has(drawing)) return;
    if (isShown) this.shown.add(drawing);
    else this.shown.delete(drawing);
    this.isStale = true;
  };

  private openSheet(): Sheet | undefined {
    if (!scene || this.sheet?.parent === scene.scene) return this.sheet;
    this.sheet = new Sheet();
    scene.scene.add(this.sheet);
    // Otherwise the layer would keep the renderer of the closed document in memory.
    whileOpen(() => {
      this.sheet = undefined;
    });
    return this.sheet;
  }
}

const follow = (drawing: Drawn) => drawing.follow();

function isInSight(drawing: Object3D): boolean {
  let at: Object3D = drawing;
  while (at.visible && at.parent) at = at.parent;
  return at.visible && at === scene?.scene;
}

export const annotationLayer = new AnnotationLayer();
