// What the scene asks of the managers in the rooms above. `joinRooms.ts` hands them in.

import type { ModelServices } from './types.ts';

export let modelServices: ModelServices;

export function joinModel(services: ModelServices): void {
  modelServices = services;
}
