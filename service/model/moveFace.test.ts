import { expect, it } from 'vitest';
import { runOnPart } from './commands.ts';
import { PartDocument } from './PartDocument.ts';
import type { Plain } from './records.ts';
import { bolt } from './samples/bolt.ts';
import { flange } from './samples/flange.ts';
import { pointsOf } from './vector.ts';

it('moves the top of a bolt, moves it anew from where it was, and refuses what turns walls inside out', () => {
  const document = new PartDocument(bolt);
  const run = (Type: string, config?: object, Hid = 0) =>
    runOnPart(document, [{ Type, Hid, Config: config ? JSON.stringify(config) : null, FeatureUUID: '' }]);
  const volume = () => {
    const { Data } = run('QueryMassProperties', { EntityIds: [], InstanceIds: [] });
    return (Data as Plain<'MassPropertyData'>).Volume ?? 0;
  };
  const highest = (pieces: readonly { readonly V?: ArrayLike<number> | undefined }[] = []) =>
    Math.max(...pieces.flatMap(({ V = [] }) => pointsOf(V).map(([, y]) => y)));
  const top = [...document.content.elements.values()].find(
    ({ A }) => A?.Geometry?.Box?.MinCorner?.[1] === 8,
  )?.ID;
  const up = (way: number) => ({ MoveFaces: [top], TransformMatrix: [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, way, 0] });

  const before = volume();
  const hexagon = (Math.sqrt(3) / 2) * 19 ** 2;
  expect(run('createMoveFace', up(2)).CurrentFeature?.[0]).toMatchObject({
    Type: 'MoveFace',
    Name: '移动面1',
  });
  expect(volume() - before).toBeCloseTo(2 * hexagon, 3);

  const feature = document.state.features.at(-1)?.id ?? 0;
  const opened = run('initMoveFace', undefined, feature).Data as Plain<'InitCmdData'>;
  expect(opened.ParamData).toEqual(up(2));
  expect(highest(opened.InitData?.RedoData?.AddElements?.flatMap(({ D = [] }) => D))).toBe(8);
  const preview = run('previewMoveFace', up(5), feature).Data as Plain<'SerializePreviewData'>;
  expect(highest(preview.PreviewData?.[0]?.D)).toBe(13);
  expect(run('previewMoveFace', up(-9), feature)).toMatchObject({
    Status: 1,
    Error: { Description: /相交/ },
  });

  run('editMoveFace', up(5), feature);
  expect(volume() - before).toBeCloseTo(5 * hexagon, 3);
  run('undo');
  expect(volume() - before).toBeCloseTo(2 * hexagon, 3);
});

it('takes roundings along with the face between them', () => {
  const document = new PartDocument(flange);
  const run = (Type: string, config: object) =>
    runOnPart(document, [{ Type, Hid: 0, Config: JSON.stringify(config), FeatureUUID: '' }]).Data;
  const volume = () =>
    (run('QueryMassProperties', { EntityIds: [], InstanceIds: [] }) as Plain<'MassPropertyData'>).Volume ?? 0;
  const top = [...document.content.elements.values()].find(
    ({ A }) => A?.Geometry?.Box?.MinCorner?.[1] === 16 && A.Geometry.Box.MaxCorner?.[1] === 16,
  )?.ID;
  const before = volume();
  run('createMoveFace', { MoveFaces: [top], TransformMatrix: [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 5, 0] });
  const ring = Math.PI * (80 ** 2 - 42 ** 2 - 8 * 7 ** 2);
  expect((volume() - before) / (5 * ring)).toBeCloseTo(1, 3);
});
