import type { Content } from '../../../state/content.ts';
import { differs } from '../../../state/differences.ts';
import type { Constraint, SketchData } from '../../../state/sketch.ts';
import { keyOf, type State } from '../../../state/state.ts';
import { remember } from '../../solving/groups.ts';
import { recut } from '../corners/cornerSizes.ts';
import { sized, withSizes } from '../sizing.ts';
import { besideModel } from './besideModel.ts';

/**
 * Variables and the model may have changed since the sketch was closed. What was settled then and isn't driven anew stays as it
 * is.
 */
export function settledAnew(
  { variables }: State,
  model: Pick<Content, 'elements'>,
  closed: SketchData,
): SketchData {
  remember({ ...closed, curves: closed.curves.filter(({ states }) => states) });
  const sketch = besideModel(model, closed);
  const driven = sketch.constraints.flatMap((one): Constraint[] => {
    const variable = variables.find(known => one.variable && keyOf(known) === keyOf(one.variable));
    if (!variable) return [];
    const now = { ...one, variable, value: variable.SystemValue ?? 0 };
    return differs(now, one) ? [now] : [];
  });
  const given = withSizes(sketch, driven);
  const cut = driven.reduce((known, size) => recut(known, size) ?? known, given);
  return sized(given, driven, cut);
}
