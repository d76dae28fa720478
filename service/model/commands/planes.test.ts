import { expect, it } from 'vitest';
import { documentSteps } from '../../keeping/forms.ts';
import { dot, minus, planeAxes, pointAt, size, times, type Vec3 } from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';
import { runOnPart } from '../part/commands.ts';
import type { PartModel } from '../part/models.ts';
import { PartDocument } from '../part/PartDocument.ts';
import { fixture } from '../samples/fixture.ts';
import { type Feature, withFeature } from '../state/state.ts';
import { rectangle } from '../sweeping/outline.ts';
import { slope } from '../sweeping/section.ts';

it('lets sketches go along with the face on which they stand', () => {
  const document = new PartDocument(fixture);
  const run = (...list: (readonly [Type: string, config?: object, Hid?: number])[]) =>
    runOnPart(
      document,
      list.map(([Type, config = {}, Hid = 0]) => ({
        Type,
        Hid,
        Config: JSON.stringify(config),
        FeatureUUID: '',
      })),
    );
  const last = () => document.state.features.at(-1) ?? { id: 0, key: '' };
  const top = document.content.entities.get(document.idOf('stud'))?.TopoData?.Faces?.at(-1)?.ID;
  const raised = (height: number) => ({
    MoveFaces: [top],
    TransformMatrix: [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, height, 0],
  });
  run(['createMoveFace', raised(5)]);
  const { id: move } = last();
  const circle = { CenterPnt: { x: 0, y: 0, z: 0 }, CirclePnt: { x: 5, y: 0, z: 0 } };
  run(['setWorkPlane', { PlaneType: 'Plane', WPFaceId: top }], ['newSketch'], ['createCircle', circle]);
  run(['exitSketch']);
  const height = () => document.content.entities.get(document.idOf(last().key))?.Matrix?.[10];
  expect(height()).toBe(67);
  run(['editMoveFace', raised(3), move]);
  expect(height()).toBe(65);
  const { id } = last();
  const { state } = document;
  run(['initSketch', {}, id], ['editSketch', {}, id]);
  expect(document.state).toBe(state);
});

function leaning() {
  const wedge: PartModel = {
    features: [{ key: 'wedge', type: 'Extrude', name: '楔' }],
    build: part =>
      part.solid('wedge', { name: '楔' }, solid => solid.band(rectangle(0, 0, 40, 40), slope(0, 30, -10))),
  };
  const document = new PartDocument(wedge);
  const isLeaning = ({ A }: Plain<'ElementData'>) =>
    ((A?.Surface as Plain<'PlaneSurfaceData'> | undefined)?.Norm?.[0] ?? 0) > 0.9;
  return { document, side: [...document.content.elements.values()].find(isLeaning) ?? {} };
}

it('gives a plane on a leaning side its distance, and axes at right angles that stand upright', () => {
  const { document, side } = leaning();
  const { ID: FaceId, D: [{ V = [] } = {}] = [] } = side;
  const Config = JSON.stringify({ FaceId, Distance: 5 });
  runOnPart(document, [{ Type: 'createDatumPlane', Hid: 0, Config, FeatureUUID: '' }]);
  const { O = [], N = [], X = [] } = [...document.content.entities.values()].at(-1)?.DefData ?? {};
  const [normal, across] = [pointAt(N, 0), pointAt(X, 0)];
  expect(dot(minus(pointAt(O, 0), pointAt(V, 0)), normal)).toBeCloseTo(5, 9);
  const found = [size(normal), size(across), dot(normal, across), across[1]];
  expect(found).toEqual([1, 1, 0, 0].map(x => expect.closeTo(x, 9)));
});

it('puts a sketch that an older version has kept beside a leaning side onto that', () => {
  const { document, side } = leaning();
  const { Norm = [] } = (side.A?.Surface ?? {}) as Plain<'PlaneSurfaceData'>;
  const [z, corner, there] = [Norm, side.A?.Geometry?.Box?.MinCorner, side.D?.[0]?.V].map(list =>
    pointAt(list ?? [], 0),
  ) as [Vec3, Vec3, Vec3];
  const [x, y] = planeAxes(z);
  const sketch = { frame: { x, y, z, origin: times(z, dot(z, corner)) }, curves: [], constraints: [] };
  const older = { id: 9, key: 'sketch9', type: 'Sketch', name: '草图1', sketch };
  const feature = documentSteps.reduce<object>((thing, renew) => renew(thing), older) as Feature;
  document.change(withFeature(document.state, feature), 'create');
  const { origin } = document.content.sketches.get(9)?.frame ?? {};
  expect(dot(minus(corner, there), z)).toBeLessThan(-1);
  expect(origin && dot(minus(origin, there), z)).toBeCloseTo(0, 9);
});
