import { BOLT_CIRCLE, boltAngle } from '../../../../service/model/samples/flange.ts';
import '../../../../service/testing.ts';
import { MathUtils, Vector3 } from 'three';
import { expect, it } from 'vitest';
import { until } from '../../../../service/until.ts';
import { changeDocument } from '../../commands/changeDocument.ts';
import { toolbarController } from '../../commands/toolbarController.ts';
import { FaceElement } from '../../model/elements/FaceElement.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType, GeomType } from '../../scene/enums.ts';
import type { GestureEvent } from '../../scene/gestures/GestureTaker.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementId } from '../../scene/types.ts';
import { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { unanswered } from '../../session/unanswered.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { changeSketch } from '../kernel/sketchQueue.ts';
import { sketchService } from '../session/sketchService.ts';
import { begin, drawn, openSketch, tap } from '../testSketch.ts';
import { spotAt } from './Spot.ts';

async function leave(): Promise<void> {
  toolbarController.leaveSketch();
  await until(() => expect(sketchMode.active).toBe(false));
}

async function enter(id: ElementId): Promise<void> {
  sketchService.newSketch({ kind: 'plane', id });
  await until(() => expect(sketchMode.active).toBe(true));
}

/** The flange has planar faces at three heights, the lowest first. */
async function openFlange(): Promise<ElementId[]> {
  await openSketch();
  await leave();
  const { camera } = scene ?? {};
  camera?.position.set(0, 500, 0);
  camera?.up.set(0, 0, -1);
  camera?.lookAt(0, 0, 0);
  camera?.updateMatrixWorld();
  const isPlane = (element: unknown) =>
    element instanceof FaceElement && element.surfaceType === GeomType.PLANE;
  return elementManager.elementList.filter(isPlane).map(({ id }) => id);
}

const inHole = (i: number, aside = 0) =>
  new Vector3(BOLT_CIRCLE + aside).applyAxisAngle(new Vector3(0, 1), boltAngle(i));

function eventAt(x: number, y: number, pointerType: string): GestureEvent {
  const place = { locationX: x, locationY: y, clientX: x, clientY: y };
  return { ...place, touches: [place], pointerType } as unknown as GestureEvent;
}

it('touches curves of another sketch, and the centre of a hole, only where they lie in the plane', async () => {
  const faces = await openFlange();
  // The line is drawn on the lowest, beside the part.
  const ends = [new Vector3(-300, 0, 340), new Vector3(-210, 0, 375)] as const;
  await enter(faces[0] ?? 0);
  const drawing = [
    SketchCommands.createLine(...ends, []),
    SketchCommands.createCircle(inHole(0), inHole(0, 20), []),
  ];
  const [line] = (await changeSketch(drawing)) ?? [];
  await leave();

  const eventOver = (point: Vector3) => {
    const { x = 0, y = 0 } = scene?.worldToScreen(point) ?? {};
    return eventAt(x, y, 'mouse');
  };
  const onLine = eventOver(ends[0].clone().lerp(ends[1], 0.3));
  const onCenter = eventOver(inHole(0, 1));
  const touched: unknown[] = [];
  for (const face of faces) {
    await enter(face);
    const { element } = spotAt(onLine, { types: [ElementType.CURVE] }) ?? {};
    const { snap } = spotAt(onCenter, { types: [ElementType.POINTONCURVE], unmarked: true }) ?? {};
    touched.push([Math.abs(sketchManager.geoPlane.constant), element?.id, snap]);
    await leave();
  }
  expect(touched).toEqual([
    [0, line, PointOnCurveType.Center],
    [16, undefined, PointOnCurveType.Center],
    [60, undefined, 0],
  ]);
});

it('a chain of lines goes on through the centre of a hole, and ends at that of a circle of another sketch', async () => {
  const [face = 0] = await openFlange();
  await enter(face);
  const center = new Vector3(0, 0, 150);
  await changeSketch([SketchCommands.createCircle(center, new Vector3(30, 0, 150), [])]);
  await leave();
  await enter(face);
  begin('Line');
  for (const { x, z } of [new Vector3(150, 0, 20), inHole(0), center, new Vector3(-150, 0, 40)]) tap(x, -z);
  await unanswered.settled();
  expect(drawn()).toHaveLength(2);
});

it('touches a point that is drawn in a plane whose height no short number holds', async () => {
  const [FaceId] = await openFlange();
  const plane = new KernelCommand('createDatumPlane', 0, { FaceId, Distance: 815.1 });
  await changeDocument([plane], () => undefined);
  await enter(elementManager.elementList.at(-1)?.id ?? 0);
  begin('Point');
  tap(-200, 300);
  await unanswered.settled();
  expect(spotAt(eventAt(300, 200, 'mouse'), { types: [ElementType.POINT] })?.touched).toBeDefined();
});

it('a finger takes a circle from as far inside it on all its sides', async () => {
  await openSketch();
  const [center, rim] = [new Vector3(-200, -300), new Vector3(-140, -300)] as const;
  await changeSketch([SketchCommands.createCircle(fromXoy(center), fromXoy(rim), [])]);
  const missed = Array.from({ length: 24 }, (_, i) => 15 * i).filter(angle => {
    const beside = new Vector3(60 - 8.9, 0).applyAxisAngle(new Vector3(0, 0, 1), MathUtils.degToRad(angle));
    const { x, y } = beside.add(center);
    return !spotAt(eventAt(500 + x, 500 - y, 'touch'), { types: [ElementType.CURVE], around: [] })?.element;
  });
  expect(missed).toEqual([]);
});
