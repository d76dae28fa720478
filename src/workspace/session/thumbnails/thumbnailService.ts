// Renews the picture of a document in the lists when the user leaves it.
import { formOf, httpClient } from '../../../common/httpClient.ts';
import { isOwnSession } from '../../../common/sharedSession.ts';
import { baseURL } from '../../../settings.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { renderGroupController } from '../../model/assembly/renderGroupController.ts';
import { scene } from '../../scene/currentScene.ts';
import { drawThumbnail } from '../../scene/drawThumbnail.ts';
import { clippingManager } from '../../scene/effects/ClippingManager.ts';
import { applyRenderMode } from '../../scene/effects/renderModes.ts';
import { RenderMode } from '../../scene/enums.ts';
import { inOneStep } from '../../scene/registry/oneStep.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import { appManager } from '../appManager.ts';
import { openPlace } from '../documents/openPlace.ts';
import { projectAccessController } from '../projectAccessController.ts';
import { versionController } from '../versions/versionController.ts';

type Shown = { projectId: string; documentId: string; versionId: string };

class ThumbnailService {
  /**
   * The document whose picture has to be renewed. When the user leaves it, another one may already be the active one.
   */
  private shown?: Shown | undefined;

  documentShown(): void {
    this.shown = {
      projectId: appManager.projectId,
      documentId: openPlace().documentId,
      versionId: versionController.getActiveNode()?.id ?? '',
    };
  }

  /**
   * To be called while the model is still there, after tools have ended. An open sketch would be in the picture, so the
   * document then keeps the one that it has.
   */
  renew(send = post): void {
    const { shown } = this;
    this.shown = undefined;
    if (!shown || !scene || sketchMode.active || !projectAccessController.isWritable()) return;
    dropOwnView();
    scene.cameraTransition.arrive();
    const thumbnail = drawThumbnail(scene);
    if (thumbnail) send(formOf({ ...shown, thumbnail }));
  }
}

/** Takes back what the user has changed only for himself, because it isn't in the document. */
function dropOwnView(): void {
  inOneStep(() => {
    clippingManager.dispose();
    for (const instance of assemblyManager.instances) {
      const { transparent, parent, visible } = instance;
      if (!transparent && (!parent || visible)) continue;
      instance.setTransparent(false);
      if (parent) instance.setVisible(true);
      renderGroupController.modifyInstance(instance);
    }
    for (const { instanceRef } of renderGroupController.shownDetails) {
      instanceRef.forgetLooks();
      renderGroupController.modifyInstance(instanceRef);
    }
  });
  applyRenderMode(RenderMode.Shaded);
}

/** A page that closes can't wait for an answer. */
export const postAndGo = (form: FormData): void => {
  if (isOwnSession()) navigator.sendBeacon(`${baseURL}/saveThumbnailImage`, form);
};

const post = (form: FormData): unknown =>
  httpClient.post('/saveThumbnailImage', form, true).catch(error => console.warn('thumbnail', error));

export const thumbnailService = new ThumbnailService();
