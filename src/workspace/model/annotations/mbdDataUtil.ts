// The service's words and numbers for annotations. Not called yet: for a panel that makes or edits them.
import { Line3, type Vector3 } from 'three';

/** In which way the tool has marked a surface, by the service's numbers. */
const lays = ['', 'M', 'C', 'R', 'P', 'X', '=', '⊥'];

export const getKnifeWorkTypeByFlag = (flag: string): number => Math.max(0, lays.indexOf(flag));
export const getFlagByKnifeWorkType = ({ knifeType }: { knifeType: number }): string => lays[knifeType] ?? '';

/** The part of a turn that is left when whole turns are taken away, cut after three decimals. */
export const floorAngle = (turns: number): number => Number(String(turns - Math.floor(turns)).slice(0, 5));

/** Tells whether a leader of three points is straight. */
export function threePntOnLine(points: readonly Vector3[] = []): boolean {
  const [a, b, c] = points;
  if (!a || !b || !c || points.length !== 3) return false;
  if (b.equals(c)) return true;
  const nearest = new Line3(b, c).closestPointToPoint(a, false, a.clone());
  return nearest.distanceToSquared(a) <= 1e-10;
}
