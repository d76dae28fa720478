import { expect, it } from 'vitest';
import { runOnPart } from '../../../../service/model/part/commands.ts';
import { PartDocument } from '../../../../service/model/part/PartDocument.ts';
import { bolt } from '../../../../service/model/samples/bolt.ts';
import { fixture } from '../../../../service/model/samples/fixture.ts';
import { DocumentLoader } from '../../model/DocumentLoader.ts';
import { featureManager } from '../../model/features/featureManager.ts';
import { ModelDataParser } from '../../model/ModelDataParser.ts';
import { sessionServices } from '../../model/sessionServices.ts';
import { emptyWorkspace, received } from '../../model/testPart.ts';
import { ElementType, EntityType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import { leaveFollowedPreview, leaveFollowedSketch, showFollowedCommand } from './followedCommands.ts';

const command = (Type: string, config = {}, Hid = 0) => ({
  ...{ Type, Hid, FeatureUUID: '' },
  Config: JSON.stringify(config),
});

it('shows what the followed user draws and takes back, and nothing of it once he has left the sketch', () => {
  const document = new PartDocument(bolt);
  emptyWorkspace();
  DocumentLoader.parseModelData(received(document.load()));
  const follow = (...list: ReturnType<typeof command>[]) => {
    const answer = runOnPart(document, list);
    const told = document.told(answer, 'follower');
    if (told) ModelDataParser.parseModelData(received(told));
    showFollowedCommand(received(answer));
    return sketchManager.elementList.length;
  };
  const part = () => [
    featureManager.featureList.length,
    featureManager.rollIndex,
    entityManager.entityMap.size,
  ];
  const before = part();
  const plane = { PlaneType: 'Plane', WPOnFace: 1, WPFaceId: document.idOf('XY') };
  const begin = [command('setWorkPlane', plane), command('newSketch')];
  follow(...begin);
  follow(command('exitSketch'));
  leaveFollowedSketch();
  expect(part()).toEqual(before);

  const empty = follow(...begin);
  const CenterPnt = { x: 0, y: 0, z: 0 };
  expect(follow(command('createCircle', { CenterPnt, CirclePnt: { x: 5, y: 0, z: 0 } }))).toBeGreaterThan(
    empty,
  );
  expect(follow(command('undo'))).toBe(empty);
  Object.assign(sessionServices, { leaveFollowedSketch });
  const leave = (ID = 0) =>
    ModelDataParser.parseModelData(
      received({
        ...{ EntityType: EntityType.PART, Mode: 'edit', Status: 0 },
        CurrentFeature: [{ ID, Type: 'Sketch' }],
        Data: { kind: 'IncrementalData' },
      }),
    );
  leave(document.idOf('another sketch'));
  expect(sketchManager.elementList).toHaveLength(empty);
  leave(document.state.open?.feature.id);
  expect(part()).toEqual(before);

  follow(command('redo'));
  follow(command('exitSketch'));
  leaveFollowedSketch();
  expect(part()).not.toEqual(before);
  // This leads him back into the sketch.
  expect(follow(command('undo'))).toBeGreaterThan(empty);
  leaveFollowedSketch();
  expect(part()).toEqual(before);
  // An undo of his own leads him into it, too, though he still sees a sketch of the other.
  follow(command('redo'));
  follow(command('undo'));
  runOnPart(document, [command('exitSketch')]);
  ModelDataParser.parseModelData(received(runOnPart(document, [command('undo')])));
  expect(sketchMode.active).toBe(true);
});

it('keeps the finished form of a sketch that the followed user has open, hidden until the following ends', () => {
  const document = new PartDocument(fixture);
  emptyWorkspace();
  DocumentLoader.parseModelData(received(document.load()));
  const { id = 0, sketch } = document.state.features.find(({ type }) => type === 'Sketch') ?? {};
  const ids = sketch?.curves.map(curve => curve.id) ?? [];
  const finished = () => ids.map(curve => elementManager.elementMap.get(curve));
  const run = (...list: ReturnType<typeof command>[]) => received(runOnPart(document, list));
  run(command('initSketch', {}, id));
  showFollowedCommand(run(command('getSketchData', { Type: 0 })));
  expect(finished().some(curve => curve?.active)).toBe(false);

  // Somebody else moves what it stands on.
  const [before, open] = [finished(), sketchManager.elementList];
  const ModElements = ids.flatMap(curve => document.content.elements.get(curve) ?? []);
  const ModEntities = [...document.content.entities.values()].filter(({ FID }) => FID === id);
  const Data = { kind: 'IncrementalData' as const, ModElements, ModEntities };
  ModelDataParser.parseModelData(received({ EntityType: EntityType.PART, Mode: 'edit', Status: 0, Data }));
  expect(sketchManager.elementList).toEqual(open);
  expect(finished().filter(curve => !curve || curve.active || before.includes(curve))).toEqual([]);

  showFollowedCommand(
    run(command('delElements', { ElementIds: ids }), command('getSketchData', { Type: 2 })),
  );
  leaveFollowedSketch();
  expect(finished().every(curve => curve?.active)).toBe(true);
  expect(featureManager.getFeature(id)).toBeDefined();
  // A tap may not meet it where it doesn't show.
  entityManager.getEntityByFeatureId(id)?.setVisible(false);
  expect(finished().some(curve => curve?.active)).toBe(false);
});

it('keeps nothing of a sketch whose last step has come before all the rest', () => {
  const document = new PartDocument(bolt);
  emptyWorkspace();
  DocumentLoader.parseModelData(received(document.load()));
  const plane = { PlaneType: 'Plane', WPOnFace: 1, WPFaceId: document.idOf('XY') };
  runOnPart(document, [command('setWorkPlane', plane), command('newSketch')]);
  const draw = (x: number) => {
    const circle = { CenterPnt: { x, y: 0, z: 0 }, CirclePnt: { x: x + 5, y: 0, z: 0 } };
    return runOnPart(document, [command('createCircle', circle), command('getSketchData', { Type: 2 })]);
  };
  draw(0);
  const part = elementManager.elementList;
  showFollowedCommand(received(draw(20)));
  expect(sketchManager.elementList).not.toEqual([]);
  leaveFollowedSketch();
  expect(sketchManager.elementList).toEqual([]);
  expect(elementManager.elementList).toEqual(part);
});

it('shows the surfaces of the last preview only, and none once the followed command has ended', () => {
  const { entityGroup } = emptyWorkspace();
  const surface = { T: ElementType.SURFACE, D: [{ T: 't', V: [0, 0, 0, 9, 0, 0, 0, 9, 0], I: [0, 1, 2] }] };
  const preview = (count: number) =>
    showFollowedCommand(
      received({
        ...{ EntityType: EntityType.SURFACE, Mode: 'preview', Status: 0 },
        Data: { kind: 'SpecialPreviewInforData', MiddleData: Array(count).fill(surface) },
      }),
    );
  preview(3);
  preview(2);
  expect(elementManager.middleElements).toHaveLength(2);
  leaveFollowedPreview();
  expect(entityGroup.children).toEqual([]);
});
