import { Vector3 } from 'three';
import { expect, it, onTestFinished } from 'vitest';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { pickElement } from '../../model/assembly/pickElement.ts';
import { emptyWorkspace } from '../../model/testPart.ts';
import { clippingManager } from '../../scene/effects/ClippingManager.ts';
import { ElementType } from '../../scene/enums.ts';
import { canvasGestures } from '../../scene/gestures/canvasGestures.ts';
import type { GestureEvent } from '../../scene/gestures/GestureTaker.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import type { ElementId, Instance } from '../../scene/types.ts';
import { openSample } from '../../session/hub/testWorkspace.ts';
import { opening } from '../../session/opening.ts';
import { isPlanar } from './faceFrame.ts';
import { middlePlanes } from './middlePlanes.ts';
import { SectionView } from './SectionView.ts';

async function openSection(sample: string) {
  const service = await signedInService();
  const scene = emptyWorkspace();
  await openSample(service, sample);
  await until(() => expect(opening.state.loading).toBe(false));
  scene.cameraTransition.arrive();
  scene.cameraControl.update();
  runningCommand.begin('SectionalView');
  onTestFinished(() => runningCommand.end());
  return { scene, section: new SectionView() };
}

/** Touches of two instances on the same planar face of their part. */
function touchesOfSameFace(): GestureEvent[] {
  const seen = new Map<ElementId, { touch: object; instance: Instance | null }>();
  for (let i = 0; i < 2500; i++) {
    const touch = { locationX: 20 * (i % 50), locationY: 20 * Math.floor(i / 50), touches: [] };
    const { element, instance = null } = pickElement(touch, [ElementType.FACE]) ?? {};
    if (!element || !isPlanar(element)) continue;
    const other = seen.get(element.id);
    if (other && other.instance !== instance) return [other.touch, touch] as GestureEvent[];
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
