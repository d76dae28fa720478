import { fixture } from './fixture.ts';
import { flange } from './flange.ts';
import { housing } from './housing.ts';
import type { Sample } from './sample.ts';

export const samples = { flange, housing, fixture } satisfies Record<string, Sample>;
export type SampleName = keyof typeof samples;
