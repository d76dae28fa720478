import { expect, it } from 'vitest';
import { dot, minus, pointAt, size } from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';
import { runOnPart } from '../part/commands.ts';
import type { PartModel } from '../part/models.ts';
import { PartDocument } from '../part/PartDocument.ts';
import { rectangle } from '../sweeping/profile.ts';
import { slope } from '../sweeping/section.ts';

it('gives a plane on a leaning side its distance, and axes at right angles', () => {
  const wedge: PartModel = {
    features: [{ key: 'wedge', type: 'Extrude', name: '楔' }],
    build: part =>
      part.solid('wedge', { name: '楔' }, solid => solid.band(rectangle(0, 0, 40, 40), slope(0, 30, -10))),
  };
  const document = new PartDocument(wedge);
  const isLeaning = ({ A }: Plain<'ElementData'>) =>
    ((A?.Surface as Plain<'PlaneSurfaceData'> | undefined)?.Norm?.[0] ?? 0) > 0.9;
  const { ID: FaceId, D: [{ V = [] } = {}] = [] } =
    [...document.content.elements.values()].find(isLeaning) ?? {};
  const Config = JSON.stringify({ FaceId, Distance: 5 });
  runOnPart(document, [{ Type: 'createDatumPlane', Hid: 0, Config, FeatureUUID: '' }]);
  const { O = [], N = [], X = [] } = [...document.content.entities.values()].at(-1)?.DefData ?? {};
  const [normal, across] = [pointAt(N, 0), pointAt(X, 0)];
  expect(dot(minus(pointAt(O, 0), pointAt(V, 0)), normal)).toBeCloseTo(5, 9);
  expect([size(normal), size(across), dot(normal, across)]).toEqual([1, 1, 0].map(x => expect.closeTo(x, 9)));
});
