import { type Group, LineSegments, type Matrix4, type Object3D } from 'three';
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { assignUV } from '../../scene/assignUV.ts';
import { Colors } from '../../scene/colors.ts';
import { scene } from '../../scene/currentScene.ts';
import { EntityType } from '../../scene/enums.ts';
import { entityMaterialStore } from '../../scene/materials/entityMaterialStore.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { modelServices } from '../../scene/modelServices.ts';
import { placementMatrix } from '../../scene/placement.ts';
import { type Element, releaseGeometries } from '../../scene/registry/Element.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import type {
  ElementId,
  EntityId,
  Entity as EntityView,
  EntityViewInfo,
  FeatureId,
} from '../../scene/types.ts';
import { viewManager } from '../annotations/viewManager.ts';
import type { Body } from '../body/Body.ts';
import { featureManager } from '../features/featureManager.ts';
import { BodyMesh, buildBody } from './buildBody.ts';
import { buildCurves, buildPieces, buildSketch } from './buildOthers.ts';

type BodyMaterial = BodyMesh['material'];

const { SOLID, SHELL, SURFACE, MESH, SKETCH, CURVE, DATUMPLANE, DATUMLINE, _3DDIMENSION, LABEL, DDIMENSION } =
  EntityType;
const bodies: ReadonlySet<EntityType> = new Set([SOLID, SHELL, SURFACE, MESH]);
export const isBody = (type: EntityType) => bodies.has(type);
/** The feature tree shows whether these are visible, the list of bodies shows it of all others. */
const shownByFeature: ReadonlySet<EntityType> = new Set([SKETCH, DATUMPLANE, DATUMLINE, MESH]);
const annotations: ReadonlySet<EntityType> = new Set([_3DDIMENSION, LABEL, DDIMENSION]);

export const seeThroughOpacity = 0.3;

export interface ElementSource {
  getElement(id: ElementId): Element | undefined;
}
const finishedModel: ElementSource = { getElement: id => elementManager.elementMap.get(id) };

/** A body, sketch or datum of the open part, the world's origin or an annotation. */
export class Entity implements EntityView {
  id: EntityId = 0;
  orgFeatureId: FeatureId = 0;
  name = '';
  type: EntityType = EntityType.UNKNOWN;
  topoId: string | null = null;
  topoData: { VerticeNum?: number; edgeNum?: number; faceNum?: number } = {};
  elementList: ElementId[] = [];
  visible = true;
  savedVisible = true;
  material: BodyMaterial | null = null;
  obj3d: Object3D | null = null;
  pickObject: Body | null = null;
  featureId: FeatureId = 0;
  index?: string | null;
  texture?: string;
  /** Where the plane of a sketch lies. */
  matrix?: Matrix4;
  loops?: number[][];
  isAxis?: boolean;
  /** Where its elements are registered. Those that a feature edit shows are no part of the finished model. */
  source: ElementSource = finishedModel;

  static parse(data: Node<'EntityData'>): Entity {
    const entity = new Entity();
    entity.id = ModelDataReader.getID(data) ?? 0;
    entity.type = (ModelDataReader.getType(data) ?? EntityType.UNKNOWN) as EntityType;
    entity.topoId = ModelDataReader.getTID(data) ?? null;
    entity.featureId = ModelDataReader.getFID(data) ?? 0;
    entity.name = ModelDataReader.getName(data) ?? '';
    entity.visible = ModelDataReader.getVisible(data) ?? true;
    entity.savedVisible = entity.visible;
    entity.orgFeatureId = ModelDataReader.getOFID(data) ?? 0;
    if (isBody(entity.type)) entity.parseLook(ModelDataReader.getAttr(data));
    if (entity.type === SKETCH) entity.matrix = placementMatrix(ModelDataReader.getMatrixArray(data) ?? []);
    return entity;
  }

  /** Its elements have to be registered, unless they are given. */
  buildObj3d(elements?: readonly Element[]): Object3D {
    const object = this.build(elements ?? this.elements());
    object.entityId = this.id;
    this.obj3d = object;
    return object;
  }

  /** An empty text and "None" both mean that there is no texture. */
  generateMaterial(color: string | number, opacity: number, texture = ''): void {
    this.texture = texture && texture !== 'None' ? texture : undefined;
    this.material = entityMaterialStore.tryGetMaterial(color, opacity, this.texture);
  }

  setVisible(visible: boolean): void {
    const elements = annotations.has(this.type)
      ? modelServices.mbdManager.getElementsByEntity(this.id)
      : this.elements();
    for (const element of elements) {
      if (visible) element.activate();
      else element.deactivate();
    }
    if (annotations.has(this.type)) {
      const feature = viewManager.pmiFeatures.getFeature(this.featureId);
      if (feature) feature.visible = visible;
    } else if (shownByFeature.has(this.type)) {
      const feature = featureManager.getFeature(this.featureId);
      if (feature) feature.visible = visible;
    } else {
      const row = entityManager.getEntityInfo(this.id);
      if (row) row.visible = visible;
    }
    this.show(visible);
    this.visible = visible;
    // While its feature is edited, the edited form is shown instead.
    const { entityMap, undoEntityMap } = entityManager;
    if (undoEntityMap.has(this.id) && entityMap.get(this.id) === this) entityManager.addUndoEntity(this.id);
    elementManager.updateElementObj3dList();
  }

  // ------------------------------------------- not called yet: for a tool that shows colours and surfaces at the touch

  /** Faces with a look of their own keep it. */
  setEntityColor({ hex, a }: { hex: string | null; a: string | number | null }): void {
    for (const mesh of this.plainMeshes())
      paint(mesh, hex ?? Colors.ENTITY.DEFAULT, a === null ? 1 : Number(a), mesh.material0.map?.name);
  }

  setEntitiesMaterial(texture: { name: string } | null): void {
    for (const mesh of this.plainMeshes()) {
      const { color, opacity } = mesh.material0;
      paint(mesh, color.getHex(), opacity, texture?.name);
    }
  }

  setTransparent(transparent: boolean): void {
    if (!isBody(this.type) || !this.obj3d) return;
    scene?.entityGroup.bodyChanged(this.obj3d);
    this.obj3d.traverse(object => {
      if (object instanceof BodyMesh) {
        const { color, map } = object.material0;
        object.material = transparent
          ? entityMaterialStore.tryGetMaterial(color.getHex(), seeThroughOpacity, map?.name)
          : object.material0;
      } else if (object instanceof LineSegments) {
        object.material = materialStore.getMaterial('EdgeMaterials', transparent ? 'seeThrough' : 'outwork');
      }
    });
  }

  deactivate(): void {
    this.show(false);
  }

  activate(): void {
    this.show(true);
  }

  dispose(): void {
    if (!this.obj3d) return;
    this.obj3d.removeFromParent();
    releaseGeometries(this.obj3d);
  }

  viewInfo(): EntityViewInfo {
    const { id, orgFeatureId, name, type, elementList, visible } = this;
    return { id, orgFeatureId, name, type, elementList, visible, renaming: false, selected: false };
  }

  private show(visible: boolean): void {
    if (!this.obj3d) return;
    this.obj3d.visible = visible;
    scene?.entityGroup.bodyChanged(this.obj3d);
  }

  private parseLook(look: Node<'AttributeData'> | undefined): void {
    this.index = ModelDataReader.getIndex(look);
    const color = ModelDataReader.getColor(look);
    const opacity = Number.parseFloat(ModelDataReader.getOpacity(look) || '1');
    this.generateMaterial(
      !color || color === 'Default' ? Colors.ENTITY.DEFAULT : color,
      Number.isNaN(opacity) ? 1 : opacity,
      ModelDataReader.getMaterial(look) ?? '',
    );
  }

  private build(elements: readonly Element[]): Group {
    if (this.type === SKETCH) return buildSketch(elements);
    if (this.type === CURVE) return buildCurves(elements);
    if (!isBody(this.type)) return buildPieces(elements);
    const material = this.material ?? materialStore.getMaterialByRenderMode(undefined, 'normal');
    this.pickObject = buildBody(elements, material as BodyMaterial);
    return this.pickObject;
  }

  private elements(): Element[] {
    const elements: Element[] = [];
    for (const id of this.elementList) {
      const element = this.source.getElement(id);
      if (element) elements.push(element);
    }
    return elements;
  }

  private plainMeshes(): BodyMesh[] {
    return (this.obj3d?.children ?? []).filter(
      (child): child is BodyMesh => child instanceof BodyMesh && !child.colored,
    );
  }
}

function paint(mesh: BodyMesh, color: string | number, opacity: number, texture?: string): void {
  if (texture) assignUV(mesh.geometry);
  mesh.material0 = entityMaterialStore.tryGetMaterial(color, opacity, texture);
  mesh.material = mesh.material0;
  if (mesh.parent) scene?.entityGroup.bodyChanged(mesh.parent);
}
