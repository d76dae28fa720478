// What a followed user looks at, as it travels: where his camera stands, and where his section view cuts the model.
import { Matrix4, type Vector3 } from 'three';
import { scene } from '../../scene/currentScene.ts';
import { clippingManager, makeSectionPlane } from '../../scene/effects/ClippingManager.ts';

type Point = { x: number; y: number; z: number };

/** Columns of each plane's frame. Clients without a section view pass it over. */
type Section = { planes: number[][]; intersection: boolean };

/** The service hands on these texts as they are. */
export type Movement = Record<'targetString' | 'positionString' | 'upString' | 'zoom', string>;

/** The view's shorter side as a share of its height: the same zoom shows as much along it on every device. */
function shorterSide(): number {
  const { right = 1, top = 1 } = scene?.camera ?? {};
  return Math.min(1, right / top);
}

export function readMovement(): Movement | undefined {
  if (!scene) return undefined;
  const { camera, cameraControl } = scene;
  const write = ({ x, y, z }: Point, more = {}) => JSON.stringify({ x, y, z, ...more });
  return {
    targetString: write(cameraControl.target, { section: readSection() }),
    positionString: write(camera.position),
    upString: write(camera.up),
    zoom: String(camera.zoom / shorterSide()),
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
  if (Number(zoom) > 0) camera.zoom = Number(zoom) * shorterSide();
  camera.updateProjectionMatrix();
  if (targetString) showSection(JSON.parse(targetString).section);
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
