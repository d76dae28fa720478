/** `npm run haste FIRST COUNT` names the random plays. Each lane takes its share of them. */
const {
  HASTE_FIRST: first = 1,
  HASTE_COUNT: count = 100,
  HASTE_LANE: lane = 0,
  HASTE_LANES: lanes = 1,
} = process.env;

export const share = <Item>(all: readonly Item[]) => all.filter((_, i) => i % Number(lanes) === Number(lane));

export const seeds = share(Array.from({ length: Number(count) }, (_, i) => Number(first) + i));
