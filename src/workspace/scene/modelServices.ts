// The managers of the rooms above, as far as the scene asks them. `joinRooms.ts` hands them in.

import type { ModelServices } from './types.ts';

export let modelServices: ModelServices;

export function joinModel(services: ModelServices): void {
  modelServices = services;
}
