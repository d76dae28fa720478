// Makes the content of a part from its features.
// What each of them does to the bodies is kept, so a change costs only what is made anew, however many features the part has.
import { createHash } from 'node:crypto';
import { fineness } from '../geometry/fineness.ts';
import { standardPlanes } from '../geometry/standardPlanes.ts';
import { ChangedFigures } from '../measuring/changedMass.ts';
import type { IdOf } from '../messages/Ids.ts';
import type { Plain } from '../messages/records.ts';
import { moveFaces } from '../moveFace/moveFaces.ts';
import { followModel, inTurn } from '../sketching/commands/following/followModel.ts';
import type { Content } from '../state/content.ts';
import { elementsOf } from '../state/differences.ts';
import { recordsOf } from '../state/featureRecords.ts';
import { type Feature, isActive, type Move, type State } from '../state/state.ts';
import type { PartModel } from './models.ts';
import { PartPieces } from './PartPieces.ts';
import { Recent } from './Recent.ts';

/** What a feature changes, or why it can't be made any more. */
type Result = Elements | string;
type Elements = Pick<PartPieces, 'elements'>;

/** Bounds the memory for all documents together, to some hundred megabytes. */
const room = 20_000_000;
const bases = new Recent<string, PartPieces>(room, sizeOf);
const sketches = new Recent<Feature, PartPieces>(room, sizeOf);
const results = new Recent<string, Result>(room, result => (typeof result === 'string' ? 0 : sizeOf(result)));

/** In numbers. Each element takes about as much as forty, whatever it looks like. */
function sizeOf({ elements }: Elements): number {
  let size = 0;
  for (const { D = [] } of elements.values()) {
    size += 40;
    for (const { V = [], N = [], I = [] } of D) size += V.length + N.length + I.length;
  }
  return size;
}

let modelCount = 0;

export class PartMaker {
  readonly model: PartModel;
  private readonly idOf: IdOf;
  private readonly number = modelCount++;

  constructor(model: PartModel, idOf: IdOf) {
    this.model = model;
    this.idOf = idOf;
  }

  contentOf(state: State): Content {
    const empty = () => new PartPieces(state, this.idOf);
    const part = empty();
    const failures = new Map<number, string>();
    let hash = this.hashOf(state);
    const base = bases.of(hash, () => this.begin(empty()));
    part.take(base);
    for (const feature of state.features) {
      const { id, key, plane, move } = feature;
      if (!part.has(key)) continue;
      if (plane) part.datumPlane(key, plane);
      if (!move) continue;
      hash = hashed(hash, move);
      const result = results.of(hash, () => moved(part, move));
      if (typeof result === 'string') failures.set(id, result);
      else part.take(result);
    }
    const followed = new Map<Feature, Feature>();
    const all = state.features.filter(({ sketch }) => sketch);
    for (const feature of inTurn(all, this.idOf)) {
      const model = { elements: part.elements, entities: part.made, first: base.elements };
      const now = followModel(model, state, feature);
      followed.set(feature, now);
      // One that is suppressed or rolled back follows, too: what leads it may be deleted before it shows again.
      if (part.has(feature.key)) part.take(sketches.of(now, () => empty().sketch(now)));
    }
    const features = state.features.map(feature => followed.get(feature) ?? feature);
    for (const deleted of state.removed)
      for (const id of elementsOf(part.made.get(deleted) ?? {})) part.elements.delete(id);
    const { elements, entities, views } = part;
    return {
      features: recordsOf({ ...state, features }, failures),
      sketches: new Map(features.flatMap(({ id, sketch }) => (sketch ? [[id, sketch]] : []))),
      failures,
      elements,
      entities,
      variables: state.variables,
      views,
      exact: new ChangedFigures(base, elements),
    };
  }

  /** The same for all states that have the same bodies before any face moves. */
  private hashOf(state: State): string {
    const { features, variables } = state;
    const own = new Set(this.model.features.map(({ key }) => key));
    const measures = new Set(this.model.variables?.map(({ VariableName }) => VariableName));
    return hashed(
      this.number,
      fineness(),
      features.flatMap(({ key }, place) => (own.has(key) && isActive(state, place) ? key : [])),
      variables
        .filter(({ VariableName }) => measures.has(VariableName))
        .map(({ VariableName, SystemValue }) => [VariableName, SystemValue]),
    );
  }

  /** What the part has before its users add to it. */
  private begin(part: PartPieces): PartPieces {
    for (const { key, frame } of standardPlanes)
      part.datumPlane(key, frame, { half: this.model.planeHalf, hidden: true });
    this.model.build(part);
    return part;
  }
}

const hashed = (...things: unknown[]): string =>
  createHash('sha1').update(JSON.stringify(things)).digest('base64');

function moved(part: PartPieces, move: Move): Result {
  const changed = moveFaces({ elements: part.elements, entities: part.made }, move);
  if (typeof changed === 'string') return changed;
  return { elements: new Map([...changed].map(([id, element]) => [id, packed(element)])) };
}

/** Plain lists of numbers take three times as much memory. */
const packed = (element: Plain<'ElementData'>): Plain<'ElementData'> => ({
  ...element,
  D: element.D?.map(piece => ({
    ...piece,
    ...(piece.V && { V: Float64Array.from(piece.V) }),
    ...(piece.N && { N: Float64Array.from(piece.N) }),
    ...(piece.I && { I: Uint32Array.from(piece.I) }),
  })),
});
