import { bolt } from './bolt.ts';
import { fixture } from './fixture.ts';
import { flange } from './flange.ts';
import { housing } from './housing.ts';
import { joint } from './joint.ts';
import { legend } from './legend.ts';
import type { AssemblySample, Sample } from './sample.ts';
import { sightGlass } from './sightGlass.ts';

export const parts: Record<string, Sample> = { flange, housing, fixture, bolt, legend };
export const assemblies: Record<string, AssemblySample> = { joint, sightGlass };
