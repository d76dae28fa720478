// What is selected, in a form that other devices understand. Ids are valid on one device only, so the kernel
// translates them into texts that name the same piece everywhere, and back.
import { Box3, Frustum } from 'three';
import { ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType } from '../../scene/enums.ts';
import { Element } from '../../scene/registry/Element.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { SceneBoundingBox } from '../../scene/registry/sceneBoundingBox.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import type { ElementId, ElementView, Instance } from '../../scene/types.ts';
import { KernelCommands } from '../hub/KernelCommand.ts';
import { kernel } from '../hub/kernel.ts';

export type Piece = readonly [id: ElementId, instanceId: string];

/** Of the points on a curve others know only the curve, and of the origin nothing. */
export function pieceOf(picked: ElementView, instance?: Instance | null): Piece | undefined {
  const { id, type } = Element.findElementRefofElement(picked);
  return type === ElementType.ORIGINPOINT ? undefined : [id, instance?.id ?? ''];
}

export const selectedPieces = (placed = selectionManager.selectedInstanceElements): Piece[] =>
  [
    ...selectionManager.selectedElements.map(element => pieceOf(element)),
    ...placed.map(({ element, instance }) => pieceOf(element, instance)),
  ].filter(piece => piece !== undefined);

/** What a comment can be about. The curves of an open sketch have no names yet that others know. */
export function onlyPiece([piece, ...others] = selectedPieces()): Piece | undefined {
  return others.length > 0 || sketchMode.active ? undefined : piece;
}

/** Leaves out what the kernel doesn't know. Undefined without an answer, or when it isn't wanted any more. */
export async function topoIdsOf(
  pieces: readonly Piece[],
  isWanted?: () => boolean,
): Promise<string[] | undefined> {
  const questions = pieces.map(([id, instanceId]) => KernelCommands.getTopoIdFromId(id, instanceId));
  const { replies } = await kernel.ask('names', questions, isWanted);
  return replies?.flatMap(reply => ModelDataReader.getIdDataValue(reply)?.TopoId || []);
}

/** What is hidden can't be selected, but for datum planes: they are mostly hidden, and a tool may need one. */
export const isSelectable = ({ active, type }: Element) => active || type === ElementType.DATUMPLANE;

type Found = 'selected' | 'hidden' | 'missing';

/** With `keep` they are added to what is selected. Tells whether the model shows any of them, if the kernel answers. */
export async function selectPieces(
  topoIds: readonly string[],
  keep: boolean,
  isWanted?: () => boolean,
): Promise<Found | 'lost' | 'dropped'> {
  const questions = topoIds.map(topoId => KernelCommands.getIdFromTopoId2(topoId));
  const answer = questions.length > 0 ? await kernel.ask('names', questions, isWanted) : undefined;
  if (answer && !answer.replies) return answer.outcome;
  if (!keep) selectionManager.clearSelections();
  const found = answer?.replies.map(reply => select(ModelDataReader.getIdDataValue(reply)));
  scene?.render();
  return (['selected', 'hidden'] as const).find(one => found?.includes(one)) ?? 'missing';
}

function select({ Id, InstanceId }: { Id?: number; InstanceId?: string } = {}): Found {
  const instance = assemblyManager.getInstance(InstanceId ?? '');
  // Its part may not even be loaded.
  if (instance && !instance.visible) return 'hidden';
  const element = instance ? instance.protoRef?.getElement(Id ?? '') : elementManager.getElement(Id ?? '');
  if (!element) return 'missing';
  if (!instance && !isSelectable(element)) return 'hidden';
  if (instance) selectionManager.addSelectInstanceElement(element, instance, null);
  else selectionManager.addSelectElement(element, true);
  return 'selected';
}

/** Shows the whole model if none of what is selected lies in the view. Whoever follows somebody goes on seeing what he sees. */
export function findSelection(): void {
  if (!scene?.cameraControl.enabled) return;
  const { projectionMatrix, matrixWorldInverse } = scene.camera;
  const view = new Frustum().setFromProjectionMatrix(projectionMatrix.clone().multiply(matrixWorldInverse));
  if (view.intersectsBox(new Box3().setFromObject(scene.selectGroup))) return;
  SceneBoundingBox.calcSceneBoundingBox();
  scene.cameraTransition.zoomToFit();
}
