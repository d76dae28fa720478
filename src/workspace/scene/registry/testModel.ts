// A small model for tests: elements and entities with the least that a real one shows.

import { BufferGeometry, Group, Line, Mesh, type Object3D, PlaneGeometry, Points, Vector3 } from 'three';
import { ElementType, EntityType, type ViewState } from '../enums.ts';
import type { ElementId, Entity, EntityId, EntityViewInfo, FeatureId } from '../types.ts';
import { Element } from './Element.ts';

export class TestElement extends Element {
  readonly shown: ViewState[] = [];
  disposed = 0;

  constructor(id: ElementId, type: ElementType = ElementType.FACE, obj3d: Object3D = new Group()) {
    super();
    this.id = id;
    this.type = type;
    this.obj3d = obj3d;
    obj3d.elementRef = this;
  }

  override getViewObj(): Object3D {
    this.viewObj ??= new Group().add(new Mesh());
    return this.viewObj;
  }

  override updateViewObj(state: ViewState): void {
    this.getViewObj();
    this.shown.push(state);
  }

  override dispose(): void {
    this.disposed += 1;
    super.dispose();
  }
}

/** A square face across the z axis. */
export function face(id: ElementId, z = 0, side = 10, pieces = 1): TestElement {
  const geometry = new PlaneGeometry(side, side, pieces, pieces).translate(0, 0, z);
  return new TestElement(id, ElementType.FACE, new Group().add(new Mesh(geometry)));
}

export function edge(id: ElementId, from: Vector3, to: Vector3, length = from.distanceTo(to)): TestElement {
  const line = new Line(new BufferGeometry().setFromPoints([from, to]));
  const element = new TestElement(id, ElementType.EDGE, new Group().add(line));
  element.params.length = length;
  return element;
}

export function vertex(id: ElementId, at: Vector3): TestElement {
  const point = new Points(new BufferGeometry().setFromPoints([new Vector3()]));
  point.position.copy(at);
  const group = new Group().add(point);
  group.updateMatrixWorld();
  return new TestElement(id, ElementType.VERTEX, group);
}

export class TestEntity implements Entity {
  name = '';
  featureId: FeatureId = 0;
  orgFeatureId: FeatureId = 0;
  elementList: ElementId[] = [];
  visible = true;
  savedVisible = true;
  active = true;
  disposed = 0;
  obj3d: Object3D | null = null;
  id: EntityId;
  type: EntityType;

  constructor(id: EntityId, type: EntityType = EntityType.SOLID) {
    this.id = id;
    this.type = type;
  }

  buildObj3d(): Object3D {
    this.obj3d = new Group();
    this.obj3d.entityId = this.id;
    return this.obj3d;
  }

  viewInfo(): EntityViewInfo {
    const { id, orgFeatureId, name, type, elementList, visible } = this;
    return { id, orgFeatureId, name, type, elementList, visible, renaming: false, selected: false };
  }

  activate(): void {
    this.active = true;
  }

  deactivate(): void {
    this.active = false;
  }

  setVisible(visible: boolean): void {
    this.visible = visible;
  }

  dispose(): void {
    this.disposed += 1;
    this.obj3d?.removeFromParent();
  }
}
