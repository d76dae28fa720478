// Handles of commands that have no panel here. Each tells what the user has made of it.
import { Matrix4, Vector3 } from 'three';
import { addHandle } from '../../src/workspace/commands/addHandle.ts';
import { runningCommand } from '../../src/workspace/commands/runningCommand.ts';
import { HandleFactory } from '../../src/workspace/handles/HandleFactory.ts';

type Tell = (...told: unknown[]) => void;

const [x, y, z] = [new Vector3(1), new Vector3(0, 1), new Vector3(0, 0, 1)];
const origin = new Vector3();
const line = [new Vector3(-60, 40), new Vector3(60, 40)];

const kinds = {
  transform(tell: Tell) {
    const handle = HandleFactory.transform3d(frame => {
      handle.place(frame);
      tell(...new Vector3().setFromMatrixPosition(frame));
    });
    handle.start(new Matrix4());
    return handle;
  },
  revolve(onChange: Tell) {
    const handle = HandleFactory.revolve({ title: '角度', onChange });
    handle.place({ center: origin, start: x, axis: y, radius: 60, value: 30 });
    return handle;
  },
  offset(onChange: Tell) {
    const handle = HandleFactory.offset({ title: '距离', onChange });
    handle.place({ origin, direction: x, normal: y, value: 40 });
    return handle;
  },
  /** A corner whose arc moves three times as far as its radius grows. */
  radius(tell: Tell) {
    const place = (value: number) =>
      handle.place({ origin: x.clone().multiplyScalar(2 * value), direction: x, normal: y, value });
    const onChange = (value: number) => {
      place(value);
      tell(value);
    };
    const handle = HandleFactory.radius({ title: '半径', max: 30, onChange });
    place(10);
    return handle;
  },
  /** The second profile is open: only its ends can be chosen. */
  match(tell: Tell) {
    const lines = [line, line.map(point => point.clone().setY(-40))];
    const points = lines.map(([at = origin], id) => ({ at, curveId: id, type: 2 }) as const);
    const profiles = lines.map((chain, id) => ({ curves: [{ id, points: chain }], isOpen: id === 1 }));
    return HandleFactory.match(points, profiles, moved => tell(...moved.map(({ at }) => Math.round(at.x))));
  },
  point(tell: Tell) {
    const handle = HandleFactory.point([['距离', '120mm']], {
      curve: { points: line, onMove: tell },
      onEdit: ([distance]) => tell(distance?.[1]),
    });
    handle.place(new Vector3(0, 40), z);
    handle.setBoundary({ max: 100 });
    return handle;
  },
};
export type HandleKind = keyof typeof kinds;

/** The result holds what the user has last asked for. */
export function showHandle(kind: HandleKind): { told: unknown[] } {
  const result = { told: [] as unknown[] };
  runningCommand.begin('Transform');
  const handle = kinds[kind]((...told) => {
    result.told = told;
  });
  addHandle(handle);
  handle.setVisible(true);
  return result;
}
