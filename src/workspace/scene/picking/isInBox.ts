import { type Box2, type BufferGeometry, type Camera, type Object3D, Vector2, Vector3 } from 'three';

/** The place of the canvas in the window, in pixels. */
type CanvasRect = Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>;

/**
 * Whether a box drawn on the screen selects an element's display object: it has to lie inside, or where touching is
 * enough, to have a corner inside or a line across.
 */
export function isInBox(
  object: Object3D,
  box: Box2,
  touching: boolean,
  camera: Camera,
  canvas: CanvasRect,
): boolean {
  const points = cornersOf(object).map(point => toPixels(point, camera, canvas));
  if (points.length === 0) return false;
  const inside = points.every(({ x, y }) => x > box.min.x && x < box.max.x && y > box.min.y && y < box.max.y);
  if (inside || !touching) return inside;
  if (points.some(point => box.containsPoint(point))) return true;
  const diagonals: [Vector2, Vector2][] = [
    [box.min, box.max],
    [new Vector2(box.min.x, box.max.y), new Vector2(box.max.x, box.min.y)],
  ];
  return points.some((end, i) => {
    const start = points[i - 1];
    return start !== undefined && diagonals.some(([from, to]) => cross(start, end, from, to));
  });
}

/** The corners of what is drawn first, in the world. */
function cornersOf(object: Object3D): Vector3[] {
  const [drawn] = object.children as (Object3D & { geometry?: BufferGeometry })[];
  if (!drawn) return [];
  drawn.updateWorldMatrix(true, false);
  if ('isSprite' in drawn) return [new Vector3().setFromMatrixPosition(drawn.matrixWorld)];
  const { attributes } = drawn.geometry ?? {};
  // A wide line keeps its segments apart from the shape that draws them.
  const lists = attributes?.instanceStart
    ? [attributes.instanceStart, attributes.instanceEnd]
    : [attributes?.position];
  const [first] = lists;
  if (!first) return [];
  return Array.from({ length: first.count }).flatMap((_, i) =>
    lists.flatMap(list =>
      list ? [new Vector3().fromBufferAttribute(list, i).applyMatrix4(drawn.matrixWorld)] : [],
    ),
  );
}

function toPixels(point: Vector3, camera: Camera, { left, top, width, height }: CanvasRect): Vector2 {
  const { x, y } = point.project(camera);
  return new Vector2(((x + 1) / 2) * width + left, ((1 - y) / 2) * height + top);
}

/** Tells whether two segments cross. */
function cross(a: Vector2, b: Vector2, c: Vector2, d: Vector2): boolean {
  const side = (from: Vector2, to: Vector2, point: Vector2) =>
    Math.sign((to.x - from.x) * (point.y - from.y) - (to.y - from.y) * (point.x - from.x));
  return side(a, b, c) * side(a, b, d) < 0 && side(c, d, a) * side(c, d, b) < 0;
}
