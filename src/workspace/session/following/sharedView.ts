// What a followed user looks at, as it travels: where his camera stands, where his section view cuts the model, and what
// he has hidden for himself.
import { Matrix4, type OrthographicCamera, type Vector3 } from 'three';
import { scene } from '../../scene/currentScene.ts';
import { clippingManager, makeSectionPlane } from '../../scene/effects/ClippingManager.ts';
import { CutChoice, type CutId } from '../../scene/effects/CutChoice.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { showHidden } from './hiddenInside.ts';

type Point = { x: number; y: number; z: number };

type Section = {
  /** With the columns of their frames. */
  planes: { name: string; columns: number[] }[];
  intersection: boolean;
  hasCaps: boolean;
  kind: CutChoice['kind'];
  /** Instances by their ids, bodies by the texts that name them on every device. */
  chosen: CutId[];
};

/** What travels with the point that he looks at. */
type Shown = { section?: Section; shape?: number; hidden?: readonly string[] };

/** The service hands on these texts as they are. */
export type Movement = Record<'targetString' | 'positionString' | 'upString' | 'zoom', string>;

/** How many times as wide as high the view is. */
const shapeOf = ({ right, top }: OrthographicCamera) => right / top;

/** `hidden` is named when it has changed. */
export function readMovement(hidden?: readonly string[]): Movement | undefined {
  if (!scene) return undefined;
  const { camera, cameraControl } = scene;
  const write = ({ x, y, z }: Point, more = {}) => JSON.stringify({ x, y, z, ...more });
  return {
    targetString: write(cameraControl.target, { section: readSection(), shape: shapeOf(camera), hidden }),
    positionString: write(camera.position),
    upString: write(camera.up),
    // As it would be in a square view.
    zoom: String(camera.zoom / Math.min(1, shapeOf(camera))),
  };
}

/** Texts that are empty leave the view as it is. */
export function showMovement({ targetString, positionString, upString, zoom }: Movement): void {
  if (!scene) return;
  const { camera, cameraControl } = scene;
  const place = (vector: Vector3, text: string) => text && vector.copy(JSON.parse(text) as Point);
  place(cameraControl.target, targetString);
  place(camera.position, positionString);
  place(camera.up, upString);
  const { section, shape = 1, hidden } = JSON.parse(targetString || '{}') as Shown;
  const own = shapeOf(camera);
  // All that he sees is in sight here too, however long his view is.
  if (Number(zoom) > 0) camera.zoom = Number(zoom) * Math.min(1, shape, own, own / shape);
  camera.updateProjectionMatrix();
  if (targetString) showSection(section);
  if (hidden) showHidden(hidden);
}

function readSection(): Section | undefined {
  const { isShown, planes, intersection, hasCaps, choice } = clippingManager.state;
  if (!isShown || planes.length === 0) return undefined;
  return {
    planes: planes.map(({ name, frame }) => ({ name, columns: frame.toArray() })),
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
  const planes = section.planes.map(({ name, columns }, place) =>
    makeSectionPlane(`followed ${place}`, new Matrix4().fromArray(columns), name),
  );
  const ownId = (text: CutId) => entityManager.entityList.find(({ topoId }) => topoId === text)?.id ?? text;
  const choice = new CutChoice(kind, chosen.map(ownId));
  clippingManager.change({ isShown: true, planes, intersection, hasCaps, choice });
}
