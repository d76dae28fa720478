// What a followed user looks at, as it travels: where his camera stands, and where his section view cuts the model.
import { Matrix4, type OrthographicCamera, type Vector3 } from 'three';
import { scene } from '../../scene/currentScene.ts';
import { clippingManager, makeSectionPlane } from '../../scene/effects/ClippingManager.ts';

type Point = { x: number; y: number; z: number };

/** Columns of each plane's frame. */
type Section = { planes: number[][]; intersection: boolean };

/** What travels with the point that he looks at. */
type Shown = { section?: Section; shape?: number };

/** The service hands on these texts as they are. */
export type Movement = Record<'targetString' | 'positionString' | 'upString' | 'zoom', string>;

/** How many times as wide as high the view is. */
const shapeOf = ({ right, top }: OrthographicCamera) => right / top;

export function readMovement(): Movement | undefined {
  if (!scene) return undefined;
  const { camera, cameraControl } = scene;
  const write = ({ x, y, z }: Point, more = {}) => JSON.stringify({ x, y, z, ...more });
  return {
    targetString: write(cameraControl.target, { section: readSection(), shape: shapeOf(camera) }),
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
  const { section, shape = 1 } = JSON.parse(targetString || '{}') as Shown;
  const own = shapeOf(camera);
  // All that he sees is in sight here too, however long his view is.
  if (Number(zoom) > 0) camera.zoom = Number(zoom) * Math.min(1, shape, own, own / shape);
  camera.updateProjectionMatrix();
  if (targetString) showSection(section);
}

function readSection(): Section | undefined {
  const { isShown, planes, intersection } = clippingManager.state;
  if (!isShown || planes.length === 0) return undefined;
  return { planes: planes.map(({ frame }) => frame.toArray()), intersection };
}

function showSection(section: Section | undefined): void {
  if (JSON.stringify(section) === JSON.stringify(readSection())) return;
  clippingManager.dispose();
  if (!section) return;
  const planes = section.planes.map((columns, place) =>
    makeSectionPlane(`followed ${place}`, new Matrix4().fromArray(columns)),
  );
  clippingManager.change({ isShown: true, planes, intersection: section.intersection });
}
