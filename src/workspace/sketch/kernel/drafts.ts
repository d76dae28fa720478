// What the user has drawn is in the sketch at once: as elements like all others, under ids of the client's own, until the
// kernel's take their place.
import { BufferGeometry, Vector3 } from 'three';
import { CurveElement } from '../../model/elements/CurveElement.ts';
import { SketchPointElement } from '../../model/elements/pointElements.ts';
import { Spline, type SplineParams } from '../../model/elements/Spline.ts';
import { ElementType, GeomType } from '../../scene/enums.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import type { ElementId, Triple } from '../../scene/types.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { curvesOf, type DrawnCurve } from './drawnCurves.ts';

export interface Draft {
  readonly id: number;
  build(): Element;
}

/** The kernel hasn't made it yet. */
export const isDraft = ({ id }: Pick<Element, 'id'>): boolean => Number(id) < 0;

/** In commands the numbers right below zero name what the same command makes. */
export const firstDraft = -1000;
let last = firstDraft;

export const draftsOf = (commands: readonly KernelCommand[]): readonly Draft[] =>
  curvesOf(commands).map(curve => {
    last -= 1;
    const id = last;
    return { id, build: () => elementOf(id, curve) };
  });

function elementOf(id: number, curve: DrawnCurve): Element {
  const { type, line, defining } = curve;
  const element =
    type === GeomType.POINT
      ? new SketchPointElement({ position: fromXoy(line[0] ?? new Vector3()) })
      : defining
        ? new Spline()
        : new CurveElement();
  element.id = id;
  if (element instanceof CurveElement) {
    element.params = paramsOf(curve);
    element.shapes = [new BufferGeometry().setFromPoints(line.map(fromXoy))];
  }
  element.setWorkMode(true);
  element.buildObject3d();
  element.display?.updateMatrixWorld(true);
  return element;
}

const inModel = (at: Vector3): Triple => fromXoy(at).toArray();
const wayInModel = (from: Vector3, to: Vector3): Triple =>
  fromXoy(to).sub(fromXoy(from)).normalize().toArray();

/** About as long as the kernel makes the tangent at the first of these points. */
const tangentLength = ([end, next]: readonly Vector3[] = []) => (end && next ? end.distanceTo(next) / 3 : 0);

function paramsOf({ type, line, center, radius, defining, isReference = false }: DrawnCurve): SplineParams {
  const [start, next] = line as [Vector3, Vector3];
  const [before, end] = line.slice(-2) as [Vector3, Vector3];
  const middle = type === GeomType.LINE ? start.clone().lerp(end, 0.5) : line[Math.floor(line.length / 2)];
  /** Where a way along the circle leads from there. */
  const onwards = ({ x, y }: Vector3) => new Vector3(x - y + (center?.y ?? 0), y + x - (center?.x ?? 0));
  const points = defining?.flatMap(inModel);
  return {
    type,
    reference: isReference,
    status: 1,
    startPoint: inModel(start),
    endPoint: inModel(end),
    middlePoint: inModel(middle ?? start),
    startVector: wayInModel(start, radius ? onwards(start) : next),
    endVector: wayInModel(radius ? end : before, radius ? onwards(end) : end),
    length: line.slice(1).reduce((sum, at, i) => sum + at.distanceTo(line[i] ?? at), 0),
    ...(center && { centerPoint: inModel(center), radius }),
    ...(type === GeomType.ELLIPSE && { splitPnts: [0, 25, 50, 75].flatMap(i => inModel(line[i] ?? start)) }),
    ...(type === GeomType.CONTROLNURBSCURVE && { ctrlPnts: points }),
    ...(type === GeomType.INTERPOLATIONNURBSCURVE && {
      intpPnts: points,
      handleDatas: {
        ST: wayInModel(start, next),
        SL: tangentLength(defining),
        ET: wayInModel(before, end),
        EL: tangentLength(defining?.toReversed()),
      },
    }),
  };
}

/** Those of the new elements that were drawn. The others are constraints and areas. */
export const drawnAmong = (ids: readonly ElementId[]): readonly ElementId[] =>
  ids.filter(id => {
    const type = sketchManager.getElementById(id)?.type;
    return type === ElementType.CURVE || type === ElementType.POINT;
  });
