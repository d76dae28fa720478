// What a followed user looks at, as it travels: where his camera stands, where his section view cuts the model, and what
// he has hidden for himself.
import { Matrix4, type OrthographicCamera, Vector3 } from 'three';
import { scene } from '../../scene/currentScene.ts';
import { clippingManager, makeSectionPlane, placedOf } from '../../scene/effects/ClippingManager.ts';
import { CutChoice, type CutId } from '../../scene/effects/CutChoice.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import type { ViewTouch } from '../../scene/types.ts';
import { toDeviceCoordinates } from '../../scene/viewportLayout.ts';
import type { Notice } from '../coeditors/notices.ts';
import { showHidden } from './hiddenInside.ts';
import { type Point, type Section, viewOf } from './toldView.ts';

/** The service hands on these texts as they are. */
export type Movement = Record<'targetString' | 'positionString' | 'upString' | 'zoom', string>;

/** How many times as wide as high the view is. */
const shapeOf = ({ right, top }: OrthographicCamera) => right / top;

/** `hidden` is only given when it has changed. */
export function readMovement(hidden?: readonly string[]): Movement | undefined {
  if (!scene) return undefined;
  const { camera, cameraControl } = scene;
  const write = ({ x, y, z }: Point, more = {}) => JSON.stringify({ x, y, z, ...more });
  return {
    targetString: write(cameraControl.target, { section: readSection(), shape: shapeOf(camera), hidden }),
    positionString: write(camera.position),
    upString: write(camera.up),
    zoom: String(camera.zoom),
  };
}

/**
 * A point under the mouse. How deep it lies doesn't matter, because followers look in the same direction. The origin means
 * that the mouse points nowhere.
 */
export function readPointer(mouse: ViewTouch | undefined): Point {
  if (!scene || !mouse) return { x: 0, y: 0, z: 0 };
  const { camera, cameraControl } = scene;
  const depth = cameraControl.target.clone().project(camera).z;
  const { x: right, y: up } = toDeviceCoordinates(mouse.locationX, mouse.locationY);
  const { x, y, z } = new Vector3(right, up, depth).unproject(camera);
  return { x, y, z };
}

export function showMovement(movement: Notice): void {
  const { target, position, up, zoom, shown } = viewOf(movement);
  if (!scene) return;
  // All that he sees is visible here too, however wide his view is. Some clients don't tell that.
  const share = Math.min(1, shown?.shape ? shapeOf(scene.camera) / shown.shape : 1);
  scene.cameraTransition.jump(target, position, up, zoom && zoom * share);
  // Only clients that know sections tell the shape of their view. Others end no section that this user has made.
  if (shown?.shape) showSection(shown.section);
  if (shown?.hidden) showHidden(shown.hidden);
}

function readSection(): Section | undefined {
  const { isShown, intersection, hasCaps, choice } = clippingManager.state;
  const planes = placedOf(clippingManager.state.planes);
  if (!isShown || planes.length === 0) return undefined;
  return {
    planes: planes.map(({ lastingId, name, frame, start, negated }) => ({
      id: String(lastingId),
      name,
      columns: frame.toArray(),
      start: start.equals(frame) ? undefined : start.toArray(),
      negated: negated || undefined,
    })),
    intersection,
    hasCaps,
    kind: choice.kind,
    chosen: choice.ids.map(id => entityManager.getEntity(id)?.topoId ?? id),
  };
}

function showSection(section: Section | undefined): void {
  if (JSON.stringify(section) === JSON.stringify(readSection())) return;
  if (!section) {
    clippingManager.dispose();
    return;
  }
  const { intersection, hasCaps, kind, chosen } = section;
  const planes = section.planes.map(({ id, name, columns, start = columns, negated = false }) => ({
    ...makeSectionPlane(id, new Matrix4().fromArray(start), name),
    frame: new Matrix4().fromArray(columns),
    negated,
  }));
  const ownId = (text: CutId) => entityManager.entityList.find(({ topoId }) => topoId === text)?.id ?? text;
  const choice = new CutChoice(kind, chosen.map(ownId));
  clippingManager.change({ isShown: true, planes, intersection, hasCaps, choice });
}
