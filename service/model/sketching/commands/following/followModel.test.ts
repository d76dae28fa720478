import { expect, it } from 'vitest';
import type { KernelCommand } from '../../../commands/command.ts';
import { dot, minus, pointAt, pointsOf } from '../../../geometry/vector.ts';
import { EntityKind } from '../../../messages/kinds.ts';
import type { Plain } from '../../../messages/records.ts';
import { runOnPart } from '../../../part/commands.ts';
import type { PartModel } from '../../../part/models.ts';
import { PartDocument } from '../../../part/PartDocument.ts';
import { lengthOf } from '../../../sketchShapes/shapes.ts';
import { Snap } from '../../../sketchShapes/spots.ts';
import { circle, rectangle } from '../../../sweeping/outline.ts';
import { wall } from '../../../sweeping/section.ts';
import { Kind } from '../../solving/constraints.ts';
import { at, command, picks, SketchClient, typed } from '../../testClient.ts';

const plate: PartModel = {
  features: [{ key: 'plate', type: 'Extrude', name: '板' }],
  build: part =>
    part.solid('plate', { name: '板' }, solid => {
      const [rim, hole] = [rectangle(0, 0, 60, 40), circle(5, 3, 8)];
      solid.band(rim, wall(0, 10));
      solid.band(hole, wall(0, 10, -1));
      solid.cap({ z: 0, up: false }, rim, [{ outline: hole }]);
      solid.cap({ z: 10, up: true }, rim, [{ outline: hole }]);
    }),
};

it('takes a sketch along with its face, and its curves with their edges, whatever form those get', () => {
  const document = new PartDocument(plate);
  const run = (...list: KernelCommand[]) => runOnPart(document, list);
  const faces = [...document.content.elements.values()].filter(({ T }) => T === EntityKind.FACE);
  const isTop = ({ A }: Plain<'ElementData'>) => A?.Geometry?.Box?.MinCorner?.[1] === 10;
  const top = faces.find(isTop)?.ID ?? 0;
  const move = (...TransformMatrix: number[]) =>
    run(command('createMoveFace', { MoveFaces: [top], TransformMatrix }));

  run(command('setWorkPlane', { PlaneType: 'Plane', WPFaceId: top }), command('newSketch'));
  run(command('convertEdge', { EdgeIds: [top] }));
  const CenterPnt = { x: 5, y: 10, z: -3 };
  run(command('createCircle', { CenterPnt, CirclePnt: { ...CenterPnt, x: 6 } }));
  const { curves = [] } = document.state.open?.sketch ?? {};
  const [rim, own] = curves.slice(-2).map(({ id }) => id);
  run(command('addConstraint', { Type: 5, ...picks([rim, own], [5, 5]) }));
  run(command('exitSketch'));
  const feature = document.state.features.at(-1)?.id ?? 0;

  const found = () => document.content.sketches.get(feature);
  const before = found();
  move(1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 5, 0);
  expect(found()).toEqual({ ...before, frame: { ...before?.frame, origin: [0, 15, 0] } });

  // The top leans by as much as 25 rises over 24, so the hole is longer by that in it.
  move(1, 0, 0, 0, 0.96, 0.28, 0, -0.28, 0.96, 0, 0, 0);
  const center = (3 * 25) / 24;
  const [hole, inner] = found()?.curves.slice(-2) ?? [];
  expect([hole?.kind, hole && lengthOf(hole)]).toEqual(['ellipse', expect.closeTo(51.3, 1)]);
  for (const curve of [hole, inner]) expect(curve?.points[0]?.[1]).toBeCloseTo(center, 6);
  const { elements } = document.content;
  const { V = [], N = [] } = elements.get(top)?.D?.[0] ?? {};
  const drawn = [...elements.values()].flatMap(({ FID, D }) =>
    FID === feature ? pointsOf(D?.[0]?.V ?? []) : [],
  );
  for (const point of drawn) expect(dot(minus(point, pointAt(V, 0)), pointAt(N, 0))).toBeCloseTo(0, 9);

  const { state } = document;
  run(command('initSketch', {}, feature), command('editSketch', {}, feature));
  expect(document.state).toBe(state);
  for (const _ of [1, 2]) run(command('undo'));
  expect(found()).toEqual(before);
});

it('takes a sketch along with a later one, and leaves it there when the curve goes that it has followed', () => {
  const client = new SketchClient();
  const { document } = client;
  const idOfLast = () => document.state.features.at(-1)?.id ?? 0;
  client.change('createLine', { StartPnt: at(30, 0), EndPnt: at(30, 1) });
  client.send(command('exitSketch'));
  const first = idOfLast();
  const plane = { PlaneType: 'Plane', WPFaceId: document.idOf('XY') };
  client.send(command('setWorkPlane', plane), command('newSketch'), command('getSketchData', { Type: 0 }));
  const [source] = client.change('createCircle', { CenterPnt: at(0, 0), CirclePnt: at(8, 0) });
  const [size] = client.dimension(source, 8);
  client.change('addConstraint', { Type: Kind.GROUND, ...picks([source], [Snap.CENTER]) });
  client.send(command('exitSketch'));
  const second = idOfLast();
  const edit = (sketch: number, change: KernelCommand) => {
    for (const one of [command('initSketch', {}, sketch), change, command('editSketch')]) client.send(one);
  };
  edit(first, command('convertEdge', { EdgeIds: [source] }));
  const expectGrown = () => {
    const { curves = [] } = document.content.sketches.get(first) ?? {};
    expect(curves.map(lengthOf)).toEqual([1, expect.closeTo(24 * Math.PI, 5)]);
  };
  edit(second, command('editDimensionValueInSketch', { DimId: size, DimVal: typed(12) }));
  expectGrown();
  for (const remove of [
    () => client.send(command('deleteFeature', {}, second)),
    () => edit(second, command('delElements', { ElementIds: [source] })),
  ]) {
    remove();
    expectGrown();
    // Whoever has it open keeps nobody from taking that back, or from making it again, and finds back into it himself.
    for (const way of ['undo', 'redo', 'undo']) {
      runOnPart(document, [command('initSketch', {}, first)], 'other');
      expect(client.send(command(way))).toMatchObject({ Status: 0, CurrentFeature: [{ ID: second }] });
      for (const own of ['undo', 'redo'])
        expect(runOnPart(document, [command(own)], 'other').SketchWorkState).toBe(own === 'redo');
      runOnPart(document, [command('editSketch')], 'other');
    }
  }
});

it.each(['suppressFeature', 'rollBack'])('leaves a sketch on a plane that is deleted after %s', way => {
  const document = new PartDocument(plate);
  const run = (...list: KernelCommand[]) => runOnPart(document, list);
  const feature = () => document.state.features.at(-1) ?? { id: 0, key: '' };
  const place = (Distance: number) => ({ FaceId: document.idOf('XY'), Distance });
  run(command('createDatumPlane', place(20)));
  const plane = feature();
  run(
    command('setWorkPlane', { PlaneType: 'Plane', WPFaceId: document.idOf(plane.key) }),
    command('newSketch'),
  );
  run(command('createCircle', { CenterPnt: at(0, 0), CirclePnt: at(8, 0) }), command('exitSketch'));
  const { id } = feature();
  run(command('editDatumPlane', place(35), plane.id));
  run(command(way, {}, way === 'rollBack' ? plane.id : id));
  run(command('deleteFeature', {}, plane.id));
  run(command(way === 'rollBack' ? way : 'unsuppressFeature', {}, id));
  expect(document.content.sketches.get(id)?.frame.origin).toEqual([0, 0, 35]);
});
