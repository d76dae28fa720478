// What copies keep when what they were copied from goes: their corners and directions become constraints of their own.
// So do those of curves from the model when they let go of that.
import type { Run } from '../../../commands/command.ts';
import { Snap } from '../../../sketchShapes/spots.ts';
import { bindsSame, type Constraint, type Place, type SketchData } from '../../../state/sketch.ts';
import { isDimension, Kind } from '../../solving/constraints.ts';
import { Freedom } from '../../solving/Freedom.ts';
import { type Group, groupsOf } from '../../solving/groups.ts';
import { numbersOf } from '../../solving/numbers.ts';
import { Unknowns } from '../../solving/Unknowns.ts';
import type { Bond } from '../Bond.ts';
import { constraintOf } from '../bonds.ts';
import { joints, upright } from '../joints.ts';

/** What constraints would say of the copies of the curves that they bind. */
function echoes(constraints: readonly Constraint[]): Constraint[] {
  const copying = constraints.filter(({ type }) => type === Kind.SYMMETRY || type === Kind.OFFSET);
  const copies = new Map<number, number[]>();
  for (const { on } of copying) {
    const [source, copy] = on.slice(-2);
    if (source && copy) copies.set(source.id, [...(copies.get(source.id) ?? []), copy.id]);
  }
  return constraints.flatMap(one => {
    if (one.status || isDimension(one) || copying.includes(one)) return [];
    const count = Math.max(0, ...one.on.map(({ id }) => copies.get(id)?.length ?? 0));
    return Array.from({ length: count }, (_, i) => {
      const on = one.on.map((place): Place => ({ ...place, id: copies.get(place.id)?.[i] ?? place.id }));
      // The corners of a mirrored polygon follow each other the other way round.
      return { ...one, on: one.type === Kind.REGULAR ? [...on.slice(0, 1), ...on.slice(1).reverse()] : on };
    });
  });
}

/** What might be said of curves: ends that lie on each other, level lines, what binds their originals, and right angles. */
function candidatesOn(run: Run, sketch: SketchData, { curves, constraints }: Group): Constraint[] {
  const ids = curves.map(({ id }) => id);
  const corners = joints(curves);
  const level = constraints.filter(({ type }) => type === Kind.HORIZONTAL || type === Kind.VERTICAL);
  const isLevel = (id?: number) => level.some(({ on }) => on[0]?.id === id);
  const lines = curves.map(({ id, kind }) => kind === 'line' && !isLevel(id));
  const angles = corners
    .filter(({ type, picks }) => type === Kind.COINCIDENCE && picks.every(({ id }) => lines[-1 - id]))
    .map(({ picks }) => ({
      type: Kind.PERPENDICULAR,
      picks: picks.map(({ id }) => ({ id, snap: Snap.ALL })),
    }));
  const made = (bonds: readonly Bond[]) => bonds.map(bond => constraintOf(run, sketch, ids, bond));
  const isOn = ({ on }: Constraint) => on.every(({ id, outside }) => outside || ids.includes(id));
  const echoed = echoes(constraints).filter(isOn);
  return [
    ...made([...corners, ...upright(curves)]),
    ...echoed.map(one => ({ ...one, id: run.document.nextId() })),
    ...made(angles),
  ];
}

type Rest = Pick<SketchData, 'curves' | 'constraints'>;

/** The curves that are about to lose constraints with all that binds them, and what is left of that. */
function loosened(before: SketchData, left: Rest): readonly [Group, Group] {
  const [curves, ids] = [new Set(left.curves), new Set(left.constraints.map(({ id }) => id))];
  // What was taken from the model is one shape, although nothing binds its curves to each other.
  const isLoose = ({ id, leads, on }: Constraint) =>
    !ids.has(id) || (leads === true && on.some(({ outside }) => outside));
  const groups = groupsOf(before);
  const loose = groups.filter(
    group => group.curves.some(curve => curves.has(curve)) && group.constraints.some(isLoose),
  );
  const others = new Set(
    groups.flatMap(group => (loose.includes(group) ? [] : group.curves.map(({ id }) => id))),
  );
  const isConcerned = ({ id }: { readonly id: number }) => !others.has(id);
  return [
    {
      curves: loose.flatMap(group => group.curves),
      constraints: loose.flatMap(group => group.constraints),
    },
    {
      curves: left.curves.filter(isConcerned),
      constraints: left.constraints.filter(({ on }) => on.every(isConcerned)),
    },
  ];
}

/** Tells what constraints say, and what they leave open. */
function judge({ curves, constraints }: Group, candidates: readonly Constraint[]) {
  const unknowns = new Unknowns(curves);
  const freedom = new Freedom(unknowns.numbers);
  const equationOf = (one: Constraint) => unknowns.equation(one, [...constraints, ...candidates]);
  for (const one of constraints) if (!one.status) freedom.take(equationOf(one));
  // Beside an axis that could turn, level lines are meant to be level all the same.
  for (const { type, on } of constraints)
    if (type === Kind.SYMMETRY && on[0] && !on[0].outside)
      freedom.take(unknowns.quantity(on[0].id, numbersOf));
  return {
    holds(one: Constraint): boolean {
      const equation = equationOf(one);
      const isMet = equation.errors(unknowns.numbers).every(error => Math.abs(error) < 1e-6);
      return isMet && freedom.holds(equation);
    },
    isNew: (one: Constraint): boolean => freedom.take(equationOf(one)),
  };
}

/** New constraints for what is left of a sketch. They say only what has held until now and would be open. */
export function inherited(run: Run, before: SketchData, left: Rest): Constraint[] {
  const [whole, rest] = loosened(before, left);
  const standing = new Set(whole.curves);
  const curves = rest.curves.filter(curve => standing.has(curve));
  const candidates = candidatesOn(run, before, { curves, constraints: whole.constraints }).filter(
    one => !rest.constraints.some(other => bindsSame(one, other)),
  );
  if (candidates.length === 0) return [];
  const [then, now] = [judge(whole, candidates), judge(rest, candidates)];
  return candidates.filter(one => then.holds(one) && now.isNew(one));
}
