// A part as its features make it.
import type { Exact } from '../geometry/mesh.ts';
import type { Plain } from '../messages/records.ts';
import type { SketchData } from './sketch.ts';
import type { State } from './state.ts';

export type Content = {
  readonly elements: ReadonlyMap<number, Plain<'ElementData'>>;
  /** The exact figures of faces and bodies, by their ids. */
  readonly exact: Pick<ReadonlyMap<number, Exact>, 'get' | 'has'>;
  readonly features: readonly Plain<'FeatureData'>[];
  /** Sketches beside the model as it is, by the ids of their features. */
  readonly sketches: ReadonlyMap<number, SketchData>;
  /** Why features can't be made, by their ids. */
  readonly failures: ReadonlyMap<number, string>;
  readonly entities: ReadonlyMap<number, Plain<'EntityData'>>;
  readonly variables: State['variables'];
  readonly views: readonly Plain<'ViewData'>[];
};
