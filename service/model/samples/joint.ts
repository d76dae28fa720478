// A pipe joint: two flanges face to face and the bolts that hold them, which sit in a sub-assembly of their own.
import type { Vec3 } from '../vector.ts';
import { bolt } from './bolt.ts';
import { BOLTS, boltPlace, DISC_HEIGHT, flange } from './flange.ts';
import type { AssemblySample, Placed } from './sample.ts';

const upright = (origin: Vec3) => ({ x: [1, 0, 0], y: [0, 1, 0], z: [0, 0, 1], origin }) as const;

const bolts: Placed[] = Array.from({ length: BOLTS }, (_, i) => ({
  id: String(4 + i),
  name: `螺栓-${i + 1}`,
  proto: 'bolt',
  parent: '3',
  frame: upright([...boltPlace(i), 0]),
}));

export const joint: AssemblySample = {
  protos: { flange: { name: '法兰', part: flange }, bolt: { name: '螺栓', part: bolt } },
  instances: [
    { id: '1', name: '法兰-1', proto: 'flange', frame: upright([0, 0, 0]), fix: true },
    {
      id: '2',
      name: '法兰-2',
      proto: 'flange',
      frame: { x: [1, 0, 0], y: [0, -1, 0], z: [0, 0, -1], origin: [0, 0, 0] },
    },
    { id: '3', name: '螺栓组', frame: upright([0, 0, DISC_HEIGHT]) },
    ...bolts,
  ],
  mates: [
    { type: 'coincident', name: '重合1', moving: '2', reference: '1', surface: 50 },
    { type: 'coaxial', name: '同轴1', moving: '2', reference: '1', surface: 51 },
  ],
};
