import { pointsOf } from '../model/geometry/vector.ts';
import type { Bit } from '../model/measuring/Bit.ts';
import { faceBits } from '../model/measuring/bitsOf.ts';
import type { CadEdge, CadFace } from './CadModel.ts';

/** A face as it truly bends between the corners of its triangles. */
export const bentFace = ({ mesh, loops = [] }: CadFace, edges: readonly CadEdge[] = []): Bit[] =>
  faceBits(
    mesh,
    loops
      .flat()
      .map(place => ({ points: pointsOf(edges[place]?.points ?? []), center: edges[place]?.center })),
  );
