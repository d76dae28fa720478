/** Lets the first call through at once. Further ones are dropped until `wait` ms have passed without any. */
export function debounce<Given extends unknown[], Result>(run: (...given: Given) => Result, wait = 500) {
  let quietFrom = 0;
  return (...given: Given): Result | undefined => {
    const now = Date.now();
    const open = now >= quietFrom;
    quietFrom = now + (wait || 500);
    return open ? run(...given) : undefined;
  };
}
