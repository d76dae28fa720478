// Records of messages with all their points and directions moved into a frame.
import { type Frame, place, pointsOf, turn, WORLD } from './vector.ts';

const points = new Set(['V', 'Point', 'SP', 'EP', 'MP', 'CP', 'Origin', 'O']);
const directions = new Set(['SV', 'EV', 'Norm', 'Axis', 'N', 'X']);

export function recordInFrame<T>(record: T, frame: Frame): T {
  if (frame === WORLD) return record;
  if (Array.isArray(record)) return record.map(entry => recordInFrame(entry, frame)) as T;
  if (typeof record !== 'object' || record === null || ArrayBuffer.isView(record)) return record;
  const moved = Object.entries(record).map(([name, value]) => {
    const move = points.has(name) ? place : directions.has(name) ? turn : undefined;
    if (!move || !value) return [name, recordInFrame(value, frame)];
    return [name, pointsOf(value as ArrayLike<number>).flatMap(point => move(frame, point))];
  });
  return Object.fromEntries(moved) as T;
}
