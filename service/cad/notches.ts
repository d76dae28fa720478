// The loader of OBJ files fans a face with many corners out from the first one. That covers the notches in it.
import { Vector2 } from 'three';
import { fillRims } from '../model/geometry/fillRims.ts';
import { normalOf, type Triangle } from '../model/geometry/mesh.ts';
import { add, dot, planeAxes, pointAt, unit, type Vec3 } from '../model/geometry/vector.ts';

/** The text of an OBJ file, with triangles in place of each face that has a notch. */
export function withNotches(text: string): string {
  const points: number[] = [];
  // A backslash joins two lines.
  return text.replace(/\\\r?\n/g, '').replace(/^[ \t]*([vf])[ \t]+(.*)/gm, (line, kind, rest) => {
    const words: string[] = rest.trim().split(/\s+/);
    if (kind === 'v') points.push(...words.slice(0, 3).map(Number));
    if (kind === 'v' || words.length < 4) return line;
    const corners = words.map(word => {
      const place = Number.parseInt(word, 10);
      // Places below 0 count back from the latest point.
      return pointAt(points, place > 0 ? place - 1 : points.length / 3 + place);
    });
    return hasNotch(corners) ? filled(corners, words) : line;
  });
}

const normalsOf = (corners: readonly Vec3[]): Vec3[] =>
  corners.slice(2).map((corner, i) => normalOf([corners[0], corners[i + 1], corner] as Triangle));

function hasNotch(corners: readonly Vec3[]): boolean {
  const normals = normalsOf(corners);
  const whole = normals.reduce(add);
  return normals.some(normal => dot(normal, whole) < 0);
}

function filled(corners: readonly Vec3[], words: readonly string[]): string {
  const [x, y] = planeAxes(unit(normalsOf(corners).reduce(add)));
  const places = fillRims([corners.map(corner => new Vector2(dot(corner, x), dot(corner, y)))]);
  return places.map((place, i) => `${i % 3 === 0 ? '\nf' : ''} ${words[place]}`).join('');
}
