// What the tabs of a browser see of each other. An app on a phone has only one, and Node's oldest supported version none.

/** Does the work. Until it is done, or has ended with its tab, `isUnderWay` finds it from all tabs. */
export function inSight<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
  return navigator.locks ? navigator.locks.request(name, { mode: 'shared' }, work) : work();
}

export async function isUnderWay(name: string): Promise<boolean> {
  const { held = [] } = (await navigator.locks?.query()) ?? {};
  return held.some(lock => lock.name === name);
}
