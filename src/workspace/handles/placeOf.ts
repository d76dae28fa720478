// Where the kernel wants the handles of a command. It tells so with a preview, and `place` of a handle takes it.
import { Matrix4, Vector3 } from 'three';
import { ModelDataReader, type Node } from '../../modeldata/reader/ModelDataReader.ts';
import { checkSamePoint } from '../model/elements/geometryChecks.ts';
import { ElementType } from '../scene/enums.ts';
import { Element } from '../scene/registry/Element.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import { PointOnCurveType } from '../scene/sketchPlane/pointTypes.ts';
import type { Entity } from '../scene/types.ts';
import type { AnglePlace } from './AngleHandle.ts';
import { chainOf } from './alongCurve.ts';
import type { DistancePlace } from './DistanceHandle.ts';
import type { MatchPoint, Profile } from './MatchPointHandle.ts';

type Told = Node<'HandleDataMessage'> | undefined;

const { getDefineData, getOriginArray, getDirectionArray, getDirection1Array, getDirection2Array } =
  ModelDataReader;
const { EDGE, CURVE } = ElementType;

const vector = (numbers: Iterable<number> = []) => new Vector3(...numbers);

export const placeOf = {
  /**
   * For handles of distances and radii. Of a radius the kernel names no plane to draw it in. A distance that goes to
   * both sides is called "sym", and the handle shows half of it.
   */
  drag(told: Told, name = ''): (Omit<DistancePlace, 'normal'> & { normal?: Vector3 }) | undefined {
    const define = getDefineData<'DistanceHandleData'>(told);
    if (!define) return undefined;
    const direction = vector(getDirectionArray(define));
    const normal = direction.clone().cross(vector(getDirection2Array(define)));
    return {
      origin: vector(getOriginArray(define)),
      direction,
      value: ModelDataReader.getLength_(define, name),
      ...(normal.lengthSq() > 0 && { normal: normal.normalize() }),
    };
  },

  // ------------------------------------------- not called yet: for panels that revolve, loft or sweep

  revolve(told: Told): AnglePlace | undefined {
    const define = getDefineData<'AngleHandleData'>(told);
    if (!define) return undefined;
    const start = vector(getDirection1Array(define));
    return {
      center: vector(getOriginArray(define)),
      start,
      axis: start
        .clone()
        .cross(vector(getDirection2Array(define)))
        .normalize(),
      radius: ModelDataReader.getRadius(define) ?? 0,
      value: ModelDataReader.getAngle(define) ?? 0,
    };
  },

  /** `start` of a `transform3d` handle takes it. */
  transform3d(told: Told): Matrix4 | undefined {
    const define = getDefineData<'MatrixHandleData'>(told);
    if (!define) return undefined;
    const { getVectorXArray, getVectorYArray, getVectorZArray } = ModelDataReader;
    const [x, y, z] = [getVectorXArray(define), getVectorYArray(define), getVectorZArray(define)];
    return new Matrix4()
      .makeBasis(vector(x), vector(y), vector(z))
      .setPosition(vector(getOriginArray(define)));
  },

  /** What the user has picked: sketches, or single curves and edges. */
  match(told: Told, picked: readonly (Element | Entity)[]): [points: MatchPoint[], profiles: Profile[]] {
    const define = getDefineData<'PointHandleData'>(told);
    const points = ModelDataReader.getPointsObjArray(define) ?? [];
    const statuses = ModelDataReader.getStatusArray(define) ?? [];
    return [
      points.map(point => {
        const curveId = ModelDataReader.getSnapId(point) ?? 0;
        const type = (ModelDataReader.getSnapType(point) ?? 0) as PointOnCurveType;
        const { startPoint, endPoint } = elementManager.getElement(curveId)?.params ?? {};
        const end = type === PointOnCurveType.Start ? startPoint : type === PointOnCurveType.End && endPoint;
        return { at: vector(end || ModelDataReader.getPntArray(point)), curveId, type };
      }),
      picked.map((profile, i) => {
        const isOpen = statuses[i] === 1;
        const curves = profile instanceof Element ? [profile] : curvesOf(profile);
        const chained = isOpen ? endsOf(curves) : curves;
        return { isOpen, curves: chained.map(curve => ({ id: curve.id, points: chainOf(curve) })) };
      }),
    ];
  },
};

/** Construction curves are no part of a sketch's profile. */
const curvesOf = ({ id }: Entity) =>
  elementManager
    .getElementsByEntity(id)
    .filter(({ type, params }) => type === EDGE || (type === CURVE && !params.reference));

/** The first and the last curve of an open chain. */
function endsOf(curves: readonly Element[]): Element[] {
  const isFree = (end: 'startPoint' | 'endPoint', other: 'startPoint' | 'endPoint') => (curve: Element) => {
    const point = vector(curve.params[end]);
    return !curves.some(({ params }) => checkSamePoint(point, vector(params[other])));
  };
  const ends = [curves.find(isFree('startPoint', 'endPoint')), curves.find(isFree('endPoint', 'startPoint'))];
  return ends.filter(end => end !== undefined);
}
