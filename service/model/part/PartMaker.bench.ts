import type { Figure } from '../../../scripts/figure.ts';
import { fixture } from '../samples/fixture.ts';
import { runOnPart } from './commands.ts';
import { PartDocument } from './PartDocument.ts';

const CHANGES = 50;

/** How long each change takes, when a colleague measures after it. */
function times(): number[] {
  const document = new PartDocument(fixture);
  const run = (Type: string, config: object) => {
    const { Status } = runOnPart(document, [
      { Type, Hid: 0, Config: JSON.stringify(config), FeatureUUID: '' },
    ]);
    if (Status) throw new Error(`${Type} was refused`);
  };
  const top = [...document.content.elements.values()].find(
    ({ A }) => A?.Geometry?.Box?.MinCorner?.[1] === 17 && A.Geometry.Box.MaxCorner?.[1] === 17,
  )?.ID;
  return Array.from({ length: CHANGES }, (_, place) => {
    const start = performance.now();
    const way = place % 2 === 0 ? 0.5 : -0.4;
    run('createMoveFace', { MoveFaces: [top], TransformMatrix: [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, way, 0] });
    run('QueryMassProperties', { EntityIds: [], InstanceIds: [] });
    return performance.now() - start;
  });
}

export default async function (): Promise<Figure[]> {
  times();
  const runs = Array.from({ length: 15 }, times);
  const middle = (place: number) =>
    runs.map(run => run[place] ?? 0).sort((a, b) => a - b)[runs.length >> 1] ?? 0;
  return [
    {
      name: 'the 50th moved face of a part, in the time of the first',
      figure: middle(CHANGES - 1) / middle(0),
      limit: 2,
    },
  ];
}
