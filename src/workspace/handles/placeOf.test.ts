import { Matrix4, Vector3 } from 'three';
import { beforeAll, expect, it } from 'vitest';
import { Kernel } from '../../../service/model/kernel.ts';
import type { Plain } from '../../../service/model/messages/records.ts';
import { DataModeType } from '../../common/dataMode.ts';
import { ModelDataReader } from '../../modeldata/reader/ModelDataReader.ts';
import { DocumentLoader } from '../model/DocumentLoader.ts';
import { emptyWorkspace, received } from '../model/testPart.ts';
import { ElementType, EntityType } from '../scene/enums.ts';
import type { GestureEvent } from '../scene/gestures/GestureTaker.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import { entityManager } from '../scene/registry/entityManager.ts';
import type { Triple } from '../scene/types.ts';
import { HandleFactory } from './HandleFactory.ts';
import type { MatchPoint } from './MatchPointHandle.ts';
import { placeOf } from './placeOf.ts';
import { onScreen } from './screenWays.ts';

beforeAll(() => {
  emptyWorkspace();
  DocumentLoader.parseModelData(received(new Kernel().document('fixture').load()));
});

function told(DefineData: Plain<'HandleDataMessage'>['DefineData'], mode?: DataModeType) {
  const message = received({ Data: { kind: 'SerializePreviewData', HandleData: [{ DefineData }] } }, mode);
  return ModelDataReader.getHandleDataObjArray(ModelDataReader.getData<'SerializePreviewData'>(message))?.[0];
}

const [x, y, z] = [new Vector3(1), new Vector3(0, 1), new Vector3(0, 0, 1)];
const Origin = [1, 2, 3];
const origin = new Vector3(1, 2, 3);

it.each([DataModeType.FlatBuffer, DataModeType.JSON])('reads where the kernel wants a handle (%s)', mode => {
  const distance = { kind: 'DistanceHandleData', Origin, Direction: [1, 0, 0], Length: -20 } as const;
  const across = told({ ...distance, Direction2: [0, 3, 0] }, mode);
  expect(placeOf.drag(across)).toEqual({ origin, direction: x, normal: z, value: -20 });
  expect(placeOf.drag(across, 'sym')?.value).toBe(-10);
  expect(placeOf.drag(told({ ...distance, Direction2: [0, 0, 0] }, mode))?.normal).toBeUndefined();
  const radius = told({ kind: 'RadiusHandleData', Origin, Direction: [0, 1, 0], Length: 5 }, mode);
  expect(placeOf.drag(radius)).toEqual({ origin, direction: y, value: 5 });
  const angle = { kind: 'AngleHandleData', Origin, Direction1: [1, 0, 0], Direction2: [0, 2, 0] } as const;
  expect(placeOf.revolve(told({ ...angle, Radius: 10, Angle: 90 }, mode))).toEqual({
    center: origin,
    start: x,
    axis: z,
    radius: 10,
    value: 90,
  });
  const axes = { VectorX: [0, 1, 0], VectorY: [-1, 0, 0], VectorZ: [0, 0, 1] };
  const frame = placeOf.transform3d(told({ kind: 'MatrixHandleData', Origin, ...axes }, mode));
  expect(new Vector3(5, 0, 0).applyMatrix4(frame ?? new Matrix4())).toEqual(new Vector3(1, 7, 3));
  expect(placeOf.drag(undefined)).toBeUndefined();
});

it('matches points of profiles, and a finger near a corner means the corner', () => {
  const sketch = entityManager.entityList.find(({ type }) => type === EntityType.SKETCH);
  const line = elementManager.elementList.find(
    ({ type, params }) => type === ElementType.EDGE && params.startPoint && params.endPoint,
  );
  if (!sketch || !line) throw new Error('The fixture has changed');
  const end = new Vector3(...(line.params.endPoint as Triple));
  const Points = [{ SnapId: BigInt(line.id), SnapType: 3 }, { Pnt: [4, 5, 6] }];
  const asked = told({ kind: 'PointHandleData', Points, Status: [0, 1] });
  const [points, profiles] = placeOf.match(asked, [line, sketch]);
  expect(points.map(({ at }) => at)).toEqual([end, new Vector3(4, 5, 6)]);
  expect(profiles.map(({ isOpen }) => isOpen)).toEqual([false, true]);

  let chosen: readonly MatchPoint[] = points;
  const handle = HandleFactory.match(points, profiles, now => {
    chosen = now;
  });
  handle.setVisible(true);
  handle.update();
  const start = new Vector3(...(line.params.startPoint as Triple));
  const [from, to] = [onScreen(end), onScreen(start)];
  const finger = ({ x: locationX, y: locationY }: { x: number; y: number }) =>
    ({ locationX, locationY, touches: [] }) as unknown as GestureEvent;
  handle.press(finger(from));
  handle.move(finger({ x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 }));
  expect(chosen[0]?.type).toBe(7);
  handle.move(finger({ x: to.x + 4, y: to.y - 4 }));
  expect(chosen[0]).toMatchObject({ at: start, type: 2, curveId: line.id });
});
