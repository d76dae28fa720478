// What a new point may be brought into line with: what the user has touched last, and what was drawn last.
import { Box2, Vector2, Vector3 } from 'three';
import { chainOf } from '../../handles/alongCurve.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType, GeomType } from '../../scene/enums.ts';
import { elementNow } from '../../scene/registry/elementNow.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy, toXoy } from '../../scene/sketchPlane/frame.ts';
import { isEqual } from '../../scene/sketchPlane/lines.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { Round } from '../../scene/sketchPlane/rounds.ts';
import { PointTol } from '../../scene/sketchPlane/tolerances.ts';
import type { ElementId, ElementView, Triple } from '../../scene/types.ts';
import { sketchQueue } from '../kernel/sketchQueue.ts';
import { isFlat } from '../pointer/Spot.ts';

const { Point, Start, End, Middle, Center, SnapPoint } = PointOnCurveType;

/** An element as inference sees it, in the sketch's own coordinates. */
export interface Candidate {
  element: ElementView;
  points: readonly (readonly [snap: PointOnCurveType, at: Vector3])[];
  line?: readonly [start: Vector3, end: Vector3];
  round?: Round & { isArc: boolean };
  /** Any other curve, as it is drawn. */
  chain?: readonly Vector3[];
}

/** Every move of the finger looks at all candidates, so only the latest are kept. */
const [mostTouched, mostDrawn] = [12, 30];

/** The latest first. */
export type Touched = readonly ElementView[];

let touched: Touched = [];

export const touchedSoFar = (): Touched => touched;

/** The user has touched this element, so inference tries it before all others. */
export function preferCandidate(element: ElementView): void {
  if (touched[0] !== element)
    touched = [element, ...touched.filter(({ id }) => id !== element.id)].slice(0, mostTouched);
}

/** To be called when the sketch closes. */
export function forgetCandidates(): void {
  touched = [];
  read = new WeakMap();
}

/**
 * What was read of each element. It doesn't get out of date in one sketch, because a change there makes a new element
 * object.
 */
let read = new WeakMap<ElementView, Candidate>();

/**
 * The latest first, without what the user has deleted or can't see. `earlier` is what he had touched by the moment that is
 * meant, if that isn't now. What he had deleted by then is gone, and what still shows was there.
 */
export function candidates(earlier?: Touched): readonly Candidate[] {
  const drawn = sketchManager.getIntellFilterElements().slice(-mostDrawn).reverse();
  const known = (earlier ?? touched).flatMap(({ id }) => elementNow(id) ?? []);
  const unwanted: readonly ElementView[] = [...diagonals(), ...(earlier ? [] : sketchQueue.leaving)];
  return [...new Set([...known, ...drawn])]
    .filter(element => !unwanted.includes(element))
    .map(candidateOf)
    .filter(isInView);
}

const diagonalsAmong = new WeakMap<readonly ElementView[], readonly ElementView[]>();

/**
 * The dashed diagonals of rectangles, which run all over them and are there only for their centres. Whoever sets a point beside
 * one doesn't mean it.
 */
export function diagonals(): readonly ElementView[] {
  const all = sketchManager.getIntellFilterElements();
  const known = diagonalsAmong.get(all) ?? all.filter(element => isDiagonal(element, all));
  diagonalsAmong.set(all, known);
  return known;
}

/**
 * Other curves end where it ends, and its middle is that of the other diagonal. A point lies there, too: without one the user
 * needs the diagonals to find the centre.
 */
function isDiagonal(element: ElementView, all: readonly ElementView[]): boolean {
  if (!element.params.reference) return false;
  const has = (at: Vector3, isMeant: (kind: PointOnCurveType) => boolean) =>
    all.some(
      other =>
        other !== element &&
        candidateOf(other).points.some(([kind, point]) => isMeant(kind) && isEqual(point, at)),
    );
  const isShared = ([snap, at]: Candidate['points'][number]) =>
    snap === Middle
      ? has(at, kind => kind === Middle) && has(at, kind => kind === Point || kind === SnapPoint)
      : has(at, kind => kind !== Middle);
  const { line, points } = candidateOf(element);
  return line !== undefined && points.every(isShared);
}

/** The ids of all that have a point there. */
export const elementsAt = (at: Vector3): ElementId[] =>
  sketchManager
    .getIntellFilterElements()
    .filter(element => candidateOf(element).points.some(([, point]) => isEqual(point, at)))
    .map(({ id }) => id);

export function candidateOf(element: ElementView): Candidate {
  const known = read.get(element);
  if (known) return known;
  const { type, startPoint, endPoint, middlePoint, centerPoint, radius, position } = element.params;
  const isArc = type === GeomType.ARC;
  const isRound = isArc || type === GeomType.CIRCLE;
  const isLine = type === GeomType.LINE;
  const isClosed = type === GeomType.CIRCLE || type === GeomType.ELLIPSE;
  const hasCenter = isRound || type === GeomType.ELLIPSE || type === GeomType.ELLIPSEARC;
  const inSketch = (point: Triple) => toXoy(new Vector3(...point));
  const ends = isClosed
    ? []
    : ([
        [Start, startPoint],
        [End, endPoint],
        [Middle, middlePoint],
      ] as const);
  const own = element.type === ElementType.SNAPPOINT ? SnapPoint : Point;
  const points = position
    ? [[own, toXoy(position)] as const]
    : [...ends, [Center, hasCenter ? centerPoint : undefined] as const].flatMap(([snap, point]) =>
        point ? [[snap, inSketch(point)] as const] : [],
      );
  const candidate: Candidate = isFlat(element)
    ? {
        element,
        points,
        line: isLine && startPoint && endPoint ? [inSketch(startPoint), inSketch(endPoint)] : undefined,
        round:
          isRound && centerPoint && radius ? { center: inSketch(centerPoint), radius, isArc } : undefined,
        chain: isLine || isRound ? undefined : chainOf(element).map(toXoy),
      }
    : // An edge of the model may cross the sketch at one of its points.
      { element, points: points.filter(([, at]) => Math.abs(at.z) < PointTol) };
  read.set(element, candidate);
  return candidate;
}

const view = new Box2(new Vector2(-1, -1), new Vector2(1, 1));

/** A curve may pass through the view while its ends and its centre lie outside. */
function isInView({ points, round }: Candidate): boolean {
  if (!scene) return true;
  const { camera } = scene;
  const rim = round
    ? [-1, 1].flatMap(side => {
        const way = side * round.radius;
        return [new Vector3(way, 0), new Vector3(0, way)].map(arm => arm.add(round.center));
      })
    : [];
  const seen = [...points.map(([, at]) => at), ...rim].map(at => {
    const { x, y } = fromXoy(at).project(camera);
    return new Vector2(x, y);
  });
  return new Box2().setFromPoints(seen).intersectsBox(view);
}
