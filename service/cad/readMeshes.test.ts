import { expect, test } from 'vitest';
import { readObj, readStl } from './readMeshes.ts';

const corners = [0, 1].flatMap(x => [0, 1].flatMap(y => [0, 1].map(z => [x, y, z])));
/** A cube with its sides as squares, by the places of their corners. */
const sides = [
  [0, 1, 3, 2],
  [4, 6, 7, 5],
  [0, 4, 5, 1],
  [2, 3, 7, 6],
  [0, 2, 6, 4],
  [1, 5, 7, 3],
];
const triangles = sides.flatMap(([a = 0, b = 0, c = 0, d = 0]) => [
  [a, b, c],
  [a, c, d],
]);

/** Some programs begin with the word for text, and write more behind the last triangle. */
function binaryCube(size: number): Buffer {
  const file = Buffer.alloc(84 + 50 * triangles.length + 2);
  file.write('solid');
  file.writeUInt32LE(triangles.length, 80);
  triangles.forEach((triangle, at) => {
    const values = triangle.flatMap(corner => corners[corner] ?? []);
    for (const [place, value] of values.entries())
      file.writeFloatLE(value * size, 84 + 50 * at + 12 + 4 * place);
  });
  return file;
}

const facet = (triangle: readonly number[]) =>
  `facet normal 0 0 0 outer loop ${triangle.map(at => `vertex ${corners[at]?.join(' ')}`).join(' ')} endloop endfacet`;
const nowhere =
  'facet normal 0 0 0\nouter loop\nvertex 0 0 0\nvertex nan nan nan\nvertex 0 0 1\nendloop\nendfacet';
const solid = (name: string) => `solid ${name}\n${triangles.map(facet).join('\n')}\nendsolid`;

const bodiesOf = ({ parts }: ReturnType<typeof readStl>) =>
  Object.values(parts).flatMap(({ bodies }) => bodies);
const read = (reader: typeof readStl, files: Record<string, string | Uint8Array>) =>
  bodiesOf(
    reader(
      new Map(Object.entries(files).map(([name, text]) => [name, Buffer.from(text)])),
      Object.keys(files)[0] ?? '',
    ),
  );

// Scans and small parts come in metres, too.
test.each([0.002, 50])('a cube of %d stays one, with sharp edges', size => {
  const [body] = read(readStl, { '上盖.STL': binaryCube(size) });
  expect(body).toMatchObject({ name: '上盖', mesh: { V: { length: 3 * 24 }, I: { length: 36 } } });
  expect((body?.mass?.volume ?? 0) / size ** 3).toBeCloseTo(1);
});

test('each solid and each group is a body, in the colour of its material', () => {
  // In the code of old Chinese programs. Nothing is in the first one.
  const stl = Buffer.from(`solid \xbf\xd5\nendsolid\n${solid('\xd7\xf3')}\n${solid('\xd3\xd2')}`, 'latin1');
  expect(read(readStl, { 'a.stl': stl }).map(({ name }) => name)).toEqual(['左', '右']);
  expect(read(readStl, { 'a.stl': solid('Pin').toUpperCase() })).toMatchObject([{ name: 'PIN' }]);
  expect(read(readStl, { 'a.stl': solid('').replace(' ', '') })).toMatchObject([{ name: 'a' }]);
  const points = corners.map(corner => `v ${corner.join(' ')}`).join('\n');
  const side = (at: number) => `f ${sides[at]?.map(corner => corner + 1).join(' ')}`;
  // Some programs leave a loose edge in a body.
  const obj = `${points}\ng 底\nusemtl red\n${side(0)}\nl 1 2 \\\n3\nusemtl blue\n${side(1)}\ng 顶\nusemtl other\n${side(2)}`;
  const bodies = read(readObj, {
    'a.obj': obj,
    'a.mtl': 'newmtl red\nKd 1 0 0\nd 0.4\nnewmtl blue\nKd 0 0 0.5\nnewmtl other\nmap_Kd wood.png',
  });
  expect(bodies.map(({ name, color, opacity }) => `${name} ${color} ${opacity}`)).toEqual([
    '底 #ff0000 0.4',
    '底 #000080 1',
    '顶 undefined 1',
  ]);
  const [pictured] = read(readObj, { 'a.obj': obj, 'a.mtl': 'newmtl red\nKd 0 0 0\nmap_Kd wood.png' });
  expect(pictured?.color).toBe(undefined);
});

test('a triangle that lies nowhere is left out', () => {
  expect(read(readStl, { 'a.stl': solid(`Pin\n${nowhere}`) })).toMatchObject([{ mass: { volume: 1 } }]);
});

test('a notch in a face stays open', () => {
  const points = ['0 0', '9 0', '9 1', '1 1', '1 5', '0 5'].map(point => `v ${point} 0`).join('\n');
  const [body] = read(readObj, { 'a.obj': `${points}\nf -1 -6 -5 -4 -3 -2` });
  expect(body?.mass).toMatchObject({ area: expect.closeTo(13), volume: 0 });
});

test('what is partly inside out has its centre in its middle', () => {
  const points = [...corners, ...corners.map(([x = 0, ...rest]) => [x + 9, ...rest.map(value => value / 2)])];
  const [right, wrong] = [sides, sides.map(side => side.map(corner => corner + 8).reverse())];
  const faces = [...right, ...wrong].map(side => `f ${side.map(corner => corner + 1).join(' ')}`);
  const obj = [...points.map(point => `v ${point.join(' ')}`), ...faces].join('\n');
  expect(read(readObj, { 'a.obj': obj })).toMatchObject([{ mass: { volume: 0, center: [5, 0.5, 0.5] } }]);
});

test.each([
  ['a part of a file', binaryCube(1).subarray(0, 300)],
  ['something else', 'solid but no facets'],
  ['points that are no numbers', binaryCube(Number.NaN)],
  ['a part with several triangles that lie nowhere', solid(`Pin\n${nowhere}\n${nowhere}`)],
])('%s is refused', (_, content) => {
  expect(() => read(readStl, { 'a.stl': content })).toThrow();
});
