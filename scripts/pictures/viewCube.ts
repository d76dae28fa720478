// The view cube's model: a cube with bevelled edges, in 6 faces, 12 edges and 8 corners that can be tapped one by
// one, and the name of each side as strokes that lie on its face.
import type { Pictures } from './picture.ts';

type Point = [number, number, number];
type Flat = [number, number];

/** Half the cube's size, and half the size of its flat faces. */
const half = 22;
const flat = 16;

const sides = { right: 0, left: 0, top: 1, bottom: 1, front: 2, back: 2 } as const;
type Side = keyof typeof sides;
const signs: Record<Side, 1 | -1> = { right: 1, left: -1, top: 1, bottom: -1, front: 1, back: -1 };

/** Edges by the two faces that they join. */
const edges: Record<string, [Side, Side]> = {
  top_edge_top: ['top', 'back'],
  top_edge_bottom: ['top', 'front'],
  top_edge_left: ['top', 'left'],
  top_edge_right: ['top', 'right'],
  bottom_edge_top: ['bottom', 'front'],
  bottom_edge_bottom: ['bottom', 'back'],
  bottom_edge_left: ['bottom', 'left'],
  bottom_edge_right: ['bottom', 'right'],
  right_edge_left: ['right', 'front'],
  right_edge_right: ['right', 'back'],
  left_edge_left: ['left', 'back'],
  left_edge_right: ['left', 'front'],
};

const corners: Record<string, [Side, Side, Side]> = {
  top_corner_right_top: ['top', 'right', 'back'],
  top_corner_right_bottom: ['top', 'right', 'front'],
  top_corner_left_bottom: ['top', 'left', 'front'],
  top_corner_left_top: ['top', 'left', 'back'],
  bottom_corner_right_top: ['bottom', 'right', 'front'],
  bottom_corner_right_bottom: ['bottom', 'right', 'back'],
  bottom_corner_left_top: ['bottom', 'left', 'front'],
  bottom_corner_left_bottom: ['bottom', 'left', 'back'],
};

/** Right and up on the screen for somebody who looks at the face. */
const frames: Record<Side, [Point, Point]> = {
  right: [
    [0, 0, -1],
    [0, 1, 0],
  ],
  left: [
    [0, 0, 1],
    [0, 1, 0],
  ],
  top: [
    [1, 0, 0],
    [0, 0, -1],
  ],
  bottom: [
    [1, 0, 0],
    [0, 0, 1],
  ],
  front: [
    [1, 0, 0],
    [0, 1, 0],
  ],
  back: [
    [-1, 0, 0],
    [0, 1, 0],
  ],
};

/** 右 左 上 下 前 后 as strokes in a square of 100. */
const glyphs: Record<Side, Flat[][]> = {
  right: [
    [
      [10, 72],
      [90, 72],
    ],
    [
      [46, 92],
      [38, 62],
      [26, 42],
      [8, 22],
    ],
    [
      [36, 44],
      [82, 44],
      [82, 10],
      [36, 10],
      [36, 44],
    ],
  ],
  left: [
    [
      [10, 74],
      [90, 74],
    ],
    [
      [44, 92],
      [38, 60],
      [26, 32],
      [8, 10],
    ],
    [
      [40, 44],
      [84, 44],
    ],
    [
      [62, 44],
      [62, 10],
    ],
    [
      [32, 10],
      [90, 10],
    ],
  ],
  top: [
    [
      [46, 88],
      [46, 12],
    ],
    [
      [46, 56],
      [78, 56],
    ],
    [
      [10, 12],
      [90, 12],
    ],
  ],
  bottom: [
    [
      [10, 86],
      [90, 86],
    ],
    [
      [48, 86],
      [48, 8],
    ],
    [
      [48, 62],
      [74, 44],
    ],
  ],
  front: [
    [
      [28, 94],
      [38, 80],
    ],
    [
      [72, 94],
      [62, 80],
    ],
    [
      [8, 76],
      [92, 76],
    ],
    [
      [18, 8],
      [18, 60],
      [50, 60],
      [50, 8],
      [42, 10],
    ],
    [
      [18, 44],
      [50, 44],
    ],
    [
      [18, 28],
      [50, 28],
    ],
    [
      [67, 60],
      [67, 24],
    ],
    [
      [86, 64],
      [86, 8],
      [76, 10],
    ],
  ],
  back: [
    [
      [82, 92],
      [50, 86],
      [22, 83],
    ],
    [
      [22, 83],
      [22, 48],
      [8, 10],
    ],
    [
      [22, 62],
      [92, 62],
    ],
    [
      [36, 42],
      [82, 42],
      [82, 10],
      [36, 10],
      [36, 42],
    ],
  ],
};
const strokeWidth = 8;
const textSize = 21;

class Model {
  readonly lines = ['mtllib viewCube.mtl'];
  private points = 0;

  mesh(name: string, material: string, polygons: Point[][]): void {
    this.lines.push(`o ${name}`, `usemtl ${material}`);
    for (const polygon of polygons) {
      for (const point of polygon) this.lines.push(`v ${point.map(n => Number(n.toFixed(3))).join(' ')}`);
      this.lines.push(`f ${polygon.map((_, i) => this.points + i + 1).join(' ')}`);
      this.points += polygon.length;
    }
  }
}

/** The corner of a face that lies towards the other given sides. */
function faceCorner(face: Side, towards: Partial<Record<0 | 1 | 2, number>>): Point {
  const point: Point = [0, 1, 2].map(axis => (towards[axis as 0 | 1 | 2] ?? 0) * flat) as Point;
  point[sides[face]] = signs[face] * half;
  return point;
}

const onFace = (face: Side, [x, y]: Flat, height: number): Point => {
  const [right, up] = frames[face];
  const point = right.map((r, axis) => r * x + (up[axis] ?? 0) * y) as Point;
  point[sides[face]] = signs[face] * height;
  return point;
};

/** A stroke as polygons: a bar for each piece, with its ends drawn out so that pieces meet without a notch. */
function bars(stroke: Flat[]): Flat[][] {
  return stroke.slice(1).map(([x2, y2], i) => {
    const [x1, y1] = stroke[i] ?? [0, 0];
    const along = strokeWidth / 2 / Math.hypot(x2 - x1, y2 - y1);
    const [dx, dy] = [(x2 - x1) * along, (y2 - y1) * along];
    return [
      [x1 - dx + dy, y1 - dy - dx],
      [x2 + dx + dy, y2 + dy - dx],
      [x2 + dx - dy, y2 + dy + dx],
      [x1 - dx - dy, y1 - dy + dx],
    ];
  });
}

const cube = new Model();
for (const side of Object.keys(sides) as Side[]) {
  const border: Flat[] = [
    [-flat, -flat],
    [flat, -flat],
    [flat, flat],
    [-flat, flat],
  ];
  cube.mesh(`face_${side}`, 'face', [border.map(corner => onFace(side, corner, half))]);
  cube.mesh(
    `text_${side}`,
    'text',
    glyphs[side]
      .flatMap(bars)
      .map(bar =>
        bar.map(([x, y]) =>
          onFace(side, [(x / 100 - 0.5) * textSize, (y / 100 - 0.5) * textSize], half + 0.1),
        ),
      ),
  );
}
for (const [name, [a, b]] of Object.entries(edges)) {
  const along = ([0, 1, 2] as const).find(axis => axis !== sides[a] && axis !== sides[b]) ?? 0;
  const end = (face: Side, other: Side, at: number) =>
    faceCorner(face, { [sides[other]]: signs[other], [along]: at });
  cube.mesh(name, 'edge', [[end(a, b, -1), end(a, b, 1), end(b, a, 1), end(b, a, -1)]]);
}
for (const [name, faces] of Object.entries(corners)) {
  const towards = Object.fromEntries(faces.map(face => [sides[face], signs[face]]));
  cube.mesh(name, 'corner', [faces.map(face => faceCorner(face, towards))]);
}

const colors = {
  face: '0.93 0.95 0.97',
  text: '0.08 0.2 0.36',
  edge: '0.79 0.84 0.89',
  corner: '0.71 0.77 0.85',
};
const materials = Object.entries(colors).map(([name, color]) => `newmtl ${name}\nKd ${color}\nillum 1`);

export default {
  'viewCube/viewCube.obj': cube.lines.join('\n'),
  'viewCube/viewCube.mtl': materials.join('\n\n'),
} satisfies Pictures;
