import { type Object3D, OrthographicCamera, type WebGLRenderer, WebGLRenderTarget } from 'three';
import { CameraTransition } from './camera/CameraTransition.ts';
import { EntityType } from './enums.ts';
import { entityManager } from './registry/entityManager.ts';
import { SceneBoundingBox } from './registry/sceneBoundingBox.ts';
import type { WorkspaceScene } from './WorkspaceScene.ts';

const [width, height] = [350, 180];
/** It is drawn larger and then reduced: lines of a whole pixel are too thick for so small a picture. */
const enlarged = 2;
const [drawnWidth, drawnHeight] = [enlarged * width, enlarged * height];
/** In letters. Browsers take no more than 64 KiB from a page that closes. */
const longest = 64_000;
/** A view that is fitted to the model leaves room for handles, which a picture doesn't need. */
const tight = 1.2;
const helpers: readonly (EntityType | undefined)[] = [
  EntityType.DATUMPLANE,
  EntityType.DATUMLINE,
  EntityType.DATUMPOINT,
  EntityType.ORIGINPOINT,
];

/**
 * The whole model as the user looks at it, on a transparent ground, as a data URL. Gives nothing when no body is
 * visible.
 */
export function drawThumbnail(view: WorkspaceScene): string | undefined {
  const { renderer, entityGroup } = view;
  const hidden = besideModel(view).filter(({ visible }) => visible);
  for (const object of hidden) object.visible = false;
  const target = new WebGLRenderTarget(drawnWidth, drawnHeight, { samples: 4, stencilBuffer: true });
  try {
    if (!renderer || !entityGroup.children.some(({ visible }) => visible)) return undefined;
    draw(view, renderer, target);
    const pixels = new Uint8Array(4 * drawnWidth * drawnHeight);
    renderer.readRenderTargetPixels(target, 0, 0, drawnWidth, drawnHeight, pixels);
    return toDataUrl(pixels);
  } finally {
    for (const object of hidden) object.visible = true;
    renderer?.setRenderTarget(null);
    target.dispose();
  }
}

/** Everything that is drawn but isn't the model: datums, handles, previews, the selection. */
function besideModel({ scene, entityGroup, stencilGroup }: WorkspaceScene): Object3D[] {
  const groups = scene.children.filter(
    child => 'isGroup' in child && child !== entityGroup && child !== stencilGroup,
  );
  const isHelper = ({ entityId }: Object3D) =>
    entityId !== undefined && helpers.includes(entityManager.getEntity(entityId)?.type);
  return [...groups, ...entityGroup.children.filter(isHelper)];
}

function draw(view: WorkspaceScene, renderer: WebGLRenderer, target: WebGLRenderTarget): void {
  const { camera: shown, cameraControl } = view;
  const camera = new OrthographicCamera().copy(shown);
  camera.right = (shown.top * width) / height;
  camera.left = -camera.right;
  const box = SceneBoundingBox.calcSceneBoundingBox();
  camera.zoom = tight * new CameraTransition(camera, cameraControl).calcScaleOfModel();
  const center = box.getCenter(cameraControl.target.clone());
  camera.position.sub(cameraControl.target).add(center);
  camera.lookAt(center);
  camera.updateMatrixWorld();
  const opacity = renderer.getClearAlpha();
  renderer.setClearAlpha(0);
  renderer.setRenderTarget(target);
  view.painter.drawFrom(camera, center, renderer);
  renderer.setClearAlpha(opacity);
}

/** GL counts rows from below and has mixed the colours at the borders with black. */
function toDataUrl(pixels: Uint8Array): string | undefined {
  const drawn = canvasOf(drawnWidth, drawnHeight);
  const reduced = canvasOf(width, height);
  if (!drawn || !reduced) return undefined;
  const image = drawn.createImageData(drawnWidth, drawnHeight);
  const row = 4 * drawnWidth;
  for (let at = 0; at < pixels.length; at += 4) {
    const from = (drawnHeight - 1 - Math.floor(at / row)) * row + (at % row);
    const opacity = pixels[from + 3] ?? 0;
    for (let i = 0; i < 3; i += 1) image.data[at + i] = ((pixels[from + i] ?? 0) * 255) / (opacity || 1);
    image.data[at + 3] = opacity;
  }
  drawn.putImageData(image, 0, 0);
  reduced.imageSmoothingQuality = 'high';
  reduced.drawImage(drawn.canvas, 0, 0, width, height);
  return fittingUrl(reduced);
}

/**
 * Many small parts make a long text. With fewer shades it gets shorter, which hardly shows in so small a picture. Some
 * browsers give noise instead, to guard their users, and that stays long.
 */
function fittingUrl(picture: CanvasRenderingContext2D): string {
  let url = picture.canvas.toDataURL();
  for (let step = 4; url.length > longest && step < 256; step *= 2) {
    const image = picture.getImageData(0, 0, width, height);
    image.data.set(image.data.map(shade => Math.round(shade / step) * step));
    picture.putImageData(image, 0, 0);
    url = picture.canvas.toDataURL();
  }
  return url;
}

const canvasOf = (width: number, height: number) =>
  Object.assign(document.createElement('canvas'), { width, height }).getContext('2d');
