import { Box3, BoxGeometry, BufferGeometry, Line, Mesh, Vector3 } from 'three';
import { expect, it } from 'vitest';
import { emptyWorkspace } from '../../model/testPart.ts';
import { frameOfMiddle, middlePlanes } from './middlePlanes.ts';

const [front] = middlePlanes;

// Blocks from one z to another.
it.each([
  [
    'through the origin of a block with a lug',
    [
      [-10, 10],
      [10, 14],
    ],
    0,
  ],
  [
    'through the middle of a lid that stands on its origin, with a pin below',
    [
      [0, 10],
      [-6, 0],
    ],
    2,
  ],
  ['through the middle of what lies far away', [[3000, 3010]], 3005],
])('cuts %s', (_, blocks, expected) => {
  const scene = emptyWorkspace();
  for (const [from = 0, to = 0] of blocks) {
    const block = new Mesh(new BoxGeometry(20, 20, to - from).translate(0, 0, (from + to) / 2));
    scene.entityGroup.add(Object.assign(block, { bodyBox: new Box3().setFromObject(block) }));
  }
  // A sketch stands far off, where nothing can be cut.
  const sketch = new BufferGeometry().setFromPoints([new Vector3(0, 0, 9000), new Vector3(0, 9, 9000)]);
  scene.entityGroup.add(new Line(sketch));
  expect(new Vector3().setFromMatrixPosition(frameOfMiddle(front)).z).toBeCloseTo(expected);
});
