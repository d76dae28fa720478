// Curves that are bound to each other, and what binds them. A change of one of them concerns no other curve.
import type { Constraint, SketchCurve, SketchData } from '../../state/sketch.ts';

export type Group = { readonly curves: readonly SketchCurve[]; readonly constraints: readonly Constraint[] };

/** What binds only pieces of the model makes a group without curves: nothing can move to make it true. */
export function groupsOf({ curves, constraints }: Pick<SketchData, 'curves' | 'constraints'>): Group[] {
  const groups = new Map(
    curves.map(curve => [curve.id, { curves: [curve], constraints: [] as Constraint[] }]),
  );
  for (const constraint of constraints) {
    const bound = new Set(constraint.on.flatMap(({ id }) => groups.get(id) ?? []));
    const [most, ...others] = [...bound].sort((a, b) => b.curves.length - a.curves.length);
    for (const other of others) {
      for (const curve of other.curves) {
        most?.curves.push(curve);
        if (most) groups.set(curve.id, most);
      }
      for (const one of other.constraints) most?.constraints.push(one);
    }
    if (most) most.constraints.push(constraint);
    else groups.set(constraint.id, { curves: [], constraints: [constraint] });
  }
  return [...new Set(groups.values())];
}

/** Everything that constraints of some kinds tie to curves, with these. */
export function tiedTo(
  ids: readonly number[],
  constraints: readonly Constraint[],
  kinds: readonly number[],
): ReadonlySet<number> {
  const tied = new Set(ids);
  const ties = constraints.filter(({ type }) => kinds.includes(type));
  for (let count = 0; count < tied.size; ) {
    count = tied.size;
    for (const { on } of ties) if (on.some(({ id }) => tied.has(id))) for (const { id } of on) tied.add(id);
  }
  return tied;
}

/** What is settled already, by the first curve of each group. */
const settledGroups = new WeakMap<SketchCurve, Group>();

export function isSettled({ curves, constraints }: Group): boolean {
  if (!curves[0]) return true;
  const known = settledGroups.get(curves[0]);
  const isSame = <T>(a: readonly T[], b: readonly T[]) =>
    a.length === b.length && a.every((one, i) => one === b[i]);
  return known !== undefined && isSame(known.curves, curves) && isSame(known.constraints, constraints);
}

export function remember(sketch: SketchData): void {
  for (const group of groupsOf(sketch)) if (group.curves[0]) settledGroups.set(group.curves[0], group);
}

/** The sketch with other states of some of its curves and constraints. */
export function updated(sketch: SketchData, groups: readonly Group[]): SketchData {
  const curves = new Map(groups.flatMap(group => group.curves.map(curve => [curve.id, curve])));
  const constraints = new Map(groups.flatMap(group => group.constraints.map(one => [one.id, one])));
  return {
    ...sketch,
    curves: sketch.curves.map(curve => curves.get(curve.id) ?? curve),
    constraints: sketch.constraints.map(one => constraints.get(one.id) ?? one),
  };
}
