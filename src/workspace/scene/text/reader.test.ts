/*
 * Checks the signs from `turnToReader` by carrying a text's two directions into camera space, and
 * checks how `setPosition` shifts a `DimensionText` for each anchor.
 */
import { Matrix4, OrthographicCamera, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { DimensionText } from './DimensionText.ts';
import { turnToReader } from './reader.ts';

function cameraAt(x: number, y: number, z: number, up = new Vector3(0, 1, 0)): OrthographicCamera {
  const camera = new OrthographicCamera();
  camera.position.set(x, y, z);
  camera.up.copy(up);
  camera.lookAt(0, 0, 0);
  // Also refreshes `matrixWorldInverse`, which the test uses to get into camera space.
  camera.updateMatrixWorld();
  return camera;
}

test.each([
  { view: 'the front', camera: cameraAt(0, 0, 1) },
  { view: 'behind', camera: cameraAt(0, 0, -1) },
  { view: 'the front, upside down', camera: cameraAt(0, 0, 1, new Vector3(0, -1, 0)) },
  { view: 'behind, upside down', camera: cameraAt(0.3, 0.2, -1, new Vector3(0, -1, 0)) },
])('a text reads from left to right, its tops up, from $view', ({ camera }) => {
  // Seen from the front, 170 and 250 run leftwards and need a half turn, 0 and 80 don't. At
  // exactly 90, `across.x` would be about 0 and the check would fail.
  for (const angle of [0, 80, 170, 250]) {
    const along = new Vector3(1, 0, 0).applyAxisAngle(new Vector3(0, 0, 1), (angle * Math.PI) / 180);
    const up = new Vector3(0, 0, 1).cross(along);
    const turn = turnToReader(new Matrix4(), along, camera);
    const [across, tops] = [along.multiplyScalar(turn.along), up.multiplyScalar(turn.up)].map(way =>
      way.transformDirection(camera.matrixWorldInverse),
    );
    expect(across?.x).toBeGreaterThan(0);
    // A mirrored text would have its tops on the other side.
    expect(across?.clone().cross(tops as Vector3).z).toBeGreaterThan(0);
  }
});

test('a text begins, ends or is centred at its point', () => {
  const text = new DimensionText({ text: '12.5' });
  text.scale.setScalar(2);
  // The text's own origin is its middle. At scale 2 half its width is one `textWidth`, so this
  // gives its left edge relative to x = 10.
  const leftOf = (anchor: -1 | 0 | 1) => {
    text.setPosition(new Vector3(10, 0, 0), anchor, 1);
    return text.position.x - text.textWidth - 10;
  };
  expect(leftOf(-1)).toBeCloseTo(0);
  expect(leftOf(0)).toBeCloseTo(-text.textWidth);
  expect(leftOf(1)).toBeCloseTo(-2 * text.textWidth);
  // Half the doubled height: the text stands on y = 0.
  expect(text.position.y).toBeCloseTo(text.textHeight);
});
