import type { ReactElement } from 'react';
import { Vector3 } from 'three';
import { expect, it, onTestFinished } from 'vitest';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { pause } from '../../../common/pause.ts';
import { changeHistory } from '../../commands/changeHistory.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { pickElement } from '../../model/pickElement.ts';
import { emptyWorkspace } from '../../model/testPart.ts';
import { clippingManager, placedOf, type SectionPlane } from '../../scene/effects/ClippingManager.ts';
import { ElementType } from '../../scene/enums.ts';
import { canvasGestures } from '../../scene/gestures/canvasGestures.ts';
import type { GestureEvent } from '../../scene/gestures/GestureTaker.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import type { ElementId, Instance } from '../../scene/types.ts';
import { openSample } from '../../session/joining/testWorkspace.ts';
import { opening } from '../../session/opening.ts';
import { readMovement, showMovement } from '../../session/view/sharedView.ts';
import { isPlanar } from './faceFrame.ts';
import { middlePlanes } from './middlePlanes.ts';
import type { SectionView } from './SectionView.ts';

async function openSection(sample: string) {
  const service = await signedInService();
  const scene = emptyWorkspace();
  await openSample(service, sample);
  await until(() => expect(opening.state.phase).not.toBe('loading'));
  scene.cameraTransition.zoomToFit();
  scene.cameraTransition.arrive();
  scene.cameraControl.update();
  onTestFinished(() => runningCommand.end());
  return { service, scene, section: begin() };
}

function begin(): SectionView {
  runningCommand.begin('SectionalView');
  return (runningCommand.state.panel as ReactElement<{ command: SectionView }>).props.command;
}

/** All places of the view where a planar face lies. */
function* planarTouches() {
  for (let i = 0; i < 2500; i++) {
    const touch = { locationX: 20 * (i % 50), locationY: 20 * Math.floor(i / 50), touches: [] };
    const { element, instance = null } = pickElement(touch, [ElementType.FACE]) ?? {};
    if (element && isPlanar(element)) yield { touch: touch as unknown as GestureEvent, element, instance };
  }
}

/** Touches of two instances on the same planar face of their part. */
function touchesOfSameFace(): GestureEvent[] {
  const seen = new Map<ElementId, { touch: GestureEvent; instance: Instance | null }>();
  for (const { touch, element, instance } of planarTouches()) {
    const other = seen.get(element.id);
    if (other && other.instance !== instance) return [other.touch, touch];
    seen.set(element.id, { touch, instance });
  }
  return [];
}

it('cuts at the same face of two instances', async () => {
  await openSection('joint');
  for (const [place, touch] of touchesOfSameFace().entries()) {
    canvasGestures.claims.offer('tap', touch);
    await until(() => expect(clippingManager.state.planes).toHaveLength(place + 1));
    // The first cut would take the other face away.
    clippingManager.change({ isShown: false });
  }
  expect(clippingManager.state.planes).toHaveLength(2);
});

it('adds the face of a plane no second time, also when the section was brought back after a load', async () => {
  await openSection('flange');
  const [face, ...others] = planarTouches();
  const tap = (found: typeof face) => found && canvasGestures.claims.offer('tap', found.touch);
  const placed = () => placedOf(clippingManager.state.planes);
  tap(face);
  await until(() => expect(placed()).toHaveLength(1));
  const movement = readMovement();
  clippingManager.dispose();
  if (movement) showMovement(movement);
  clippingManager.change({ isShown: false });
  const [{ id } = {}] = clippingManager.state.planes;
  tap(face);
  tap(others.find(({ element }) => element !== face?.element));
  await until(() => expect(placed()).toHaveLength(2));
  expect(clippingManager.state.planes.map(plane => plane.id)).toEqual([id, expect.anything()]);
  expect(new Set(placed().map(({ frame }) => String(frame.elements))).size).toBe(2);
});

it('puts a face where the user has moved and turned it before the kernel answers', async () => {
  const { service, section } = await openSection('flange');
  const [face] = planarTouches();
  const plane = () => clippingManager.state.planes[0] as SectionPlane;
  const cut = async (delay: number) => {
    service.server.faults = [{ path: '/executeCommands', delay }];
    if (face) canvasGestures.claims.offer('tap', face.touch);
    if (!delay) await until(() => expect(plane().isPlaced).toBe(true));
    section.reverse(plane());
    section.setDepth(plane(), 9);
    await until(() => expect(plane().isPlaced).toBe(true));
    const { frame, id } = plane();
    section.remove(id);
    return frame.elements.map(number => Math.round(number * 1e6) / 1e6 + 0);
  };
  expect(await cut(100)).toEqual(await cut(0));
});

it.each(['flange', 'joint'])(
  'takes a standard plane of the %s from the list for its middle one',
  async sample => {
    await openSection(sample);
    const planes = elementManager.elementList
      .filter(({ type }) => type === ElementType.DATUMPLANE)
      .slice(0, 3);
    for (const plane of planes) selectionManager.addSelectElement(plane);
    await until(() => expect(clippingManager.state.planes.map(({ id }) => id)).toEqual(['XY', 'YZ', 'XZ']));
  },
);

it('cuts a part through its middle, from the side of the user', async () => {
  const { scene, section } = await openSection('flange');
  scene.camera.position.set(10, 90, -300);
  for (const plane of middlePlanes) section.cutAt(plane);
  const cuts = clippingManager.state.planes.map(({ frame }) =>
    [3, 0].map(column => {
      const { x, y, z } = new Vector3().setFromMatrixColumn(frame, column).round();
      return `${x} ${y} ${z}`;
    }),
  );
  // The origin lies in the flange's foot.
  expect(cuts).toEqual([
    ['0 30 0', '0 0 -1'],
    ['0 30 0', '1 0 0'],
    ['0 30 0', '0 1 0'],
  ]);
});

const cutHalf = (section: SectionView, place = 0) => {
  const plane = middlePlanes[place];
  if (plane) section.cutAt(plane);
};

it.each<[string, (section: SectionView) => unknown, planes: string[], marked: string[]]>([
  ['takes the tap back', () => changeHistory('undo'), ['XY'], ['XY']],
  [
    'takes it back and makes it again',
    () => [changeHistory('undo'), changeHistory('redo')],
    ['XY', 'face'],
    ['face'],
  ],
  [
    'shifts another plane',
    section => section.setDepth(clippingManager.state.planes[0] as SectionPlane, 9),
    ['XY', 'face'],
    ['face'],
  ],
  ['chooses another plane', section => cutHalf(section, 1), ['XY', 'face', 'YZ'], ['YZ']],
  [
    'keeps the section and hides it',
    section => [section.remove('XY'), section.confirm(), clippingManager.change({ isShown: false })],
    ['face'],
    [],
  ],
  [
    'keeps the section and begins something else',
    section => [section.confirm(), runningCommand.begin('Measure')],
    ['XY', 'face'],
    [],
  ],
  ['discards the section', () => runningCommand.end(), [], []],
  [
    'keeps the section, then discards it after all',
    section => [section.confirm(), begin(), runningCommand.end()],
    [],
    [],
  ],
])(
  'takes a tapped face for what it still means when the user %s before the kernel answers',
  async (_, goOn, planes, marked) => {
    const { service, section } = await openSection('flange');
    cutHalf(section);
    const [face] = planarTouches();
    service.server.faults.push({ path: '/executeCommands', delay: 100 });
    if (face) canvasGestures.claims.offer('tap', face.touch);
    await goOn(section);
    const { tool } = runningCommand.state;
    const steps = service.server.log.filter(line => line.includes('AndBroadcast')).length;
    await pause(800);
    const named = (shown: readonly SectionPlane[]) =>
      shown.map(({ id }) => (/^[XYZ]+$/.test(String(id)) ? id : 'face'));
    const shown = placedOf(clippingManager.state.planes);
    expect([named(shown), named(shown.filter(({ hasMarker }) => hasMarker))]).toEqual([planes, marked]);
    expect([runningCommand.state.tool, steps]).toEqual([tool, 0]);
  },
);
