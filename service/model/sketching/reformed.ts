// What becomes of a sketch when some of its curves get another form.
import { distance } from '../geometry/flat.ts';
import { carried, type Line, line, type Shape } from '../sketchShapes/shapes.ts';
import { isWhole } from '../sketchShapes/spots.ts';
import type { Constraint, SketchCurve, SketchData } from '../state/sketch.ts';
import { Kind, mirrorAt, spans } from './solving/constraints.ts';
import { settled, spotsOf } from './solving/settle.ts';

type Forms = ReadonlyMap<number, SketchCurve>;

/** The sketch with a spline that has got or lost a point. What mirrors it does the same. */
export function reformed(sketch: SketchData, spline: SketchCurve): SketchData {
  const forms = withTwins(sketch, [spline]);
  return settled({
    ...withForms(sketch, forms),
    constraints: sketch.constraints.flatMap(constraint => boundTo(forms, constraint) ?? []),
  });
}

/** The sketch with some of its curves in new forms, and whatever mirrors them. */
export const withMirrored = (sketch: SketchData, curves: readonly SketchCurve[]): SketchData =>
  withForms(sketch, withTwins(sketch, curves));

const withForms = (sketch: SketchData, forms: Forms): SketchData => ({
  ...sketch,
  curves: sketch.curves.map(curve => forms.get(curve.id) ?? curve),
});

function withTwins(sketch: SketchData, curves: readonly SketchCurve[]): Forms {
  const forms = new Map(curves.map(curve => [curve.id, curve]));
  // This comes to the twins of twins, too.
  for (const form of forms.values())
    for (const constraint of sketch.constraints) {
      const twin = twinOf(sketch, constraint, form);
      if (twin && !forms.has(twin.id)) forms.set(twin.id, twin);
    }
  return forms;
}

/** The other half of a symmetry, as it mirrors this one. */
function twinOf({ curves }: SketchData, { type, status, on }: Constraint, form: SketchCurve) {
  const halves = on.slice(1);
  if (type !== Kind.SYMMETRY || status || !halves.some(({ id }) => id === form.id)) return undefined;
  const twin = curves.find(({ id }) => id !== form.id && halves.some(half => half.id === id));
  const [axis, ...spots] = spotsOf(curves, { on });
  if (!twin || axis?.shape.kind !== 'line' || !spots.every(isWhole)) return undefined;
  const image = carried<Shape>(form, mirrorAt(axis.shape), true);
  const { id, reference, first, isFillet } = twin;
  return {
    ...(isTurned(image, twin) ? line(image.points[1], image.points[0]) : image),
    id,
    reference,
    first,
    isFillet,
  };
}

/** Whether a line leads from where another one ends. */
const isTurned = (shape: Shape, { points: [start] }: Shape): shape is Line =>
  shape.kind === 'line' &&
  start !== undefined &&
  distance(shape.points[1], start) < distance(shape.points[0], start);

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
