// The bodies of a part, or the instances of an assembly, that a section leaves whole or cuts alone.

import type { InstancePickResult } from '../../model/assembly/pickElement.ts';
import { scene } from '../../scene/currentScene.ts';
import { clippingManager } from '../../scene/effects/ClippingManager.ts';
import { CutChoice, type CutId } from '../../scene/effects/CutChoice.ts';
import { ElementType, EntityType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { inOneStep } from '../../scene/registry/oneStep.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';

/** A body shows as selected. */
export function chooseTapped({ element: { entityId }, instance }: InstancePickResult): void {
  if (instance) choose([instance.id]);
  else if (entityId !== undefined && isBody(entityId)) {
    choose([entityId]);
    selectionManager.addMultipleSelectElements(facesOf(entityId));
  }
  scene?.render();
}

export function chooseSelected(): void {
  const { selectedElements, selectedInstanceElements } = selectionManager;
  const bodies = selectedElements.flatMap(({ entityId }) => entityId ?? []).filter(isBody);
  choose([...bodies, ...selectedInstanceElements.map(({ instance }) => instance.id)]);
}

export function release(id: CutId): void {
  const { kind, ids } = clippingManager.state.choice;
  const left = ids.filter(other => other !== id);
  inOneStep(() => {
    clippingManager.change({ choice: new CutChoice(kind, left) });
    for (const face of facesOf(id)) selectionManager.removeSelectElement(face);
  });
}

function choose(chosen: readonly CutId[]): void {
  const { kind, ids } = clippingManager.state.choice;
  const all = [...new Set([...ids, ...chosen])];
  if (kind && all.length > ids.length) clippingManager.change({ choice: new CutChoice(kind, all) });
}

const facesOf = (id: CutId) =>
  elementManager.getElementsByEntity(id).filter(({ type }) => type === ElementType.FACE);

function isBody(id: CutId): boolean {
  const type = entityManager.getEntity(id)?.type;
  return type === EntityType.SOLID || type === EntityType.SHELL;
}
