// Moves numbers until all equations hold, each number as little as possible.

/** What has to become zero, and the places of the numbers that it reads. */
export type Equation = {
  readonly reads: readonly number[];
  readonly errors: (numbers: Float64Array) => readonly number[];
};

/** How one error follows the numbers that it reads. */
type Row = { readonly reads: readonly number[]; readonly slopes: readonly number[]; readonly error: number };

const TOLERANCE = 1e-8;
const STEP = 1e-6;

/** What doesn't depend on its numbers has slopes all the same, of what is left when errors are rounded. */
const isOpen = (slopes: readonly number[]): boolean => slopes.some(slope => Math.abs(slope) > 1e-7);

/** Who only creeps never arrives: each round has to leave less than a share of the errors, also after smaller and smaller steps. */
const PATIENTLY = { rounds: 50, left: 0.999, smallest: 1e-3 };
const HASTILY = { rounds: 12, left: 0.7, smallest: 0.1 };

type Errors = readonly (readonly number[])[];

const errorsIn = (equations: readonly Equation[], numbers: Float64Array): Errors =>
  equations.map(({ errors }) => errors(numbers));

export function rowsOf(
  equations: readonly Equation[],
  numbers: Float64Array,
  known = errorsIn(equations, numbers),
): Row[] {
  return equations.flatMap(({ reads, errors }, i) => {
    const here = known[i] ?? [];
    const beside = reads.map(i => {
      const value = numbers[i] ?? 0;
      numbers[i] = value + STEP;
      const moved = errors(numbers);
      numbers[i] = value;
      return moved;
    });
    return here.map((error, k) => ({
      reads,
      error,
      slopes: beside.map(moved => ((moved[k] ?? 0) - error) / STEP),
    }));
  });
}

/** Errors count by how far the numbers have to go for them, if rows tell. Angles would be nothing beside lengths. */
function sizeOf(errors: Errors, steepness?: readonly number[]): number {
  let [sum, row] = [0, 0];
  for (const own of errors)
    for (const error of own) {
      sum += (error / (steepness?.[row] ?? 1)) ** 2;
      row += 1;
    }
  return Math.sqrt(sum);
}

/**
 * Numbers with a small weight hardly change, those without any not at all. Undefined when the equations contradict
 * each other.
 */
export function solve(
  start: Float64Array,
  equations: readonly Equation[],
  weights: Float64Array,
): Float64Array | undefined {
  const open = openIn(start, equations, weights);
  return open && approach(start, open, weights)?.numbers;
}

/**
 * Brings the numbers with the smallest weights as near to where a finger wants them as the equations allow.
 */
export function solvePulled(
  start: Float64Array,
  equations: readonly Equation[],
  weights: Float64Array,
): Float64Array | undefined {
  const least = Math.min(...weights.filter(weight => weight > 0));
  return solveNearest(start, equations, weights, i => weights[i] === least, PATIENTLY);
}

/**
 * Changes the numbers as little as the equations allow. Where those bend, the way to the first solution has led aside. Others may
 * only want some of the numbers to be near. It gives up soon: a finger doesn't wait.
 */
export function solveNearest(
  start: Float64Array,
  equations: readonly Equation[],
  weights: Float64Array,
  counts: (i: number) => boolean = () => true,
  pace = HASTILY,
): Float64Array | undefined {
  const open = openIn(start, equations, weights);
  let found = open && approach(start, open, weights, pace);
  if (!open || !found || found.rounds < 2) return found?.numbers;
  const wayTo = (numbers: Float64Array) =>
    Math.hypot(...numbers.map((value, i) => (weights[i] && counts(i) ? value - (start[i] ?? 0) : 0)));
  for (let round = 0; round < 10 && wayTo(found.numbers) > 1e-3; round += 1) {
    const { numbers } = found;
    const rows = rowsOf(open, numbers).map(({ reads, slopes, error }) => {
      const back = reads.map((at, k) => (slopes[k] ?? 0) * ((start[at] ?? 0) - (numbers[at] ?? 0)));
      return { reads, slopes, error: back.reduce((sum, part) => sum + part, error) };
    });
    const step = leastStep(rows, weights);
    const nearer = start.map((value, i) => value + (step[i] ?? 0));
    const next = approach(nearer, open, weights, pace);
    if (!next || wayTo(next.numbers) > wayTo(numbers)) break;
    found = next;
    if (numbers.every((value, i) => Math.abs(value - (next.numbers[i] ?? 0)) < 1e-4)) break;
  }
  return found.numbers;
}

/** What the numbers with weights can change. Undefined when something else is wrong. */
function openIn(
  start: Float64Array,
  equations: readonly Equation[],
  weights: Float64Array,
): Equation[] | undefined {
  const loose = equations.map(({ reads, errors }) => ({ reads: reads.filter(i => weights[i]), errors }));
  const fixed = loose.filter(({ reads }) => reads.length === 0);
  // What was solved before may have been rounded since.
  if (sizeOf(errorsIn(fixed, start)) > 1e-6) return undefined;
  return inBands(loose.filter(({ reads }) => reads.length > 0));
}

/** Goes downhill until all equations hold, and tells in how many rounds. */
function approach(
  start: Float64Array,
  open: readonly Equation[],
  weights: Float64Array,
  pace = PATIENTLY,
): { readonly numbers: Float64Array; readonly rounds: number } | undefined {
  let numbers = start.slice();
  let errors = errorsIn(open, numbers);
  let round = 0;
  for (; round < pace.rounds && sizeOf(errors) > TOLERANCE; round += 1) {
    const rows = rowsOf(open, numbers, errors);
    const step = leastStep(rows, weights);
    const steepness = rows.map(({ slopes }) => (isOpen(slopes) ? Math.hypot(...slopes) : 1));
    const before = sizeOf(errors, steepness);
    let [next, left] = [numbers, before];
    for (let share = 1; share > pace.smallest; share /= 2) {
      next = numbers.map((value, i) => value + share * (step[i] ?? 0));
      errors = errorsIn(open, next);
      left = sizeOf(errors, steepness);
      if (left < before * (1 - share / 10)) break;
    }
    if (!(left < pace.left * before)) return undefined;
    numbers = next;
  }
  return sizeOf(errors) <= TOLERANCE ? { numbers, rounds: round } : undefined;
}

/**
 * Sorts the equations so that those that read the same numbers are neighbours. Each then has something in common with
 * only a few before it.
 */
function inBands(equations: readonly Equation[]): Equation[] {
  const readers = new Map<number, Equation[]>();
  for (const equation of equations)
    for (const i of equation.reads) {
      const others = readers.get(i);
      if (others) others.push(equation);
      else readers.set(i, [equation]);
    }
  const left = new Set([...equations].sort((a, b) => a.reads.length - b.reads.length));
  const ordered: Equation[] = [];
  for (const first of left) {
    left.delete(first);
    const from = ordered.length;
    ordered.push(first);
    for (let i = from; i < ordered.length; i += 1)
      for (const number of ordered[i]?.reads ?? [])
        for (const next of readers.get(number) ?? []) if (left.delete(next)) ordered.push(next);
  }
  return ordered;
}

/** The smallest step that mends all errors at once, as far as they follow straight lines. */
function leastStep(rows: readonly Row[], weights: Float64Array): Float64Array {
  // All rows get the same length. Otherwise those that bind only numbers with small weights would be lost among the
  // others.
  const pulling = rows.map(({ reads, slopes, error }) => {
    const arms = slopes.map((slope, k) =>
      isOpen(slopes) ? slope * Math.sqrt(weights[reads[k] ?? 0] ?? 0) : 0,
    );
    const length = Math.hypot(...arms) || 1;
    return { reads, arms: arms.map(arm => arm / length), error: error / length };
  });
  const pulls = solveSymmetric(
    bandsOf(pulling, weights.length),
    pulling.map(({ error }) => -error),
  );
  const step = new Float64Array(weights.length);
  for (const [i, { reads, arms }] of pulling.entries())
    for (const [k, at] of reads.entries())
      step[at] = (step[at] ?? 0) + Math.sqrt(weights[at] ?? 0) * (arms[k] ?? 0) * (pulls[i] ?? 0);
  return step;
}

/** One row of the lower half of a symmetric system. All before `from` are zeros. */
type Band = { readonly from: number; readonly values: Float64Array };

const at = ({ from, values }: Band, i: number): number => values[i - from] ?? 0;

/** How much each row has in common with those before it. */
function bandsOf(
  rows: readonly Pick<Row & { arms: readonly number[] }, 'reads' | 'arms'>[],
  count: number,
): Band[] {
  const firstReader = new Int32Array(count).fill(-1);
  const spread = new Float64Array(count);
  return rows.map(({ reads, arms }, i) => {
    let from = i;
    for (const [k, number] of reads.entries()) {
      spread[number] = arms[k] ?? 0;
      if (firstReader[number] === -1) firstReader[number] = i;
      from = Math.min(from, firstReader[number] ?? i);
    }
    const values = Float64Array.from(rows.slice(from, i + 1), other => {
      let sum = 0;
      for (let k = 0; k < other.reads.length; k += 1)
        sum += (spread[other.reads[k] ?? 0] ?? 0) * (other.arms[k] ?? 0);
      return sum;
    });
    for (const number of reads) spread[number] = 0;
    return { from, values };
  });
}

/** Of two rows, up to a column. */
function product(a: Band, b: Band, end: number): number {
  let sum = 0;
  for (let k = Math.max(a.from, b.from); k < end; k += 1)
    sum += (a.values[k - a.from] ?? 0) * (b.values[k - b.from] ?? 0);
  return sum;
}

/** A little is added to the diagonal, because equations may say the same thing twice. */
const DAMPING = 1e-10;

function solveSymmetric(lower: readonly Band[], right: readonly number[]): Float64Array {
  for (const [i, row] of lower.entries()) {
    for (let j = row.from; j < i; j += 1) {
      const other = lower[j] ?? row;
      row.values[j - row.from] = (at(row, j) - product(row, other, j)) / at(other, j);
    }
    row.values[i - row.from] = Math.sqrt(Math.max(at(row, i) - product(row, row, i), 0) + DAMPING);
  }
  const result = Float64Array.from(right);
  for (const [i, row] of lower.entries())
    result[i] = ((result[i] ?? 0) - product(row, { from: 0, values: result }, i)) / at(row, i);
  for (const [i, row] of [...lower.entries()].reverse()) {
    const value = (result[i] ?? 0) / at(row, i);
    result[i] = value;
    for (let k = row.from; k < i; k += 1) result[k] = (result[k] ?? 0) - value * at(row, k);
  }
  return result;
}
