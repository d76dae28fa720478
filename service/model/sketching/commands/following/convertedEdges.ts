// Curves that a sketch has taken from edges of the model, where those have got another form.
// The rim of a hole is an ellipse once its face leans.
import { roundOf, type Shape } from '../../../sketchShapes/shapes.ts';
import { Snap } from '../../../sketchShapes/spots.ts';
import type { Content } from '../../../state/content.ts';
import type { Constraint, Place, SketchCurve, SketchData } from '../../../state/sketch.ts';
import { projected } from '../../modelInPlane.ts';
import { Kind } from '../../solving/constraints.ts';

const joining: readonly number[] = [
  Kind.DISTANCE,
  Kind.COINCIDENCE,
  Kind.SAME_X,
  Kind.SAME_Y,
  Kind.POINT_ON_CURVE,
];

/** Whether a constraint can go on with another form of what it names. One that asks for a certain form can't. */
export function fitsForm(type: number, { snap, knot }: Place, before: Shape, now: Shape): boolean {
  if (before.kind === now.kind && before.points.length === now.points.length) return true;
  if (knot !== undefined || !joining.includes(type)) return false;
  if (snap === Snap.ALL) return type === Kind.POINT_ON_CURVE;
  return snap < Snap.CENTER || roundOf(now) !== undefined;
}

export function withEdgesNow({ elements }: Pick<Content, 'elements'>, sketch: SketchData): SketchData {
  const forms = new Map<number, Shape>();
  for (const { type, on } of sketch.constraints) {
    const [curve, edge] = on;
    const element = edge?.outside && elements.get(edge.id);
    if (type !== Kind.CONVERT_EDGE || !curve || !element) continue;
    const form = projected(element, sketch.frame);
    // An edge that stands upright now is no more than a point.
    if (form.kind !== 'point' && !fitsForm(type, edge, edge.outside, form)) forms.set(curve.id, form);
  }
  if (forms.size === 0) return sketch;
  const curves = sketch.curves.map((curve): SketchCurve => {
    const { id, reference, first } = curve;
    const form = forms.get(id);
    return form ? { ...form, id, reference, first } : curve;
  });
  const isLeft = ({ type, on }: Constraint) =>
    on.every(place => {
      const [before, now] = [sketch.curves.find(({ id }) => id === place.id), forms.get(place.id)];
      return !before || !now || type === Kind.CONVERT_EDGE || fitsForm(type, place, before, now);
    });
  return { ...sketch, curves, constraints: sketch.constraints.filter(isLeft) };
}
