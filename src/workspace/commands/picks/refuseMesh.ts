// A mesh is a single piece without faces or edges, so many tools can do nothing with it. The user reads why.
import { say } from '../../../common/notice.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { pickElement } from '../../model/pickElement.ts';
import { ElementType, EntityType } from '../../scene/enums.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import type { ViewTouchEvent } from '../../scene/types.ts';

const { SOLID, SHELL, MESH } = EntityType;
const sayWhy = () => say('网格模型不支持此操作');

/** For a tap that has found nothing. */
export function explainTap(event: ViewTouchEvent): void {
  if (pickElement(event, [ElementType.MESH])) sayWhy();
}

/** True if the part is made of meshes alone, which the user is told then. */
export function refuseMesh(): boolean {
  const types = new Set(entityManager.entityList.map(({ type }) => type));
  const isMesh =
    types.has(MESH) && !types.has(SOLID) && !types.has(SHELL) && !assemblyManager.instances.length;
  if (isMesh) sayWhy();
  return isMesh;
}
