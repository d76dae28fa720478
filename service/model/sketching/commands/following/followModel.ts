// A closed sketch goes along with the model and the variables.
// It stands on its face and is bound to its edges wherever those are now. What is kept is the sketch as it was closed, so an undo
// of a moved face needs nothing more.
import { faceBeside, planeOf, standingOn } from '../../../commands/planes.ts';
import type { IdOf } from '../../../messages/Ids.ts';
import type { Content } from '../../../state/content.ts';
import { differs } from '../../../state/differences.ts';
import type { SketchData } from '../../../state/sketch.ts';
import { type Feature, keptIn, type State } from '../../../state/state.ts';
import { remember } from '../../solving/groups.ts';
import { followEdges } from './followEdges.ts';
import { followVariables } from './followVariables.ts';

type Model = Pick<Content, 'elements' | 'entities'> & {
  /** The pieces before any face has moved. */
  readonly first: Content['elements'];
};

/** What a sketch was last brought in line with, and how it came out. */
const known = new WeakMap<Feature, { readonly given: readonly unknown[]; readonly now: Feature }>();

export function followModel(model: Model, state: State, feature: Feature): Feature {
  if (!feature.sketch) return feature;
  const sketch = keptIn(state, feature.sketch);
  const base = feature.base === 0 ? faceBeside(model.first, sketch.frame) : feature.base;
  const plane = base === undefined ? undefined : planeOf(model, base);
  const frame = plane ? standingOn(plane, sketch.frame) : sketch.frame;
  const edges = sketch.constraints.flatMap(({ on }) =>
    on.flatMap(({ id, outside }) => (outside && model.elements.get(id)) ?? []),
  );
  const isDriven = sketch.constraints.some(({ variable }) => variable);
  if (sketch === feature.sketch && frame === sketch.frame && edges.length === 0 && !isDriven) return feature;
  const given = [sketch, frame, edges, isDriven && state.variables];
  const last = known.get(feature);
  if (last && !differs(last.given, given)) return last.now;
  const driven = upToDate(state, model, { ...sketch, frame });
  const now = differs(driven, feature.sketch) ? { ...feature, sketch: driven } : feature;
  known.set(feature, { given, now });
  return now;
}

/** Each sketch after those on which it stands and from which it takes. Where two do so from each other, the older one leads. */
export function inTurn(sketches: readonly Feature[], idOf: IdOf): Feature[] {
  // Ids are given in the order of asking, and comments name the pieces of samples by them.
  if (sketches.length < 2) return [...sketches];
  const owners = new Map<number, Feature>();
  for (const one of sketches) {
    owners.set(idOf(one.key), one);
    for (const { id } of one.sketch?.curves ?? []) owners.set(id, one);
  }
  const left = [...sketches];
  // The constraint of a fixed curve names that curve itself as `outside`.
  const isLed = (one: Feature, id = 0) => left.some(other => other !== one && other === owners.get(id));
  const isReady = (one: Feature) =>
    !isLed(one, one.base) &&
    !one.sketch?.constraints.some(({ on }) => on.some(({ id, outside }) => outside && isLed(one, id)));
  return sketches.flatMap(() => left.splice(Math.max(0, left.findIndex(isReady)), 1));
}

/**
 * Variables and the model may have changed since the sketch was closed. What was settled then and isn't driven anew stays as it
 * is.
 */
export function upToDate(
  { variables }: State,
  model: Pick<Content, 'elements'>,
  closed: SketchData,
): SketchData {
  remember({ ...closed, curves: closed.curves.filter(({ states }) => states) });
  return followVariables(variables, followEdges(model, closed));
}
