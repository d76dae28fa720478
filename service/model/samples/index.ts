// The samples by their names.
import type { AssemblyModel, PartModel } from '../part/models.ts';
import { bolt } from './bolt.ts';
import { fixture } from './fixture.ts';
import { flange } from './flange.ts';
import { housing } from './housing.ts';
import { joint } from './joint.ts';
import { legend } from './legend.ts';
import { sightGlass } from './sightGlass.ts';

export const parts: Record<string, PartModel> = { flange, housing, fixture, bolt, legend };
export const assemblies: Record<string, AssemblyModel> = { joint, sightGlass };
