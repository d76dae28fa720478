// Whether the client shows the open sketch as the service holds it: everything once, in its place and with its size.
import { type Object3D, Vector3 } from 'three';
import { sketchElements } from '../../service/model/sketching/elements.ts';
import type { SketchData } from '../../service/model/state/sketch.ts';
import { DimensionElement } from '../../src/workspace/model/annotations/DimensionElement.ts';
import { CurveElement } from '../../src/workspace/model/elements/CurveElement.ts';
import { SketchPointElement } from '../../src/workspace/model/elements/pointElements.ts';
import { scene } from '../../src/workspace/scene/currentScene.ts';
import { sketchManager } from '../../src/workspace/scene/registry/sketchManager.ts';

interface Drawn {
  readonly id: number;
  /** The points of a line. A dimension has its value and the place of its text. */
  readonly numbers: readonly number[];
}

export function shownUnlike(sketch: SketchData | undefined): string[] {
  const shown = (scene?.entityGroup.children ?? []).flatMap(drawnBy);
  const missing = (sketch ? heldIn(sketch) : []).filter(held => {
    const place = shown.findIndex(other => isSame(held, other));
    return place < 0 || !shown.splice(place, 1);
  });
  return [
    ...missing.map(one => `the client doesn't show ${inWords(one)}`),
    ...shown.map(one => `the client still shows ${inWords(one)}`),
  ];
}

const isSame = (a: Drawn, b: Drawn) =>
  a.id === b.id &&
  a.numbers.length === b.numbers.length &&
  a.numbers.every((number, i) => Math.abs(number - (b.numbers[i] ?? Infinity)) < 0.05);

const inWords = ({ id, numbers }: Drawn) =>
  `${id} at ${[...numbers.slice(0, 3), '...', ...numbers.slice(-3)].map(one => (typeof one === 'number' ? Math.round(one) : one)).join(' ')}`;

const heldIn = (sketch: SketchData): Drawn[] =>
  sketchElements(sketch, 0, 0, true).flatMap(({ ID: id = 0, A, D, DimensionData }) => {
    const { Value = 0, Position = [] } = DimensionData ?? {};
    if (DimensionData) return { id, numbers: [Value, ...Array.from(Position)] };
    return A ? { id, numbers: Array.from(D?.[0]?.V ?? []) } : [];
  });

/** What is only a preview belongs to no sketch yet. */
function drawnBy(drawing: Object3D & { elementRef?: unknown }): Drawn[] {
  const { elementRef: element, visible, matrixWorld } = drawing;
  if (!visible || sketchManager.previewElementList.some(one => one === element)) return [];
  if (element instanceof DimensionElement) {
    const text = element.drawing?.getTextPosition().toArray() ?? [];
    return [{ id: Number(element.id), numbers: [element.params.systemValue ?? 0, ...text] }];
  }
  if (element instanceof SketchPointElement)
    return [{ id: Number(element.id), numbers: element.params.position.toArray() }];
  if (!(element instanceof CurveElement && element.work)) return [];
  const numbers = element.shapes.flatMap(({ attributes: { position } }) =>
    Array.from({ length: position?.count ?? 0 }, (_, i) =>
      new Vector3(position?.getX(i), position?.getY(i), position?.getZ(i))
        .applyMatrix4(matrixWorld)
        .toArray(),
    ).flat(),
  );
  return [{ id: Number(element.id), numbers }];
}
