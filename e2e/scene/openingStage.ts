// The page on which a bench opens a part from its message: as the app does, and as bare meshes.
import { Box3, HemisphereLight, Mesh, MeshPhongMaterial, OrthographicCamera, Scene, Vector3 } from 'three';
import { aesVector, modelKey } from '../../src/settings.ts';
import { bareMeshes, bodies } from '../../src/workspace/model/testBodies.ts';
import { compileForModel } from '../../src/workspace/scene/compilePrograms.ts';
import { createRenderer } from '../../src/workspace/scene/createRenderer.ts';
import { scene } from '../../src/workspace/scene/currentScene.ts';
import { setLayout } from '../../src/workspace/scene/viewportLayout.ts';
import { disposeWorkspace } from '../../src/workspace/scene/workspaceLife.ts';
import { readMessage } from '../../src/workspace/session/hub/readMessage.ts';
import { showLoadedModel } from '../../src/workspace/session/joining/showLoadedModel.ts';
import '../../src/workspace/screen/joinRooms.ts';

const size = { width: innerWidth, height: innerHeight };
const message = new Uint8Array(await (await fetch('/message')).arrayBuffer());
/** What the message holds. A viewer that reads no elements gets its arrays for nothing. */
const arrays = bodies(1000);
let renderer = createRenderer();

/** Waits until all is on the screen. */
function finish(): void {
  const gl = renderer.getContext();
  gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
}

async function openInApp(): Promise<void> {
  showLoadedModel(await readMessage(message, () => true));
  setLayout(size);
  scene?.cameraTransition.zoomToFit();
  scene?.cameraTransition.arrive();
  scene?.setRenderer(renderer);
  scene?.render(true);
}

const look = new MeshPhongMaterial();

async function openBare(): Promise<void> {
  const bytes = (text: string) => new TextEncoder().encode(text);
  const key = await crypto.subtle.importKey('raw', bytes(modelKey), 'AES-CBC', false, ['decrypt']);
  const deflated = await crypto.subtle.decrypt({ name: 'AES-CBC', iv: bytes(aesVector) }, key, message);
  const content = new Blob([deflated]).stream().pipeThrough(new DecompressionStream('deflate'));
  await new Response(content).arrayBuffer();
  const stage = new Scene().add(new HemisphereLight(), ...bareMeshes(arrays));
  for (const object of stage.children) if (object instanceof Mesh) object.material = look;
  const { min, max } = new Box3().setFromObject(stage);
  const middle = min.clone().add(max).divideScalar(2);
  const half = max.distanceTo(min) / 2;
  const camera = new OrthographicCamera(-half, half, 2 * half, -2 * half, -half, half);
  camera.position.copy(middle);
  camera.lookAt(middle.add(new Vector3(0, 0, -1)));
  renderer.setSize(size.width, size.height, false);
  renderer.render(stage, camera);
}

export const openingStage = {
  /** An empty workspace, and the canvas that the app makes while a model is on its way. */
  prepare(): void {
    disposeWorkspace();
    renderer.dispose();
    renderer.forceContextLoss();
    renderer = createRenderer();
    document.body.replaceChildren(renderer.domElement);
    compileForModel(renderer, false);
    renderer.compile(
      new Scene().add(new HemisphereLight(), new Mesh(undefined, look)),
      new OrthographicCamera(),
    );
    finish();
  },

  /** From the message's arrival to the first picture. */
  async open(isBare: boolean): Promise<void> {
    await (isBare ? openBare() : openInApp());
    finish();
  },
};
export type OpeningStage = typeof openingStage;
Object.assign(window, { openingStage });
