import type { Object3D } from 'three';
import { EntityType, RenderMode } from '../enums.ts';
import { modelServices } from '../modelServices.ts';
import { sceneAccess } from '../sceneAccess.ts';
import { sceneEffects } from '../sceneEffects.ts';
import type { Entity, EntityId, EntityViewInfo, FeatureId } from '../types.ts';
import { releaseGeometries } from './Element.ts';
import { elementManager } from './elementManager.ts';
import { atEndOfStep } from './oneStep.ts';

const listed: ReadonlySet<EntityType> = new Set([
  EntityType.SOLID,
  EntityType.SHELL,
  EntityType.SURFACE,
  EntityType.MESH,
  EntityType.CURVE,
]);

/** The bodies, sketches and datums of the open part, and the rows that the panels show of them. */
export class EntityManager {
  /** In order of registration. */
  readonly entityMap = new Map<EntityId, Entity>();
  /** While a feature is edited: its result, which hides registered entities of the same id. */
  readonly redoEntityMap = new Map<EntityId, Entity>();
  /** While a feature is edited: what it replaces, hidden. */
  readonly undoEntityMap = new Map<EntityId, Entity>();

  private rows = new Map<EntityId, EntityViewInfo>();
  private entities: Entity[] | null = null;
  private byFeature: Map<FeatureId, Entity> | null = null;
  private infoList: EntityViewInfo[] | null = null;
  private newObjects: Object3D[] = [];

  get entityList(): readonly Entity[] {
    this.entities ??= [...this.entityMap.values()];
    return this.entities;
  }

  get entityInfoList(): readonly EntityViewInfo[] {
    this.infoList ??= [...this.rows.values()];
    return this.infoList;
  }

  /** Replaces the entity of that id. */
  addEntity(entity: Entity): void {
    const objectBefore = this.entityMap.get(entity.id) === entity ? entity.obj3d : null;
    if (objectBefore) this.forget(entity);
    else this.removeEntity(entity.id);

    const object = entity.buildObj3d();
    if (objectBefore && objectBefore !== object) releaseGeometries(objectBefore);
    this.draw(object);
    this.entityMap.set(entity.id, entity);
    this.entities = null;
    this.byFeature = null;
    this.addRow(entity);
  }

  removeEntity(id: EntityId): void {
    const entity = this.entityMap.get(id);
    if (!entity) return;
    this.forget(entity);
    disposeEntity(entity);
    if (entity.type === EntityType.DATUMPLANE || entity.type === EntityType.DATUMLINE) {
      elementManager.removeElement(id);
    }
  }

  getEntity(id: EntityId): Entity | undefined {
    return this.redoEntityMap.get(id) ?? this.entityMap.get(id);
  }

  /** The entity's row in the panels. */
  getEntityInfo(id: EntityId): EntityViewInfo | undefined {
    return this.rows.get(id);
  }

  getEntityByFeatureId(featureId: FeatureId): Entity | undefined {
    this.byFeature ??= new Map(
      [...this.entityMap.values()].reverse().map(entity => [entity.featureId, entity]),
    );
    return this.byFeature.get(featureId);
  }

  /** Sorts by the features that have made them. If a body is replaced, the others of its feature keep their order. */
  sortViewInfo(): void {
    const inOrder = (a: EntityViewInfo, b: EntityViewInfo) =>
      a.orgFeatureId - b.orgFeatureId || Number(a.id) - Number(b.id);
    this.rows = new Map([...this.rows].sort(([, a], [, b]) => inOrder(a, b)));
    this.infoList = null;
  }

  // -------------------------------------------------------------- a feature edit

  /** Hides an entity that the edit replaces. */
  addUndoEntity(id: EntityId): void {
    for (const element of elementsOf(id)) element.deactivate();
    const entity = this.entityMap.get(id);
    if (!entity) return;
    entity.deactivate();
    this.undoEntityMap.set(id, entity);
  }

  addRedoEntity(entity: Entity): void {
    this.draw(entity.buildObj3d());
    this.redoEntityMap.set(entity.id, entity);
  }

  /** The panels show the result of the edit in place of what it replaces. */
  updateEntityInfoListForInit(): void {
    for (const id of this.undoEntityMap.keys()) this.rows.delete(id);
    for (const entity of this.redoEntityMap.values()) this.addRow(entity);
    this.sortViewInfo();
  }

  /** To be called while everything that the edit replaced is still hidden. */
  updateEntityInfoListForExit(): void {
    for (const id of this.redoEntityMap.keys()) {
      const registered = this.entityMap.get(id);
      if (registered) this.addRow(registered);
      else this.rows.delete(id);
    }
    for (const entity of this.remainingUndoEntities()) this.addRow(entity);
    this.sortViewInfo();
  }

  /** Shows them again, except for what the user had hidden. */
  activateUndoEntities(): void {
    for (const entity of this.remainingUndoEntities()) {
      if (!entity.visible) continue;
      for (const element of elementsOf(entity.id)) element.activate();
      entity.activate();
    }
    this.undoEntityMap.clear();
  }

  disposeRedoEntities(): void {
    const redone = [...this.redoEntityMap.values()];
    this.redoEntityMap.clear();
    for (const entity of redone) if (this.entityMap.get(entity.id) !== entity) disposeEntity(entity);
  }

  dispose(): void {
    const entities = new Set([...this.entityMap.values(), ...this.redoEntityMap.values()]);
    this.entityMap.clear();
    this.redoEntityMap.clear();
    this.undoEntityMap.clear();
    this.rows.clear();
    this.entities = null;
    this.byFeature = null;
    this.infoList = null;
    for (const entity of entities) disposeEntity(entity);
  }

  /** Leaves out those that a confirmed edit has replaced under the same id or removed. */
  private remainingUndoEntities(): Entity[] {
    return [...this.undoEntityMap.keys()].flatMap(id => this.entityMap.get(id) ?? []);
  }

  private addRow(entity: Entity): void {
    this.rows.delete(entity.id);
    if (listed.has(entity.type)) this.rows.set(entity.id, entity.viewInfo());
    this.infoList = null;
  }

  private forget(entity: Entity): void {
    if (entity.obj3d) sceneAccess?.entityGroup.remove(entity.obj3d);
    this.entityMap.delete(entity.id);
    this.rows.delete(entity.id);
    this.entities = null;
    this.byFeature = null;
    this.infoList = null;
  }

  private draw(object: Object3D): void {
    sceneAccess?.entityGroup.add(object);
    this.newObjects.push(object);
    atEndOfStep(this.applyRenderMode);
  }

  private readonly applyRenderMode = () => {
    const objects = this.newObjects;
    this.newObjects = [];
    if (sceneAccess && sceneAccess.renderMode !== RenderMode.Shaded) {
      sceneEffects.applyRenderMode(sceneAccess.renderMode, objects);
    }
  };
}

/** The elements of a body or, when it has none, of an annotation. */
function elementsOf(id: EntityId): readonly { activate(): void; deactivate(): void }[] {
  const elements = elementManager.getElementsByEntity(id);
  return elements.length > 0 ? elements : modelServices.mbdManager.getElementsByEntity(id);
}

function disposeEntity(entity: Entity): void {
  if (entity.obj3d) sceneAccess?.entityGroup.remove(entity.obj3d);
  try {
    entity.dispose();
  } catch (error) {
    console.error('An entity could not be released', entity.id, error);
  }
}

export const entityManager = new EntityManager();
