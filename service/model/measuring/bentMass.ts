// What faces enclose as they truly bend, not as their triangles lie.
import { Vector3 } from 'three';
import { extrapolated } from '../geometry/detail.ts';
import type { Vec3 } from '../geometry/vector.ts';
import type { Bit } from './Bit.ts';
import { roughMass } from './roughMass.ts';

type Figures = ReturnType<typeof roughMass>;

/** Flat bits stay as they are. In millimetres. */
const flat = 1e-9;

/** More bits than these aren't divided twice, so that nobody waits for a second. */
const many = 20_000;

/** As `roughMass` has it. */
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

function flatMass(bits: readonly Bit[], near?: Vec3): Figures {
  const V = bits.flatMap(({ corners }) => corners.flatMap(({ at }) => at.toArray()));
  const I = Array.from({ length: 3 * bits.length }, (_, i) => i);
  const [, ...rest] = roughMass([{ V, I }], near);
  return [bits.reduce((sum, bit) => sum + areaOf(bit), 0), ...rest];
}

/** Where a hole bulges through a thin triangle, some of its quarters are turned over and count below 0. */
function areaOf({ corners }: Bit): number {
  const [a, b, c] = corners;
  if (!a || !b || !c) return 0;
  const up = new Vector3().subVectors(b.at, a.at).cross(new Vector3().subVectors(c.at, a.at));
  const normal = a.normal ?? b.normal ?? c.normal;
  return (normal && up.dot(normal) < 0 ? -0.5 : 0.5) * up.length();
}
