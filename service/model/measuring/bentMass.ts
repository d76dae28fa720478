// What faces enclose as they truly bend, not as their triangles lie.
import { Vector3 } from 'three';
import { extrapolated } from '../geometry/fineness.ts';
import type { Vec3 } from '../geometry/vector.ts';
import type { Bit } from './Bit.ts';

type Figures = readonly [area: number, volume: number, ...Vec3];

/** Flat bits stay as they are. In millimetres. */
const flat = 1e-9;

/** More bits than these aren't divided twice, so that nobody waits for a second. */
const many = 20_000;

/** Area, volume, and the volume's moment about the origin along the three axes. */
export function bentMass(bits: readonly Bit[], near?: Vec3): Figures {
  const once = finer(bits);
  const [coarse, fine] = [flatMass(bits, near), flatMass(once, near)];
  const close = fine.map((value, i) => extrapolated(coarse[i] ?? value, value)) as unknown as Figures;
  if (once.length > many) return close;
  return flatMass(finer(once), near).map((value, i) => {
    const closer = extrapolated(fine[i] ?? value, value);
    // What is left of the error falls to a sixteenth.
    return closer + (closer - (close[i] ?? closer)) / 15;
  }) as unknown as Figures;
}

const finer = (bits: readonly Bit[]): readonly Bit[] =>
  bits.flatMap(bit => (bit.off > flat ? bit.quarters() : bit));

function flatMass(bits: readonly Bit[], near: Vec3 = [0, 0, 0]): Figures {
  const origin = new Vector3(...near);
  const [a, b, c, up] = [new Vector3(), new Vector3(), new Vector3(), new Vector3()];
  const moment = new Vector3();
  let [area, volume] = [0, 0];
  for (const { corners } of bits) {
    const [first, second, third] = corners;
    if (!first || !second || !third) continue;
    a.subVectors(first.at, origin);
    b.subVectors(second.at, origin);
    c.subVectors(third.at, origin);
    const enclosed = up.crossVectors(b, c).dot(a) / 6;
    volume += enclosed;
    moment
      .addScaledVector(a, enclosed / 4)
      .addScaledVector(b, enclosed / 4)
      .addScaledVector(c, enclosed / 4);
    up.crossVectors(b.sub(a), c.sub(a));
    // Where a hole bulges through a thin triangle, some of its quarters are turned over and count below 0.
    const normal = first.normal ?? second.normal ?? third.normal;
    area += (normal && up.dot(normal) < 0 ? -0.5 : 0.5) * up.length();
  }
  return [area, volume, ...moment.addScaledVector(origin, volume).toArray()];
}
