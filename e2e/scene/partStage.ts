// The scene's page with documents in it: each opening brings a scene and a canvas of its own, as in the app.
import { Matrix4, Vector3 } from 'three';
import { eventBus } from '../../src/common/eventBus.ts';
import { ModelDataReader } from '../../src/modeldata/reader/ModelDataReader.ts';
import { assemblyManager } from '../../src/workspace/model/assembly/assemblyManager.ts';
import { DocumentLoader } from '../../src/workspace/model/DocumentLoader.ts';
import { ModelDataParser } from '../../src/workspace/model/ModelDataParser.ts';
import { sessionServices } from '../../src/workspace/model/sessionServices.ts';
import { enableBodyMerging } from '../../src/workspace/scene/displayToggles.ts';
import { drawThumbnail } from '../../src/workspace/scene/drawThumbnail.ts';
import { clippingManager, makeSectionPlane } from '../../src/workspace/scene/effects/ClippingManager.ts';
import { DocType } from '../../src/workspace/scene/enums.ts';
import { materialStore } from '../../src/workspace/scene/materials/materialStore.ts';
import { elementManager } from '../../src/workspace/scene/registry/elementManager.ts';
import { selectionManager } from '../../src/workspace/scene/registry/selectionManager.ts';
import { showRenderMode } from '../../src/workspace/scene/showRenderMode.ts';
import '../../src/workspace/screen/joinRooms.ts';
import { disposeWorkspace } from '../../src/workspace/scene/workspaceLife.ts';
import { stage } from './stage.ts';

// Only parts are changed here.
Object.assign(sessionServices, { documentType: () => DocType.PART });

export const part = {
  async open(address: string): Promise<void> {
    const bytes = new Uint8Array(await (await fetch(address)).arrayBuffer());
    stage.open(() => DocumentLoader.parseModelData(ModelDataReader.parse(bytes)));
    stage.scene.cameraTransition.zoomToFit();
    stage.scene.cameraTransition.arrive();
    stage.scene.render(true);
  },

  /** Applies what the kernel has answered to a command. */
  async change(address: string): Promise<void> {
    const bytes = new Uint8Array(await (await fetch(address)).arrayBuffer());
    ModelDataParser.parseModelData(ModelDataReader.parse(bytes));
    stage.scene.render(true);
  },

  /** Every kind of element has its own way to show that it is selected. */
  selectAll(): void {
    selectionManager.addMultipleSelectElements(elementManager.elementList);
    for (const instance of assemblyManager.instances)
      for (const element of new Map(
        [...(instance.protoRef?.elementMap.values() ?? [])].map(one => [one.type, one]),
      ).values())
        selectionManager.addSelectInstanceElement(element, instance, null);
    stage.scene.updateMatrixWorld();
    stage.scene.render(true);
  },

  showRenderMode,

  /** Cuts away what lies beyond each place, in the direction of the axis. */
  cut(planes: readonly [axis: 'x' | 'y' | 'z', place: number][], intersection = false): void {
    const section = planes.map(([axis, place], id) => {
      const x = new Vector3();
      x[axis] = 1;
      const [y, z] = [new Vector3(x.y, x.z, x.x), new Vector3(x.z, x.x, x.y)];
      const frame = new Matrix4().makeBasis(x, y, z).setPosition(x.clone().multiplyScalar(place));
      return makeSectionPlane(id, frame);
    });
    clippingManager.change({ isShown: section.length > 0, planes: section, intersection });
    stage.scene.render(true);
  },

  /** The view and the thumbnail, with plain bodies drawn together or each as the model has it. */
  pictures(together: boolean): (string | undefined)[] {
    enableBodyMerging(together);
    stage.scene.render(true);
    return [stage.renderer.domElement.toDataURL(), drawThumbnail(stage.scene)];
  },

  selected: () => selectionManager.selectedElements.length,

  leave: disposeWorkspace,

  counts() {
    const { memory, programs } = stage.renderer.info;
    return { ...memory, programs: programs?.length };
  },

  /** Counts the renderers that still listen to shared materials. Each of them stays in memory with its scene. */
  followers(): number {
    const material = materialStore.getMaterial('EdgeMaterials', 'outwork');
    const { _listeners } = material as unknown as { _listeners?: { dispose?: unknown[] } };
    return _listeners?.dispose?.length ?? 0;
  },

  handlers: () => eventBus.size,
};
export type Part = typeof part;
Object.assign(window, { part });
