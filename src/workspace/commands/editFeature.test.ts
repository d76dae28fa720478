import { Matrix4 } from 'three';
import { expect, it, onTestFinished } from 'vitest';
import { runOnPart } from '../../../service/model/part/commands.ts';
import { PartDocument } from '../../../service/model/part/PartDocument.ts';
import { bolt } from '../../../service/model/samples/bolt.ts';
import { eventBus } from '../../common/eventBus.ts';
import { DocumentLoader } from '../model/DocumentLoader.ts';
import type { Feature } from '../model/features/Feature.ts';
import { featureManager } from '../model/features/featureManager.ts';
import { ModelDataParser } from '../model/ModelDataParser.ts';
import { emptyWorkspace, received } from '../model/testPart.ts';
import { clippingManager, makeSectionPlane } from '../scene/effects/ClippingManager.ts';
import { drawnOf } from '../scene/effects/CutChoice.ts';
import { RenderMode } from '../scene/enums.ts';
import { entityManager } from '../scene/registry/entityManager.ts';
import { showRenderMode } from '../scene/showRenderMode.ts';
import { Coeditor, coeditorManager } from '../session/coeditors/coeditorManager.ts';
import { leaveFollowedEdit, showFollowedCommand } from '../session/following/followedCommands.ts';
import { editFeature } from './editFeature.ts';
import { runningCommand } from './runningCommand.ts';

/** A bolt whose top was moved, with a sketch that came later. */
function openBolt() {
  const document = new PartDocument(bolt);
  const { elements, entities } = document.content;
  const command = (Type: string, config?: object, Hid = 0) => ({
    ...{ Type, Hid, FeatureUUID: '' },
    Config: config ? JSON.stringify(config) : null,
  });
  const run = (...list: ReturnType<typeof command>[]) => received(runOnPart(document, list));
  const top = [...elements.values()].find(({ A }) => A?.Geometry?.Box?.MinCorner?.[1] === 8)?.ID;
  const up = [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 2, 0];
  run(command('createMoveFace', { MoveFaces: [top], TransformMatrix: up }));
  const WPFaceId = entities.get(document.idOf('XY'))?.ID;
  run(command('setWorkPlane', { PlaneType: 'Plane', WPOnFace: 1, WPFaceId }), command('newSketch'));
  run(command('createCircle', { CenterPnt: { x: 0, y: 0, z: 0 }, CirclePnt: { x: 5, y: 0, z: 0 } }));
  run(command('exitSketch'));
  emptyWorkspace();
  DocumentLoader.parseModelData(received(document.load()));
  const moved = featureManager.featureList.find(({ type }) => type === 'MoveFace') as Feature;
  const open = () => run(command('initMoveFace', undefined, moved.id));
  return { moved, open, undo: () => run(command('undo')) };
}

/** What the edit of a feature hides, and what it shows instead. */
const replaced = () => [
  featureManager.featureList.filter(({ cover }) => cover).length,
  entityManager.undoEntityMap.size,
  entityManager.redoEntityMap.size,
];

it('shows a follower the whole part again once the followed user has left a feature', () => {
  const { open } = openBolt();
  showFollowedCommand(open());
  expect(replaced()).toEqual([2, 1, 1]);
  leaveFollowedEdit();
  expect(replaced()).toEqual([0, 0, 0]);
});

it('ends following, and goes on when what the followed user has edited is left', () => {
  const { moved } = openBolt();
  onTestFinished(() => runningCommand.end());
  coeditorManager.setFollowing(new Coeditor());
  editFeature(moved, 'MoveFace');
  expect(coeditorManager.following).toBeNull();
  leaveFollowedEdit();
  expect(featureManager.featureInEdit).toBe(moved);
});

it('ends when the undo of a co-editor leads into a sketch', () => {
  const { moved, open, undo } = openBolt();
  editFeature(moved, 'MoveFace');
  ModelDataParser.parseModelData(open());
  expect(replaced()).toEqual([2, 1, 1]);
  ModelDataParser.parseModelData(undo());
  expect(replaced()).toEqual([0, 0, 0]);
  expect(featureManager.featureInEdit).toBeNull();
});

it('looks like the part before and after it, in every render mode and where a kept section cuts', () => {
  const { moved, open } = openBolt();
  onTestFinished(() => clippingManager.dispose());
  clippingManager.change({ isShown: true, planes: [makeSectionPlane(1, new Matrix4())] });
  showRenderMode(RenderMode.Translucent);
  const looks = () => {
    eventBus.emit('beforeFrame');
    return entityManager.entityList
      .flatMap(({ id }) => entityManager.getEntity(id)?.obj3d ?? [])
      .filter(({ bodyBox }) => bodyBox)
      .flatMap(drawnOf)
      .flatMap(({ material }) => material)
      .map(({ opacity, clippingPlanes }) => ({ opacity, planes: clippingPlanes?.length }));
  };
  const before = looks();
  expect(before.some(({ opacity, planes }) => opacity < 1 && planes === 1)).toBe(true);
  editFeature(moved, 'MoveFace');
  ModelDataParser.parseModelData(open());
  expect(looks()).toEqual(before);
  runningCommand.end();
  expect(looks()).toEqual(before);
});
