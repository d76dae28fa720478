import { Group, type Mesh, type Object3D, Vector3 } from 'three';
import { EntityType, RenderOrder } from '../../scene/enums.ts';
import { type Element, releaseGeometries } from '../../scene/registry/Element.ts';
import { AnnotationObj } from '../annotations/AnnotationObj.ts';
import { DimensionElement } from '../annotations/DimensionElement.ts';
import { Axis, AxisId } from '../datum/Axis.ts';
import { DatumPlaneElement } from '../datum/DatumPlaneElement.ts';
import type { Entity } from '../entities/Entity.ts';
import type { Instance } from './Instance.ts';
import type { Proto } from './Proto.ts';
import { typesOf, type ViewOption, type ViewOptions, viewOptions } from './viewOptions.ts';

export const detailsOf = ({ entityList }: Proto, option: ViewOption): readonly Entity[] =>
  entityList.filter(({ type }) => typesOf[option].includes(type));

export function detailsShownBy({ visible, protoRef, viewOption }: Instance): readonly Entity[] {
  if (!visible || !protoRef) return [];
  return viewOptions.filter(option => viewOption[option]).flatMap(option => detailsOf(protoRef, option));
}

/** Sketches, datums and annotations of a part, where one of its instances stands. */
export class PartDetails extends Group {
  override readonly noRenderMode = true;
  override readonly instanceRef: Instance;
  private readonly proto: Proto | null;
  private readonly options: ViewOptions;
  private readonly annotations: AnnotationObj[] = [];

  constructor(instance: Instance, entities: readonly Entity[]) {
    super();
    this.instanceRef = instance;
    this.proto = instance.protoRef;
    this.options = instance.viewOption;
    // No body of the assembly has this id, so a section leaves them whole.
    this.entityId = `details of ${instance.id}`;
    for (const entity of entities) this.addEntity(entity);
    this.addAxes(entities.flatMap(entity => this.elementsOf(entity)));
    this.place();
  }

  /** True as long as they are what the instance shows. It may still have been moved. */
  get isUpToDate(): boolean {
    const { visible, protoRef, viewOption } = this.instanceRef;
    return visible && protoRef === this.proto && viewOption === this.options;
  }

  place(): void {
    this.instanceRef.applyTransform(this);
    // Annotations turn to the reader.
    for (const annotation of this.annotations) annotation.update();
  }

  override dispose(): void {
    this.removeFromParent();
    for (const annotation of this.annotations) annotation.dispose();
    releaseGeometries(this);
  }

  private elementsOf({ elementList }: Entity): Element[] {
    return elementList.flatMap(id => this.proto?.getElement(id) ?? []);
  }

  private addEntity(entity: Entity): void {
    const group = new Group();
    if (entity.type === EntityType.SKETCH) group.renderOrder = RenderOrder.Curve;
    this.add(group);
    for (const element of this.elementsOf(entity)) {
      const drawn = drawAnew(element);
      if (drawn) group.add(drawn);
      if (drawn instanceof AnnotationObj) this.annotations.push(drawn);
    }
  }

  /** Planes come with the part's axes, which reach as far as they do. No tap selects an axis. */
  private addAxes(elements: readonly Element[]): void {
    const planes = elements.filter(element => element instanceof DatumPlaneElement);
    const sides = planes.flatMap(({ top, bottom, left, right }) => [top, bottom, left, right]);
    const reach = Math.max(0, ...sides.map(Math.abs));
    if (reach === 0) return;
    for (const [id, direction] of axes) {
      const axis = new Axis(id, direction, reach, -reach);
      axis.buildObject3d();
      axis.display?.traverse(line => {
        line.raycast = () => {};
      });
      if (axis.display) this.add(axis.display);
    }
  }
}

const axes = [
  [AxisId.X, new Vector3(1, 0, 0)],
  [AxisId.Y, new Vector3(0, 1, 0)],
  [AxisId.Z, new Vector3(0, 0, 1)],
] as const;

function drawAnew(element: Element): Object3D | null {
  if (element instanceof DimensionElement) return element.draw();
  if (!element.display) element.buildObject3d();
  return element.display && copyOf(element.display);
}

/** `clone` alone would leave out the links back to the model, and it copies some materials. */
function copyOf(object: Object3D): Object3D {
  const copy = 'isGroup' in object ? new Group().copy(object as Group, false) : object.clone(false);
  if (object.elementRef) copy.elementRef = object.elementRef;
  if ('material' in object) (copy as Mesh).material = (object as Mesh).material;
  for (const child of object.children) copy.add(copyOf(child));
  return copy;
}
