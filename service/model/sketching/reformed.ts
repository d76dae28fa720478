// What becomes of a sketch when a spline gets a point or loses one.
import { carried, type Shape } from '../sketchShapes/shapes.ts';
import { isWhole } from '../sketchShapes/spots.ts';
import type { Constraint, SketchCurve, SketchData } from '../state/sketch.ts';
import { Kind, mirrorAt, spans } from './solving/constraints.ts';
import { settled, spotsOf } from './solving/settle.ts';

type Forms = ReadonlyMap<number, SketchCurve>;

/** The sketch with a spline in its new form. What mirrors it gets or loses the same point. */
export function reformed(sketch: SketchData, spline: SketchCurve): SketchData {
  const forms = new Map([[spline.id, spline]]);
  // This comes to the twins of twins, too.
  for (const form of forms.values())
    for (const constraint of sketch.constraints) {
      const twin = twinOf(sketch, constraint, form);
      if (twin && !forms.has(twin.id)) forms.set(twin.id, twin);
    }
  return settled({
    ...sketch,
    curves: sketch.curves.map(curve => forms.get(curve.id) ?? curve),
    constraints: sketch.constraints.flatMap(constraint => boundTo(forms, constraint) ?? []),
  });
}

/** The other half of a symmetry, as it mirrors this one. */
function twinOf({ curves }: SketchData, { type, status, on }: Constraint, form: SketchCurve) {
  const halves = on.slice(1);
  if (type !== Kind.SYMMETRY || status || !halves.some(({ id }) => id === form.id)) return undefined;
  const twin = curves.find(({ id }) => id !== form.id && halves.some(half => half.id === id));
  const [axis, ...spots] = spotsOf(curves, { on });
  if (!twin || axis?.shape.kind !== 'line' || !spots.every(isWhole)) return undefined;
  const { id, reference } = twin;
  return { ...carried<Shape>(form, mirrorAt(axis.shape), true), id, reference };
}

/** Its points have other numbers now, so nothing can stay bound to those. What is fixed is fixed as it is now. */
function boundTo(forms: Forms, constraint: Constraint): Constraint | undefined {
  const { type, on } = constraint;
  if (on.some(({ id, knot }) => forms.has(id) && knot !== undefined)) return undefined;
  const [first] = on;
  const fixed = type === Kind.GROUND && first && forms.get(first.id);
  if (fixed) return { ...constraint, on: [first, { ...first, outside: fixed }] };
  // What lies beside a spline follows it in any form, but has to keep its own.
  const held = type === Kind.OFFSET ? { type, on: on.slice(1) } : constraint;
  const letsGo = type !== Kind.SYMMETRY && [...forms.values()].some(form => spans(held, form));
  return letsGo ? undefined : constraint;
}
