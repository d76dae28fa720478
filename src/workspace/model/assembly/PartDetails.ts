import { Group, type Mesh, type Object3D } from 'three';
import { EntityType, RenderOrder } from '../../scene/enums.ts';
import { type Element, releaseGeometries } from '../../scene/registry/Element.ts';
import { AnnotationObj } from '../annotations/AnnotationObj.ts';
import { DimensionElement } from '../annotations/DimensionElement.ts';
import { Axis, AxisId } from '../datum/Axis.ts';
import { DatumPlaneElement } from '../datum/DatumPlaneElement.ts';
import type { Entity } from '../Entity.ts';
import type { Instance } from './Instance.ts';
import type { Proto } from './Proto.ts';
import { typesOf, type ViewOption, type ViewOptions, viewOptions } from './viewOptions.ts';

export const detailsOf = ({ entityList }: Proto, option: ViewOption): readonly Entity[] =>
  entityList.filter(({ type }) => typesOf[option].includes(type));

/** Sketches, datums and annotations of a part, where one of its instances stands. */
export class PartDetails extends Group {
  override readonly noRenderMode = true;
  override readonly instanceRef: Instance;
  private readonly proto: Proto;
  private readonly options: ViewOptions;
  private readonly annotations: AnnotationObj[] = [];

  constructor(instance: Instance, proto: Proto) {
    super();
    this.instanceRef = instance;
    this.proto = proto;
    this.options = instance.viewOption;
    // No body of the assembly has this id, so a section leaves them whole.
    this.entityId = `details of ${instance.id}`;
    for (const option of viewOptions.filter(option => this.options[option]))
      for (const entity of detailsOf(proto, option)) this.addEntity(entity);
    if (this.options.showDatumPlanes) this.addAxes();
    this.place();
  }

  /** Whether they are still what the instance shows. Then it may only have moved. */
  get isUpToDate(): boolean {
    const { visible, protoRef, viewOption } = this.instanceRef;
    return visible && protoRef === this.proto && viewOption === this.options;
  }

  place(): void {
    this.instanceRef.applyTransform(this);
    // They turn to the reader.
    for (const annotation of this.annotations) annotation.update();
  }

  override dispose(): void {
    this.removeFromParent();
    for (const annotation of this.annotations) annotation.dispose();
    releaseGeometries(this);
  }

  private addEntity({ type, elementList }: Entity): void {
    const group = new Group();
    if (type === EntityType.SKETCH) group.renderOrder = RenderOrder.Curve;
    this.add(group);
    for (const elementId of elementList) {
      const element = this.proto.getElement(elementId);
      const drawn = element && drawAnew(element);
      if (drawn) group.add(drawn);
      if (drawn instanceof AnnotationObj) this.annotations.push(drawn);
    }
  }

  /** They reach as far as the planes, and no tap selects them. */
  private addAxes(): void {
    const planes = detailsOf(this.proto, 'showDatumPlanes')
      .flatMap(({ elementList }) => elementList.map(id => this.proto.getElement(id)))
      .filter(element => element instanceof DatumPlaneElement);
    const reach = Math.max(
      0,
      ...planes.flatMap(({ top, bottom, left, right }) => [top, bottom, left, right].map(Math.abs)),
    );
    if (reach === 0) return;
    for (const [id, x, y, z] of axes) {
      const axis = new Axis(id, this.position.clone().set(x, y, z), reach, -reach);
      axis.buildObject3d();
      axis.display?.traverse(line => {
        line.raycast = () => {};
      });
      if (axis.display) this.add(axis.display);
    }
  }
}

const axes = [
  [AxisId.X, 1, 0, 0],
  [AxisId.Y, 0, 1, 0],
  [AxisId.Z, 0, 0, 1],
] as const;

function drawAnew(element: Element): Object3D | null {
  if (element instanceof DimensionElement) return element.draw();
  if (!element.display) element.buildObject3d();
  return element.display && copyOf(element.display);
}

/** `clone` alone leaves out what leads back to the model, and copies some materials too. */
function copyOf(object: Object3D): Object3D {
  const copy = 'isGroup' in object ? new Group().copy(object as Group, false) : object.clone(false);
  if (object.elementRef) copy.elementRef = object.elementRef;
  if ('material' in object) (copy as Mesh).material = (object as Mesh).material;
  for (const child of object.children) copy.add(copyOf(child));
  return copy;
}
