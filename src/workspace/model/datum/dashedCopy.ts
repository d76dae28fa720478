import type { BufferGeometry } from 'three';
import { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { LineGeometry } from '../../scene/LineGeometry.ts';

/** A wide copy of a thin line whose dashes run along it. */
export function dashedCopy(geometry: BufferGeometry | null): LineSegments2 {
  if (!geometry) return new LineSegments2();
  return new LineSegments2(new LineGeometry().fromLine({ geometry })).computeLineDistances();
}
