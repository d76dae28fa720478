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
/** Slopes are known as exactly as the step allows. */
const FAINT = 1e-4;

function rowsOf(equations: readonly Equation[], numbers: Float64Array): Row[] {
  return equations.flatMap(({ reads, errors }) => {
    const here = errors(numbers);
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

const wrong = (equations: readonly Equation[], numbers: Float64Array): number =>
  Math.hypot(...equations.flatMap(({ errors }) => errors(numbers)));

/** Numbers with a small weight would rather stay. Nothing is answered when the equations contradict each other. */
export function solve(
  start: Float64Array,
  equations: readonly Equation[],
  weights: Float64Array,
): Float64Array | undefined {
  let numbers = start.slice();
  let off = wrong(equations, numbers);
  for (let round = 0; round < 50 && off > TOLERANCE; round += 1) {
    const step = leastStep(rowsOf(equations, numbers), weights);
    let [next, left] = [numbers, off];
    for (let share = 1; share > 1e-3; share /= 2) {
      next = numbers.map((value, i) => value + share * (step[i] ?? 0));
      left = wrong(equations, next);
      if (left < off) break;
    }
    if (!(left < off)) return undefined;
    [numbers, off] = [next, left];
  }
  return off <= TOLERANCE ? numbers : undefined;
}

/** The smallest step that mends all errors at once, as far as they follow straight lines. */
function leastStep(rows: readonly Row[], weights: Float64Array): Float64Array {
  const count = rows.length;
  const gram = rows.map(() => new Float64Array(count));
  const spread = new Float64Array(weights.length);
  for (const [i, row] of rows.entries()) {
    for (const [k, at] of row.reads.entries())
      spread[at] = (spread[at] ?? 0) + (weights[at] ?? 0) * (row.slopes[k] ?? 0);
    for (let j = 0; j <= i; j += 1) {
      const { reads = [], slopes = [] } = rows[j] ?? {};
      let sum = 0;
      for (let k = 0; k < reads.length; k += 1) sum += (spread[reads[k] ?? 0] ?? 0) * (slopes[k] ?? 0);
      (gram[i] ?? spread)[j] = sum;
    }
    for (const at of row.reads) spread[at] = 0;
  }
  const pulls = solveSymmetric(
    gram,
    Float64Array.from(rows, ({ error }) => -error),
  );
  const step = new Float64Array(weights.length);
  for (const [i, { reads, slopes }] of rows.entries())
    for (const [k, at] of reads.entries())
      step[at] = (step[at] ?? 0) + (weights[at] ?? 0) * (slopes[k] ?? 0) * (pulls[i] ?? 0);
  return step;
}

/**
 * Solves a symmetric system of which the lower half is given. A little is added to the diagonal, because equations may
 * say the same thing twice.
 */
function solveSymmetric(lower: readonly Float64Array[], right: Float64Array): Float64Array {
  const damping = 1e-10 * lower.reduce((most, row, i) => Math.max(most, row[i] ?? 0), 1e-9);
  for (const [i, row] of lower.entries()) {
    for (let j = 0; j < i; j += 1) {
      const other = lower[j] ?? row;
      row[j] = ((row[j] ?? 0) - product(row, other, j)) / (other[j] ?? 1);
    }
    row[i] = Math.sqrt(Math.max((row[i] ?? 0) - product(row, row, i), 0) + damping);
  }
  const result = right.slice();
  for (const [i, row] of lower.entries())
    result[i] = ((result[i] ?? 0) - product(row, result, i)) / (row[i] ?? 1);
  for (let i = lower.length - 1; i >= 0; i -= 1) {
    const row = lower[i] ?? result;
    const value = (result[i] ?? 0) / (row[i] ?? 1);
    result[i] = value;
    for (let k = 0; k < i; k += 1) result[k] = (result[k] ?? 0) - value * (row[k] ?? 0);
  }
  return result;
}

/** Of the first numbers of two rows. */
function product(a: Float64Array, b: Float64Array, count = a.length): number {
  let sum = 0;
  for (let i = 0; i < count; i += 1) sum += (a[i] ?? 0) * (b[i] ?? 0);
  return sum;
}

const size = (row: Float64Array): number => Math.sqrt(product(row, row));

/** What a set of equations leaves open. A quantity is held when its slopes are a sum of theirs. */
export class Freedom {
  private readonly held: Float64Array[] = [];
  private readonly numbers: Float64Array;

  constructor(numbers: Float64Array) {
    this.numbers = numbers;
  }

  /** Whether the equation says anything that those before it left open. */
  take(equation: Equation): boolean {
    const known = this.held.length;
    for (const row of this.rows(equation)) {
      const rest = this.rest(row);
      const length = size(rest);
      if (length > FAINT) this.held.push(rest.map(value => value / length));
    }
    return this.held.length > known;
  }

  holds(quantity: Equation): boolean {
    return this.rows(quantity).every(row => size(this.rest(row)) <= FAINT);
  }

  private rows(equation: Equation): Float64Array[] {
    return rowsOf([equation], this.numbers).map(({ reads, slopes }) => {
      const row = new Float64Array(this.numbers.length);
      const length = Math.hypot(...slopes) || 1;
      for (const [k, at] of reads.entries()) row[at] = (slopes[k] ?? 0) / length;
      return row;
    });
  }

  private rest(row: Float64Array): Float64Array {
    for (const held of this.held) {
      const share = product(row, held);
      if (share !== 0)
        for (let i = 0; i < row.length; i += 1) row[i] = (row[i] ?? 0) - share * (held[i] ?? 0);
    }
    return row;
  }
}
