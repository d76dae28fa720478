// The three axes of the document, which the client derives from the default datum planes.
import type { Object3D, Vector3 } from 'three';
import { EntityType } from '../../scene/enums.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { Entity } from '../entities/Entity.ts';
import { featureManager } from '../features/featureManager.ts';
import { Axis, AxisId } from './Axis.ts';

/** A default plane, as far as its axes need it. */
interface Plane extends Element {
  readonly xDirection: Vector3;
  readonly yDirection: Vector3;
  readonly top: number;
  readonly bottom: number;
  readonly left: number;
  readonly right: number;
}

/** From the lower to the upper end. */
type Range = readonly [number, number];

/** Makes the axes, or fits them to the present planes. If one of the three planes is missing, there are none. */
export function buildAxes(xy = defaultPlane('XY'), yz = defaultPlane('YZ'), xz = defaultPlane('XZ')): Axis[] {
  if (!xy || !yz || !xz) return [];
  return [
    fitAxis(AxisId.X, xy.xDirection, common([xy, across(xy), up(xy)], [xz, across(xz), up(xz)])),
    fitAxis(AxisId.Y, yz.yDirection, common([yz, up(yz), across(yz)], [xy, up(xy), across(xy)])),
    fitAxis(AxisId.Z, xz.yDirection, common([yz, across(yz), up(yz)], [xz, up(xz), across(xz)])),
  ];
}

/** The axis that runs exactly in this direction or against it. Not called yet. */
export function getViewDatumPlaneAxisByDirection(direction: Vector3): Element | null {
  const along = direction.clone().normalize().toArray().map(Math.abs);
  const place = ['1,0,0', '0,1,0', '0,0,1'].indexOf(along.join());
  const id = [AxisId.X, AxisId.Y, AxisId.Z][place];
  return (id && elementManager.getElement(id)) ?? null;
}

const sorted = (a: number, b: number): Range => [Math.min(a, b), Math.max(a, b)];
const across = ({ left, right }: Plane) => sorted(left, right);
const up = ({ top, bottom }: Plane) => sorted(bottom, top);

/** How far a plane reaches along an axis and beside it. */
type Reach = readonly [plane: Plane, along: Range, beside: Range];

/** An axis lies in two planes and reaches as far as both do. It shrinks to nothing when one is hidden or beside it. */
function common(...reaches: readonly [Reach, Reach]): Range {
  const start = Math.max(...reaches.map(([, [low]]) => low));
  const end = Math.min(...reaches.map(([, [, high]]) => high));
  const seen = reaches.every(([{ display }, , [low, high]]) => isShown(display) && low <= 0 && high >= 0);
  return seen && start <= end ? [start, end] : [0, 0];
}

const isShown = (object: Object3D | null) => object?.visible === true;

function fitAxis(id: AxisId, direction: Vector3, [reverse, forward]: Range): Axis {
  const known = elementManager.getElement(id);
  if (known instanceof Axis) {
    known.setAxisParams(forward, reverse);
    return known;
  }
  const axis = new Axis(id, direction, forward, reverse);
  axis.buildObject3d();
  elementManager.addElement(axis);
  entityManager.addEntity(axisEntity(axis));
  return axis;
}

function axisEntity({ axisId, name }: Axis): Entity {
  const entity = new Entity();
  entity.id = axisId;
  entity.type = EntityType.DATUMLINE;
  entity.name = name;
  entity.elementList = [axisId];
  entity.isAxis = true;
  return entity;
}

function defaultPlane(uuid: string): Plane | undefined {
  const feature = featureManager.getFeatureFromInitByUUId(uuid);
  const entity = feature && entityManager.getEntityByFeatureId(feature.id);
  const [id] = entity?.elementList ?? [];
  return id === undefined ? undefined : (elementManager.getElement(id) as Plane | undefined);
}
