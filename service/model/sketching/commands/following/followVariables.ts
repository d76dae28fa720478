// Sizes that a variable of the document gives are what that is now.

import { differs } from '../../../state/differences.ts';
import type { Constraint, SketchData } from '../../../state/sketch.ts';
import { keyOf, type State } from '../../../state/state.ts';
import { recut } from '../corners/cornerSizes.ts';
import { sized, withSizes } from '../sizing.ts';

export function followVariables(variables: State['variables'], sketch: SketchData): SketchData {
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
