// The bodies of a part, or the instances of an assembly, that a section leaves whole or cuts alone.

import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import type { PickedBody } from '../../model/pickElement.ts';
import { scene } from '../../scene/currentScene.ts';
import { clippingManager } from '../../scene/effects/ClippingManager.ts';
import { CutChoice, type CutId } from '../../scene/effects/CutChoice.ts';
import { ElementType, EntityType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { inOneStep } from '../../scene/registry/oneStep.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';

/** A body shows as selected. */
export function chooseTapped({ element: { entityId }, instance }: PickedBody): void {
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
  choose([...bodies, ...withWhole(selectedInstanceElements.map(({ instance }) => instance.id))]);
}

export function release(id: CutId): void {
  const { kind, ids } = clippingManager.state.choice;
  const left = ids.filter(other => other !== id);
  inOneStep(() => {
    clippingManager.change({ choice: new CutChoice(kind, left) });
    selectionManager.removeMultipleElements(facesOf(id));
    selectionManager.removeSelectInstances(instanceOf(id)?.subtree() ?? []);
  });
}

/** What sits in a chosen instance is chosen with it, and isn't listed. */
function choose(chosen: readonly CutId[]): void {
  const { kind, ids } = clippingManager.state.choice;
  const all = new Set([...ids, ...chosen]);
  const isInside = (id: CutId) => {
    for (let at = instanceOf(id)?.parent; at; at = at.parent) if (all.has(at.id)) return true;
    return false;
  };
  const listed = [...all].filter(id => !isInside(id));
  if (kind && listed.some(id => !ids.includes(id)))
    clippingManager.change({ choice: new CutChoice(kind, listed) });
}

/** Adds the sub-assemblies of which all that is seen is among these. */
function withWhole(ids: readonly string[]): ReadonlySet<string> {
  const all = new Set(ids);
  for (const id of all) {
    const parent = instanceOf(id)?.parent;
    if (parent?.children.every(child => all.has(child.id) || !child.visible)) all.add(parent.id);
  }
  return all;
}

const instanceOf = (id: CutId) => assemblyManager.getInstance(String(id));

const facesOf = (id: CutId) =>
  elementManager.getElementsByEntity(id).filter(({ type }) => type === ElementType.FACE);

function isBody(id: CutId): boolean {
  const type = entityManager.getEntity(id)?.type;
  return type === EntityType.SOLID || type === EntityType.SHELL;
}
