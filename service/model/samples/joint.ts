// A pipe joint: two flanges face to face and the bolts that hold them, which sit in a sub-assembly of their own.

import { GeometryKind } from '../messages/kinds.ts';
import type { AssemblyModel, Placed } from '../part/models.ts';
import { bolt } from './bolt.ts';
import { BOLT_CIRCLE, BOLTS, boltAngle, DISC_HEIGHT, flange } from './flange.ts';
import { around, hanging, lifted } from './placing.ts';

const bolts: Placed[] = Array.from({ length: BOLTS }, (_, i) => ({
  id: String(4 + i),
  name: `螺栓-${i + 1}`,
  proto: 'bolt',
  parent: '3',
  frame: around(boltAngle(i), BOLT_CIRCLE),
}));

export const joint: AssemblyModel = {
  protos: { flange: { name: '法兰', part: flange }, bolt: { name: '螺栓', part: bolt } },
  instances: [
    { id: '1', name: '法兰-1', proto: 'flange', frame: lifted(0), fix: true },
    { id: '2', name: '法兰-2', proto: 'flange', frame: hanging(0) },
    { id: '3', name: '螺栓组', frame: lifted(DISC_HEIGHT) },
    ...bolts,
  ],
  mates: [
    { type: 'coincident', name: '重合1', moving: '2', reference: '1', surface: GeometryKind.PLANE },
    { type: 'coaxial', name: '同轴1', moving: '2', reference: '1', surface: GeometryKind.CYLINDER },
  ],
};
