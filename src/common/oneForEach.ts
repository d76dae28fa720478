import { userSession } from './userSession.ts';

/** Gives the one object for each id, until the user signs out. */
export function oneForEach<Item>(create: (id: string) => Item): (id: string) => Item {
  const items = new Map<string, Item>();
  userSession.onEnd(() => items.clear());
  return id => {
    const item = items.get(id) ?? create(id);
    items.set(id, item);
    return item;
  };
}
