// The edited sketch has hundreds of curves with some points and constraints each. They are drawn with one object for each look. Other
// sketches are one object each: they lie among see-through bodies, which need an order.
import {
  BufferAttribute,
  BufferGeometry,
  InstancedInterleavedBuffer,
  InterleavedBufferAttribute,
  type Material,
  Matrix4,
  type Object3D,
  Points,
} from 'three';
import type { LineMaterial } from 'three/addons/lines/LineMaterial.js';
import { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { LineSegmentsGeometry } from 'three/addons/lines/LineSegmentsGeometry.js';
import { ElementType } from '../enums.ts';

/** A wide line, or a single point at its own place. */
type Stroke = (LineSegments2 | Points) & { material: Material };

const kinds: readonly (ElementType | undefined)[] = [
  ElementType.CURVE,
  ElementType.POINT,
  ElementType.CONSTRAINT,
];
const identity = new Matrix4();

export class JoinedCurves {
  private known = new Map<Material, Joined>();
  private found = new Map<Material, Stroke[]>();

  /** Takes the parts of an object that can be drawn together and gives back the others. */
  take(object: Object3D): readonly Object3D[] {
    if (!kinds.includes(object.elementRef?.type)) return [object];
    const others: Object3D[] = [];
    this.gather(object, others);
    return others;
  }

  /** Draws what was taken since the last call, and nothing else. */
  join(): Object3D[] {
    const before = this.known;
    this.known = new Map();
    for (const [material, strokes] of this.found) {
      const known = before.get(material);
      if (known?.isOf(strokes)) {
        this.known.set(material, known);
        before.delete(material);
      } else this.known.set(material, new Joined(strokes));
    }
    for (const joined of before.values()) joined.dispose();
    this.found.clear();
    return [...this.known.values()].map(({ object }) => object);
  }

  dispose(): void {
    this.found.clear();
    this.join();
  }

  private gather(object: Object3D, others: Object3D[]): void {
    if (!object.visible) return;
    if ('isGroup' in object) for (const child of object.children) this.gather(child, others);
    else if (isStroke(object)) {
      const same = this.found.get(object.material);
      if (same) same.push(object);
      else this.found.set(object.material, [object]);
    } else others.push(object);
  }
}

const isStroke = (object: Object3D): object is Stroke =>
  object instanceof Points
    ? object.geometry.attributes.position?.count === 1
    : object instanceof LineSegments2 && object.matrixWorld.equals(identity);

class Joined {
  readonly object: Object3D & { geometry: BufferGeometry };
  private readonly geometries: readonly BufferGeometry[];
  private readonly places: Float32Array;

  constructor(strokes: readonly Stroke[]) {
    this.geometries = strokes.map(({ geometry }) => geometry);
    this.places = placesOf(strokes);
    const [first] = strokes;
    this.object =
      first instanceof Points
        ? new Points(
            new BufferGeometry().setAttribute('position', new BufferAttribute(this.places, 3)),
            first.material,
          )
        : new LineSegments2(joinLines(strokes), first?.material as LineMaterial);
    this.object.renderOrder = first?.renderOrder ?? 0;
  }

  /** Runs in each frame of a drag. */
  isOf(strokes: readonly Stroke[]): boolean {
    const { geometries, places } = this;
    if (strokes.length !== geometries.length) return false;
    for (let i = 0; i < strokes.length; i++) {
      const { geometry, matrixWorld } = strokes[i] as Stroke;
      if (geometry !== geometries[i]) return false;
      for (let axis = 0; axis < 3; axis++)
        if (places[3 * i + axis] !== Math.fround(matrixWorld.elements[12 + axis] as number)) return false;
    }
    return true;
  }

  dispose(): void {
    this.object.geometry.dispose();
  }
}

function placesOf(strokes: readonly Stroke[]): Float32Array {
  const places = new Float32Array(3 * strokes.length);
  for (const [i, { matrixWorld }] of strokes.entries()) places.set(matrixWorld.elements.slice(12, 15), 3 * i);
  return places;
}

function joinLines(lines: readonly Stroke[]): LineSegmentsGeometry {
  const geometry = new LineSegmentsGeometry().setPositions(numbersOf(lines, 'instanceStart'));
  const lengths = numbersOf(lines, 'instanceDistanceStart');
  if (lengths.length === 0) return geometry;
  const pairs = new InstancedInterleavedBuffer(lengths, 2, 1);
  geometry.setAttribute('instanceDistanceStart', new InterleavedBufferAttribute(pairs, 1, 0));
  geometry.setAttribute('instanceDistanceEnd', new InterleavedBufferAttribute(pairs, 1, 1));
  return geometry;
}

/** The numbers for the starts of segments stand in one list with those for their ends. */
function numbersOf(lines: readonly Stroke[], name: string): Float32Array {
  const lists = lines.flatMap(({ geometry }) => {
    const attribute = geometry.getAttribute(name);
    return attribute instanceof InterleavedBufferAttribute ? [attribute.data.array] : [];
  });
  const numbers = new Float32Array(lists.reduce((sum, { length }) => sum + length, 0));
  let at = 0;
  for (const list of lists) {
    numbers.set(list, at);
    at += list.length;
  }
  return numbers;
}
