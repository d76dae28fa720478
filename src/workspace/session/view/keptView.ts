// What the user looks at and what he waits for, for a document that is loaded anew.
import { say } from '../../../common/notice.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { Instance } from '../../model/assembly/Instance.ts';
import { instanceTreeView } from '../../model/assembly/instanceTreeView.ts';
import { renderGroupController } from '../../model/assembly/renderGroupController.ts';
import { viewOptions } from '../../model/assembly/viewOptions.ts';
import { scene } from '../../scene/currentScene.ts';
import type { RenderMode } from '../../scene/enums.ts';
import { modelLook } from '../../scene/modelLook.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { inOneStep } from '../../scene/registry/oneStep.ts';
import { showRenderMode } from '../../scene/showRenderMode.ts';
import { canEdit } from '../documents/canEdit.ts';
import { kernel } from '../hub/kernel.ts';
import { opening } from '../opening.ts';
import { readHidden } from './hiddenInside.ts';
import { type Movement, readMovement, showMovement } from './sharedView.ts';

export type KeptView = {
  documentId: string;
  movement: Movement;
  /** What a user who may not change the document has shown or hidden for himself. */
  turned: readonly string[];
  renderMode: RenderMode;
  /** By the ids of instances. */
  looks: ReadonlyMap<string, Look>;
  /** What he has to be told of changes that have had no answer. */
  doubts: string;
};

/** How an instance looks for this user alone. */
type Look = Pick<Instance, 'transparent' | 'viewOption'>;

/** Undefined while there is nothing to see. */
export function readView(): KeptView | undefined {
  const { documentId, phase } = opening.state;
  scene?.cameraTransition.arrive();
  const movement = phase === 'shown' ? readMovement(readHidden()) : undefined;
  const turned = canEdit() ? [] : pieces().filter(({ visible, savedVisible }) => visible !== savedVisible);
  const { renderMode } = modelLook.state;
  const looks = new Map(
    assemblyManager.instances.map(({ id, transparent, viewOption }) => [id, { transparent, viewOption }]),
  );
  return (
    movement && { documentId, movement, turned: turned.map(nameOf), renderMode, looks, doubts: kernel.doubts }
  );
}

export function showView({ documentId, movement, turned, renderMode, looks, doubts }: KeptView): void {
  if (documentId !== opening.state.documentId) return;
  const names = new Set(turned);
  inOneStep(() => {
    for (const piece of pieces()) {
      if (!names.has(nameOf(piece))) continue;
      piece.setVisible(!piece.visible);
      if (piece instanceof Instance) renderGroupController.modifyInstance(piece);
    }
  });
  showMovement(movement);
  // What is hidden forgets how it looked, so this comes after it.
  inOneStep(() => showLooks(looks));
  if (assemblyManager.instanceTree?.length) instanceTreeView.generateTreeView();
  showRenderMode(renderMode);
  if (doubts) say(doubts, 6000);
}

/** What sits in an instance is seen through with it, unless it has a look of its own. */
function showLooks(looks: KeptView['looks']): void {
  for (const top of assemblyManager.instanceTree ?? [])
    for (const instance of top.subtree()) {
      const { transparent, viewOption } = looks.get(instance.id) ?? instance;
      const isSame = viewOptions.every(option => viewOption[option] === instance.viewOption[option]);
      if (transparent === instance.transparent && isSame) continue;
      instance.setTransparent(transparent);
      instance.viewOption = viewOption;
      renderGroupController.modifyInstance(instance);
    }
}

const pieces = () => [...entityManager.entityList, ...(assemblyManager.instanceTree ?? [])];

type Piece = ReturnType<typeof pieces>[number];

/** The same after a load, unlike the numbers of entities. */
const nameOf = (piece: Piece) => (piece instanceof Instance ? piece.id : (piece.topoId ?? ''));
