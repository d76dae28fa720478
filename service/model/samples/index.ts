import { flange } from './flange.ts';
import type { Sample } from './sample.ts';

export const samples = { flange } satisfies Record<string, Sample>;
export type SampleName = keyof typeof samples;
