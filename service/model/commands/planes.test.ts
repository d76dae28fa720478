import { expect, it } from 'vitest';
import { dot, minus, pointAt, size } from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';
import { runOnPart } from '../part/commands.ts';
import type { PartModel } from '../part/models.ts';
import { PartDocument } from '../part/PartDocument.ts';
import { fixture } from '../samples/fixture.ts';
import { rectangle } from '../sweeping/profile.ts';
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
