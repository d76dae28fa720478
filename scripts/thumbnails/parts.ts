// The machine parts on the sample projects' pictures, put together from a few shapes. Lengths are free: the camera
// fits whatever stands there. The z axis points up.
import {
  BoxGeometry,
  type BufferGeometry,
  CylinderGeometry,
  ExtrudeGeometry,
  LatheGeometry,
  type Material,
  MeshStandardMaterial,
  Path,
  Shape,
  Vector2,
} from 'three';

export type Piece = { geometry: BufferGeometry; material: Material };

const steel = 0xb9c2cc;
const dark = 0x4a5563;
const blue = 0x3f74b8;
const brass = 0xd3a653;
const copper = 0xc97f56;
const green = 0x5b9a78;
const white = 0xe7ebf0;

const turn = Math.PI * 2;
const around = (count: number, radius: number, start = 0) =>
  Array.from({ length: count }, (_, at): [number, number] => {
    const angle = start + (at / count) * turn;
    return [Math.cos(angle) * radius, Math.sin(angle) * radius];
  });

const circle = (radius: number, [x, y]: [number, number] = [0, 0]) => {
  const path = new Path();
  path.absarc(x, y, radius, 0, turn);
  return path;
};

function plate(shape: Shape, holes: Path[], height: number, bevel = 0.6) {
  shape.holes.push(...holes);
  return new ExtrudeGeometry(shape, {
    depth: height - 2 * bevel,
    bevelSize: bevel,
    bevelThickness: bevel,
    bevelOffset: -bevel,
    bevelSegments: 2,
    curveSegments: 40,
  }).translate(0, 0, bevel);
}

const disc = (radius: number, height: number, bore = 0, holes: Path[] = []) => {
  const shape = new Shape();
  shape.absarc(0, 0, radius, 0, turn);
  return plate(shape, bore ? [circle(bore), ...holes] : holes, height);
};

const slab = (width: number, depth: number, height: number, holes: Path[] = [], corner = 3) => {
  const [x, y] = [width / 2, depth / 2];
  const shape = new Shape();
  shape.absarc(x - corner, y - corner, corner, 0, turn / 4);
  shape.absarc(corner - x, y - corner, corner, turn / 4, turn / 2);
  shape.absarc(corner - x, corner - y, corner, turn / 2, (turn * 3) / 4);
  shape.absarc(x - corner, corner - y, corner, (turn * 3) / 4, turn);
  return plate(shape, holes, height);
};

function gear(teeth: number, radius: number, height: number, holes: Path[], twist = 0) {
  const shape = new Shape();
  const tooth = turn / teeth;
  const depth = (radius * 4.2) / teeth;
  for (let at = 0; at < teeth; at += 1)
    for (const [share, r] of [
      [0, radius - depth],
      [0.22, radius - depth],
      [0.36, radius],
      [0.58, radius],
      [0.74, radius - depth],
    ] as const) {
      const angle = (at + share) * tooth;
      const point = [Math.cos(angle) * r, Math.sin(angle) * r] as const;
      if (at + share === 0) shape.moveTo(...point);
      else shape.lineTo(...point);
    }
  shape.closePath();
  shape.holes.push(...holes);
  const geometry = new ExtrudeGeometry(shape, {
    depth: height,
    steps: twist ? 12 : 1,
    bevelEnabled: false,
    curveSegments: 40,
  });
  const position = geometry.getAttribute('position');
  for (let at = 0; at < position.count && twist; at += 1) {
    const [x, y, angle] = [position.getX(at), position.getY(at), (position.getZ(at) / height) * twist];
    position.setXY(at, x * Math.cos(angle) - y * Math.sin(angle), x * Math.sin(angle) + y * Math.cos(angle));
  }
  geometry.computeVertexNormals();
  return geometry;
}

/** A body of revolution around z, given by its half section in pairs of radius and height. */
const lathe = (...section: [number, number][]) =>
  new LatheGeometry(
    section.map(([r, z]) => new Vector2(r, z)),
    72,
  ).rotateX(turn / 4);

const box = (width: number, depth: number, height: number) =>
  new BoxGeometry(width, depth, height).translate(0, 0, height / 2);

const piece = (geometry: BufferGeometry, color = steel): Piece => ({
  geometry,
  material: new MeshStandardMaterial({ color, metalness: 0.35, roughness: 0.42 }),
});
const copies = (places: [number, number][], make: () => BufferGeometry, colour = steel, z = 0) =>
  places.map(([x, y]) => piece(make().translate(x, y, z), colour));

const corners = (x: number, y: number): [number, number][] => [
  [x, y],
  [-x, y],
  [-x, -y],
  [x, -y],
];

const screw = () => disc(3, 3, 1.3);
const nut = () => new CylinderGeometry(6.5, 6.5, 5, 6).rotateX(turn / 4).translate(0, 0, 2.5);

/** An impeller's or a fan's blade, bent outwards. */
function blades(count: number, from: number, to: number, height: number) {
  return Array.from({ length: count }, (_, at) => {
    const shape = new Shape();
    const bend = (r: number) => ((r - from) / (to - from)) * 0.9;
    const radii = Array.from({ length: 13 }, (_, step) => from + ((to - from) * step) / 12);
    shape.setFromPoints([
      ...radii.map(r => new Vector2(Math.cos(bend(r)) * r, Math.sin(bend(r)) * r)),
      ...radii.reverse().map(r => new Vector2(Math.cos(bend(r) + 0.07) * r, Math.sin(bend(r) + 0.07) * r)),
    ]);
    return piece(
      new ExtrudeGeometry(shape, { depth: height, bevelEnabled: false }).rotateZ((at / count) * turn),
      blue,
    );
  });
}

export const parts: Record<string, () => Piece[]> = {
  planetary: () => [
    piece(disc(50, 16, 41), dark),
    piece(gear(18, 16, 15, [circle(5)]), brass),
    ...around(3, 27).flatMap(([x, y]) => [
      piece(gear(14, 13, 14, [circle(4)]).translate(x, y, 0), steel),
      piece(disc(4, 19).translate(x, y, 0), blue),
    ]),
    ...copies(around(8, 45.5), screw, steel, 15),
  ],
  impeller: () => [
    piece(disc(50, 4, 7), steel),
    ...blades(9, 13, 49, 16),
    piece(lathe([7, 0], [7, 26], [11, 26], [16, 12], [20, 4]), steel),
  ],
  turret: () => [
    piece(
      slab(
        96,
        96,
        10,
        corners(39, 39).map(at => circle(4, at)),
        12,
      ),
      dark,
    ),
    piece(lathe([38, 10], [38, 16], [30, 22], [30, 42], [33, 45], [33, 52], [14, 52], [14, 46]), blue),
    ...copies(around(10, 25), screw, steel, 51),
  ],
  manifold: () => [
    piece(slab(110, 54, 34, [circle(7, [-35, 8]), circle(7, [-8, 8]), circle(7, [19, 8])]), steel),
    ...copies(
      [
        [-35, 8],
        [-8, 8],
        [19, 8],
      ],
      () => disc(11, 8, 7),
      brass,
      33,
    ),
    piece(disc(13, 24).translate(42, 2, 33), dark),
    ...[-30, 0, 30].map(x =>
      piece(
        disc(7, 10, 4)
          .rotateX(turn / 4)
          .translate(x, -27, 15),
        blue,
      ),
    ),
  ],
  pillow: () => [
    piece(slab(120, 40, 12, [circle(6, [-46, 0]), circle(6, [46, 0])], 6), blue),
    piece(
      disc(34, 34, 21)
        .rotateX(turn / 4)
        .translate(0, 17, 36),
      blue,
    ),
    piece(box(58, 34, 20).translate(0, 0, 8), blue),
    piece(
      disc(21, 36, 14)
        .rotateX(turn / 4)
        .translate(0, 18, 36),
      steel,
    ),
  ],
  endcap: () => [
    piece(
      disc(
        50,
        9,
        14,
        around(6, 32).map(at => circle(7, at)),
      ),
      white,
    ),
    piece(disc(50, 18, 45), white),
    piece(disc(20, 22, 13), white),
    piece(disc(13, 20, 7), steel),
    ...copies(around(8, 47, 0.2), () => disc(6, 14, 2.5), white),
  ],
  slide: () => [
    piece(slab(150, 46, 8, [], 2), dark),
    ...[-16, 16].map(y => piece(box(146, 7, 9).translate(0, y, 8), steel)),
    piece(
      disc(4, 140)
        .rotateY(turn / 4)
        .translate(-70, 0, 16),
      brass,
    ),
    piece(
      slab(
        48,
        52,
        10,
        corners(17, 19).map(at => circle(2.5, at)),
        3,
      ).translate(-12, 0, 17),
      blue,
    ),
    piece(box(8, 40, 22).translate(71, 0, 6), dark),
    piece(box(26, 26, 26).translate(90, 0, 4), dark),
  ],
  gearshaft: () =>
    [
      piece(disc(9, 150), steel),
      piece(disc(13, 70).translate(0, 0, 36), steel),
      piece(gear(24, 31, 30, [], 0.35).translate(0, 0, 56), steel),
      piece(disc(17, 9, 8).translate(0, 0, 22), brass),
      piece(disc(17, 9, 8).translate(0, 0, 112), brass),
    ].map(({ geometry, material }) => ({ geometry: geometry.rotateY(turn / 4), material })),
  flange: () => [
    piece(
      disc(
        50,
        11,
        22,
        around(8, 39).map(at => circle(4.5, at)),
      ),
      steel,
    ),
    piece(lathe([22, 10], [31, 10], [29, 18], [27, 34], [22, 34]), steel),
    ...copies(around(8, 39), nut, brass, 11),
  ],
  bracket: () => [
    piece(
      slab(
        84,
        60,
        10,
        corners(30, 18).map(at => circle(5, at)),
        6,
      ),
      green,
    ),
    piece(
      slab(84, 60, 10, [circle(17), ...around(4, 24, 0.785).map(at => circle(3, at))], 6)
        .rotateX(turn / 4)
        .translate(0, 30, 31),
      green,
    ),
    ...[-37, 37].map(x => {
      const rib = new Shape([new Vector2(0, 0), new Vector2(46, 0), new Vector2(0, 46)]);
      return piece(
        plate(rib, [], 7, 0.5)
          .rotateX(turn / 4)
          .rotateZ(-turn / 4)
          .translate(x - 3.5, 21, 9),
        green,
      );
    }),
  ],
  heatsink: () => [
    piece(
      slab(
        110,
        76,
        9,
        corners(49, 32).map(at => circle(3, at)),
        4,
      ),
      dark,
    ),
    ...Array.from({ length: 15 }, (_, at) => piece(box(2.6, 70, 25).translate(at * 6.2 - 43.4, 0, 8), dark)),
  ],
  piston: () => [
    piece(
      lathe(
        [0, 62],
        [34, 62],
        [36, 60],
        [36, 56],
        [34, 56],
        [34, 53],
        [36, 53],
        [36, 49],
        [34, 49],
        [34, 46],
        [36, 46],
        [36, 8],
        [31, 8],
        [31, 50],
        [0, 50],
      ),
      steel,
    ),
    piece(
      disc(9, 78, 5)
        .rotateX(turn / 4)
        .translate(0, 39, 28),
      brass,
    ),
  ],
  gear: () => [
    piece(gear(36, 50, 14, [circle(13), ...around(6, 29).map(at => circle(8, at))]), brass),
    piece(disc(19, 24, 10), brass),
  ],
  bearing: () => [
    piece(disc(50, 22, 41), steel),
    piece(disc(29, 22, 20), steel),
    piece(disc(39, 12, 31).translate(0, 0, 4), brass),
    ...around(9, 35).map(([x, y]) =>
      piece(
        lathe([0, 0], [3.5, 1.1], [6, 4], [7, 7.5], [6, 11], [3.5, 14], [0, 15]).translate(x, y, 4),
        dark,
      ),
    ),
  ],
  arm: () => [
    piece(disc(22, 14, 12, []), dark),
    piece(
      slab(
        112,
        20,
        10,
        [-22, 0, 22].map(x => circle(6, [x, 0])),
        9,
      ).translate(66, 0, 2),
      blue,
    ),
    piece(disc(19, 16, 7), blue),
    piece(
      disc(
        17,
        14,
        5,
        around(4, 11).map(at => circle(2, at)),
      ).translate(122, 0, 0),
      dark,
    ),
    piece(disc(13, 12).translate(122, 0, 13), copper),
  ],
  volute: () => [
    ...Array.from({ length: 40 }, (_, at) => {
      const [angle, radius] = [(at / 40) * turn * 0.98, 10 + at * 0.28];
      const ring = disc(radius, 7)
        .rotateX(turn / 4)
        .translate(34, 0, 22)
        .rotateZ(angle);
      return piece(ring, copper);
    }),
    piece(lathe([14, 20], [24, 20], [24, 42], [21, 46], [15, 46]), steel),
    piece(
      disc(
        27,
        5,
        15,
        around(6, 22).map(at => circle(2, at)),
      ).translate(0, 0, 44),
      steel,
    ),
    piece(
      disc(20, 46)
        .rotateX(turn / 4)
        .translate(34, 48, 22),
      copper,
    ),
    piece(
      slab(56, 56, 6, [circle(15), ...corners(22, 22).map(at => circle(3, at))], 6)
        .rotateX(turn / 4)
        .translate(34, 52, 22),
      steel,
    ),
  ],
  roller: () =>
    [
      piece(disc(6, 176).translate(0, 0, -13), steel),
      piece(disc(22, 150), dark),
      ...[0, 144].map(z => piece(disc(25, 7).translate(0, 0, z), blue)),
      piece(gear(16, 17, 6, []).translate(0, 0, 154), steel),
    ].map(({ geometry, material }) => ({ geometry: geometry.rotateY(turn / 4), material })),
  coupling: () =>
    [
      piece(disc(32, 34, 12), steel),
      piece(disc(32, 34, 12).translate(0, 0, 44), steel),
      piece(gear(6, 31, 12, [circle(13)]).translate(0, 0, 33), copper),
      ...around(3, 24).map(([x, y]) => piece(disc(4, 5, 2).translate(x, y, 77), dark)),
    ].map(({ geometry, material }) => ({ geometry: geometry.rotateY(turn / 5), material })),
  rod: () => [
    piece(disc(28, 18, 18), steel),
    piece(disc(16, 20, 9).translate(100, 0, -1), steel),
    piece(slab(66, 19, 10, [], 3).translate(55, 0, 4), steel),
    piece(slab(50, 9, 14, [], 3).translate(55, 0, 2), dark),
    piece(disc(18, 20, 15).translate(0, 0, -1), brass),
    piece(disc(9, 22, 6).translate(100, 0, -2), brass),
  ],
  mould: () => [
    piece(slab(118, 90, 14, [], 2), dark),
    piece(slab(104, 90, 24, [circle(18, [-24, 0]), circle(18, [24, 0])], 2).translate(0, 0, 14), steel),
    ...copies(
      [
        [-24, 0],
        [24, 0],
      ],
      () => disc(18, 12, 11),
      blue,
      14,
    ),
    ...copies(corners(43, 36), () => disc(5, 40), brass, 14),
  ],
};
