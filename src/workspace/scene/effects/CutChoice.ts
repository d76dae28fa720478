import type { Object3D } from 'three';
import { EntityType } from '../enums.ts';
import { modelServices } from '../modelServices.ts';
import { entityManager } from '../registry/entityManager.ts';
import { inOneStep } from '../registry/oneStep.ts';
import { sceneAccess } from '../sceneAccess.ts';
import type { EntityId, Instance } from '../types.ts';
import { type Drawn, isDrawn } from './CutLooks.ts';

/** The id of a body in a part, or of an instance in an assembly. */
export type CutId = EntityId | Instance['id'];

/** Which bodies and instances the section planes cut. */
export class CutChoice {
  /** The chosen ones are left whole, or they alone are cut. */
  readonly kind: 'exclude' | 'include' | null;
  readonly ids: readonly CutId[];

  constructor(kind: CutChoice['kind'] = null, ids: readonly CutId[] = []) {
    this.kind = kind;
    this.ids = ids;
  }

  /** Surfaces, meshes and sketches are cut only if the user has chosen them. */
  cutsEntity(id: EntityId): boolean {
    if (this.ids.includes(id)) return this.kind === 'include';
    const type = entityManager.getEntity(id)?.type;
    const isBody = type === EntityType.SOLID || type === EntityType.SHELL;
    return isBody && this.cutsOthers;
  }

  /** A chosen instance is marked, with all that sits in it. */
  cutsInstance({ aloneClip }: Instance): boolean {
    return !this.isLimited || aloneClip === (this.kind === 'include');
  }

  /** All objects that the section cuts. */
  cutObjects(): Object3D[] {
    const left = modelServices.assemblyManager.instances.filter(instance => !this.cutsInstance(instance));
    const leftCopies = new Set(left.map(({ copyObj }) => copyObj));
    return (sceneAccess?.entityGroup.children ?? []).filter(object => {
      if (!object.visible) return false;
      const { entityId, isolate } = object;
      if (entityId !== undefined) return this.cutsEntity(entityId);
      return isolate ? !leftCopies.has(object) : this.cutsOthers;
    });
  }

  /**
   * Draws the chosen instances apart from others of the same part, because they look different now. To be called again when
   * instances have come: a chosen one may be back, or have something new in it.
   */
  markInstances(): void {
    const { assemblyManager, renderGroupController } = modelServices;
    const chosen = new Set(this.instances.flatMap(instance => [...instance.subtree()]));
    inOneStep(() => {
      for (const instance of assemblyManager.instances) {
        const isChosen = chosen.has(instance);
        if (instance.aloneClip === isChosen) continue;
        instance.setAloneClip(isChosen);
        renderGroupController.modifyInstance(instance);
      }
    });
  }

  /** An undo may take a chosen body out of the model, and a redo bring it back. */
  private get isLimited(): boolean {
    return this.kind !== null && this.ids.some(id => nameOf(id) !== undefined);
  }

  /** Whether it cuts what the user hasn't chosen. */
  private get cutsOthers(): boolean {
    return !this.isLimited || this.kind === 'exclude';
  }

  private get instances(): Instance[] {
    return this.ids.flatMap(id => modelServices.assemblyManager.getInstance(String(id)) ?? []);
  }
}

/** Undefined for what isn't in the model any more. */
export const nameOf = (id: CutId): string | undefined =>
  entityManager.getEntity(id)?.name ?? modelServices.assemblyManager.getInstance(String(id))?.name;

/** The visible meshes and lines of an object. */
export function drawnOf(object: Object3D): Drawn[] {
  const drawn: Drawn[] = [];
  object.traverseVisible(part => {
    if (isDrawn(part) && ('isMesh' in part || 'isLine' in part)) drawn.push(part);
  });
  return drawn;
}
