// The arrows around the cube: triangles that tilt and turn the view, arcs that roll it.
import {
  BufferGeometry,
  DoubleSide,
  Group,
  LineBasicMaterial,
  LineLoop,
  MathUtils,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  Shape,
  ShapeGeometry,
  Vector2,
} from 'three';
import { noDepth } from '../materials/pens.ts';

/** The cube view's extent in its own units. */
export const SCREEN_SIZE = 170;
const LINE_COLOR = '#6A6A6A';
const ARROW_COLOR = '#C7C7C7';

export type ArrowName = 'upTri' | 'downTri' | 'leftTri' | 'rightTri' | 'leftUp' | 'rightUp';

/** An arrow turns the view by 45° about one of the camera's axes. */
export const arrowTurns: Record<ArrowName, { axis: 'right' | 'up' | 'back'; angle: number }> = {
  upTri: { axis: 'right', angle: Math.PI / 4 },
  downTri: { axis: 'right', angle: -Math.PI / 4 },
  leftTri: { axis: 'up', angle: Math.PI / 4 },
  rightTri: { axis: 'up', angle: -Math.PI / 4 },
  leftUp: { axis: 'back', angle: -Math.PI / 4 },
  rightUp: { axis: 'back', angle: Math.PI / 4 },
};

export const isArrow = (name: string): name is ArrowName => name in arrowTurns;

const polar = (radius: number, degrees: number) =>
  new Vector2(radius * SCREEN_SIZE, 0).rotateAround(new Vector2(), MathUtils.degToRad(degrees));

/** A triangle whose tip touches the view's border at the given angle. */
function triangle(degrees: number): Vector2[] {
  return [
    [0.5, 0],
    [0.43, 0.05],
    [0.43, -0.05],
  ].map(([x = 0, y = 0]) =>
    new Vector2(x, y).multiplyScalar(SCREEN_SIZE).rotateAround(new Vector2(), MathUtils.degToRad(degrees)),
  );
}

/** A ring sector from 18° to 45°, up or down, that ends in an arrow head. */
function arc(side: 1 | -1): Vector2[] {
  const angles = Array.from({ length: 33 }, (_, i) => side * (18 + (27 * i) / 32));
  return [
    ...angles.map(angle => polar(0.45, angle)),
    polar(0.42, side * 45),
    polar(0.465, side * 55),
    polar(0.51, side * 45),
    ...angles.reverse().map(angle => polar(0.48, angle)),
  ];
}

const outlines: Record<ArrowName, Vector2[]> = {
  upTri: triangle(90),
  downTri: triangle(-90),
  leftTri: triangle(180),
  rightTri: triangle(0),
  leftUp: arc(1),
  rightUp: arc(-1),
};

/** The arrows and their hit squares carry the arrow's name; the lines around them can't be hit. */
export function createArrows(): { arrows: Group; lines: Group } {
  const arrows = new Group();
  const lines = new Group();
  const fill = new MeshBasicMaterial({ color: ARROW_COLOR, side: DoubleSide, depthTest: false });
  const target = new MeshBasicMaterial({ colorWrite: false, side: DoubleSide });
  const line = new LineBasicMaterial({ color: LINE_COLOR, transparent: true, ...noDepth });
  for (const [name, points] of Object.entries(outlines)) {
    const arrow = new Mesh(new ShapeGeometry(new Shape(points)), fill);
    const size = points.length === 3 ? 60 : 40;
    const square = new Mesh(new PlaneGeometry(size, size), target);
    square.position.set(points[0]?.x ?? 0, points[0]?.y ?? 0, 0);
    arrow.name = name;
    square.name = name;
    arrows.add(arrow, square);
    lines.add(new LineLoop(new BufferGeometry().setFromPoints(points), line));
  }
  return { arrows, lines };
}
