// Points and axes as commands name them to the kernel, made of what their slots hold. Not called yet: for commands
// that turn, mirror, copy or join bodies, and for mates.

import type { Vector3 } from 'three';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { ElementType, EntityType, GeomType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementId } from '../../scene/types.ts';
import type { ElementInfo } from './ElementInfo.ts';
import { elementAt, entityOf, type Picked } from './sharedInfo.ts';

/** The kernel finds elements by both: an id holds for the open document, a topology id also after edits. */
type Ids = 'id' | 'topoId';
type Axis = readonly [line: ElementInfo] | readonly [from: ElementInfo, to: ElementInfo];

const { VERTEX, POINT, ORIGINPOINT, CURVE } = ElementType;
const { Point, Start, End, Middle, OnCurve, SplineStartDir, SplineEndDir } = PointOnCurveType;

const isPoint = (type: ElementInfo['type']) => type === VERTEX || type === POINT;
const elementFor = ({ id, instanceId }: ElementInfo) => elementAt(id ?? '', instanceId);

/** The word for a type. A text is one already. */
export const getItemType = (type: ElementInfo['type'] | string): string =>
  typeof type === 'number' ? elementManager.getElementType(type as ElementType) : type;

/** The kernel knows a curve in space by its body, and the handles of a spline by its ends. */
export function buildCurvePnt(curve: Picked, type: PointOnCurveType, ids: Ids) {
  const entity = curve.type === CURVE ? entityOf(curve) : undefined;
  const named = entity?.type === EntityType.CURVE ? entity : curve;
  const niSnapType = type === SplineStartDir ? Start : type === SplineEndDir ? End : type;
  return { niId: named[ids], niSnapType };
}

export function buildPoint(info: ElementInfo, ids: Ids = 'topoId') {
  if (info.type === ORIGINPOINT) return { niId: null, niSnapType: Middle };
  const element = elementFor(info);
  const type = isPoint(info.type) ? Point : info.pointType;
  return element && type ? buildCurvePnt(element, type, ids) : {};
}

function nameOf(info: ElementInfo, ids: Ids): string | undefined {
  const name = elementFor(info)?.[ids];
  return name === undefined ? undefined : String(name);
}

/** The document's own axes are directions to the kernel, no lines. */
function lineOf({ vertices, ...info }: ElementInfo, ids: Ids) {
  return vertices ? { v1: vertices[0], v2: vertices[1] } : { LineId: nameOf(info, ids) };
}

/** A point that is given tells where the axis passes through. */
export function buildAxis([first, second]: Axis, point?: object, ids: Ids = 'topoId') {
  const axis = second ? { Pnt1: buildPoint(first, ids), Pnt2: buildPoint(second, ids) } : lineOf(first, ids);
  return point ? { ...axis, Pnt: point } : axis;
}

/** A datum plane can also stand across a curve. */
export function buildAxisForDatumPlane(info: ElementInfo, point?: object, ids: Ids = 'id') {
  const isLine = elementFor(info)?.params.type === GeomType.LINE;
  return { [isLine ? 'LineId' : 'niCurveId']: nameOf(info, ids), ...(point && { Pnt: point }) };
}

/** What belongs to the assembly itself is in no instance. */
const instanceFor = ({ instanceId }: ElementInfo, ids: Ids) =>
  instanceId === undefined
    ? null
    : ids === 'id'
      ? instanceId
      : (assemblyManager.getInstance(instanceId)?.index ?? null);

export const buildAssemblyPoint = (info: ElementInfo, ids: Ids = 'topoId') => ({
  ...buildPoint(info, ids),
  instanceId: instanceFor(info, ids),
});

export function buildAssemblyAxis(axis: Axis, ids: Ids = 'topoId') {
  const [first, second] = axis;
  if (first.vertices && !second) return buildAxis(axis);
  const instances = {
    InstanceId1: instanceFor(first, ids),
    ...(second && { InstanceId2: instanceFor(second, ids) }),
  };
  return { ...buildAxis(axis, undefined, ids), ...instances };
}

/** A point that `HandleFactory.match` has let the user choose. */
export function buildMatchPoint(
  { at: { x, y, z }, curveId, type }: { at: Vector3; curveId: ElementId; type: PointOnCurveType },
  ids: Ids = 'topoId',
) {
  return { x, y, z, niSnapType: type, niId: elementAt(curveId)?.[ids] };
}

/** A vertex, or a place on an edge by its share of the edge's length. */
export const buildSnapPoint = (
  { vertexId, edgeId = '', percentage }: { vertexId?: ElementId; edgeId?: ElementId; percentage: number },
  ids: Ids = 'topoId',
) => ({
  u: percentage,
  niId: elementAt(vertexId ?? edgeId)?.[ids],
  niSnapType: vertexId === undefined ? OnCurve : Point,
});
