// Reads what another client tells of its user's view. If any part makes no sense it throws, so that nothing of the
// message is shown.
import type { CutChoice, CutId } from '../../scene/effects/CutChoice.ts';
import type { Notice } from '../coeditors/notices.ts';

export type Point = { x: number; y: number; z: number };

export type Section = {
  /** Each plane with the columns of its frame, and of its first one if the user has moved it. Older apps leave that out. */
  planes: { id: string; name: string; columns: number[]; start?: number[]; negated?: boolean }[];
  intersection: boolean;
  hasCaps: boolean;
  kind: CutChoice['kind'];
  /** Instances by their ids, bodies by the texts that name them on every device. */
  chosen: CutId[];
};

/** Sent together with the point that he looks at. Only this app sends it. */
export type Shown = { section?: Section; shape?: number; hidden?: readonly string[] };

type View = { target?: Point; position?: Point; up?: Point; zoom?: number; shown?: Shown };

/** Whatever isn't told stays as it is in the view. */
export function viewOf({ targetString, positionString, upString, zoom }: Notice): View {
  return {
    ...(targetString && { target: pointOf(targetString), shown: shownOf(targetString) }),
    ...(positionString && { position: pointOf(positionString) }),
    ...(upString && { up: pointOf(upString) }),
    ...(Number(zoom) > 0 && { zoom: sound(Number(zoom), Number.isFinite(Number(zoom))) }),
  };
}

function pointOf(text: string): Point {
  const { x, y, z } = JSON.parse(text);
  return sound({ x, y, z }, areNumbers([x, y, z], 3));
}

function shownOf(text: string): Shown {
  const shown: Shown = JSON.parse(text);
  const { section, shape = 1, hidden = [] } = shown;
  return sound(shown, shape > 0 && areTexts(hidden) && (!section || isSection(section)));
}

const isSection = ({ planes, kind, chosen }: Section) =>
  Array.isArray(planes) &&
  planes.every(
    ({ id, name, columns, start = columns }) =>
      areTexts([id, name]) && areNumbers(columns, 16) && areNumbers(start, 16),
  ) &&
  [null, 'exclude', 'include'].includes(kind) &&
  areTexts(chosen.map(String));

const areNumbers = (list: unknown, count: number) =>
  Array.isArray(list) && list.length === count && list.every(Number.isFinite);
const areTexts = (list: unknown) => Array.isArray(list) && list.every(text => typeof text === 'string');

function sound<Told>(told: Told, isSound: boolean): Told {
  if (!isSound) throw new Error('a damaged view');
  return told;
}
