import type { Numbers } from '../../modeldata/reader/ModelDataReader.ts';
import type { Triple } from '../scene/types.ts';

/** Copied, because a view would keep the whole message in memory. */
export const list = (numbers: Numbers | null | undefined): number[] | undefined =>
  numbers ? Array.from(numbers) : undefined;

export const triple = (numbers: Numbers | null | undefined): Triple | undefined =>
  numbers && numbers.length >= 3 ? [numbers[0] ?? 0, numbers[1] ?? 0, numbers[2] ?? 0] : undefined;
