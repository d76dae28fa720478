// A sight glass: two flanges hold a glass tube between them by eight tie rods.
// Each rod with its nuts is a sub-assembly in the sub-assembly of all rods. A plug hasn't been loaded, and the guard is hidden.

import { WORLD, within } from '../geometry/vector.ts';
import { GeometryKind } from '../messages/kinds.ts';
import type { AssemblyModel, Placed } from '../part/models.ts';
import { bolt } from './bolt.ts';
import { BOLT_CIRCLE, BOLTS, boltAngle, DISC_HEIGHT, flange } from './flange.ts';
import { around, hanging, lifted } from './placing.ts';
import { GASKET, gasket, guard, NUT, nut, rod, tube, wheel } from './sightGlassParts.ts';

const GAP = 130;
const TUBE = GAP - 2 * GASKET;
/** How far the rods stand out of the nuts. */
const END = 4;
const LOW = -DISC_HEIGHT - NUT - END;
const ROD = GAP - 2 * LOW;

const rods = Array.from({ length: BOLTS }, (_, i): Placed[] => {
  const first = 21 + 4 * i;
  const parent = String(first);
  const piece = (place: number, name: string, proto: string, frame: Placed['frame']) => ({
    id: String(first + place),
    name: `${name}-${i + 1}`,
    proto,
    parent,
    frame,
  });
  return [
    { id: parent, name: `拉杆组件-${i + 1}`, parent: '20', frame: around(boltAngle(i), BOLT_CIRCLE) },
    piece(1, '拉杆', 'rod', lifted(LOW)),
    piece(2, '下螺母', 'nut', hanging(-DISC_HEIGHT)),
    piece(3, '上螺母', 'nut', lifted(GAP + DISC_HEIGHT)),
  ];
}).flat();

/** On its side, so that it turns with the stream. */
const acrossTheStream = within(lifted(GAP / 2), {
  x: [0, 1, 0],
  y: [-1, 0, 0],
  z: [0, 0, 1],
  origin: [7, 0, 0],
});

export const sightGlass: AssemblyModel = {
  protos: {
    flange: { name: '法兰', part: flange },
    tube: { name: '玻璃管', part: tube(TUBE) },
    gasket: { name: '密封垫', part: gasket },
    wheel: { name: '指示叶轮', part: wheel },
    rod: { name: '拉杆', part: rod(ROD) },
    nut: { name: '螺母', part: nut },
    guard: { name: '防护罩', part: guard(GAP) },
    plug: { name: '放气螺塞', part: bolt },
  },
  instances: [
    { id: '1', name: '下法兰', proto: 'flange', frame: hanging(0), fix: true },
    { id: '2', name: '上法兰', proto: 'flange', frame: lifted(GAP) },
    { id: '10', name: '镜筒组件', frame: WORLD },
    { id: '11', name: '下密封垫', proto: 'gasket', parent: '10', frame: lifted(0) },
    { id: '12', name: '玻璃管', proto: 'tube', parent: '10', frame: lifted(GASKET) },
    { id: '13', name: '上密封垫', proto: 'gasket', parent: '10', frame: hanging(GAP) },
    { id: '14', name: '指示叶轮', proto: 'wheel', parent: '10', frame: acrossTheStream },
    { id: '20', name: '拉杆组', frame: WORLD },
    ...rods,
    { id: '60', name: '防护罩', proto: 'guard', frame: lifted(0), hidden: true },
    { id: '61', name: '放气螺塞', proto: 'plug', frame: lifted(GAP + 60), unloaded: true },
  ],
  mates: [
    { type: 'coincident', name: '重合1', moving: '11', reference: '1', surface: GeometryKind.PLANE },
    { type: 'coaxial', name: '同轴1', moving: '11', reference: '1', surface: GeometryKind.CYLINDER },
    { type: 'coincident', name: '重合2', moving: '13', reference: '2', surface: GeometryKind.PLANE },
    { type: 'coaxial', name: '同轴2', moving: '2', reference: '1', surface: GeometryKind.CYLINDER },
    { type: 'parallel', name: '平行1', moving: '2', reference: '1', surface: GeometryKind.PLANE },
  ],
};
