// The sizes that a drawing tool shows, and that the user may type once the shape is there.
import { Vector3 } from 'three';
import { shown } from '../../commands/panel/valueEntry.ts';
import { type ConstrainedGeometry, ConstraintElement } from '../../model/elements/ConstraintElement.ts';
import { scene } from '../../scene/currentScene.ts';
import { GeomType } from '../../scene/enums.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy, toXoy } from '../../scene/sketchPlane/frame.ts';
import type { ElementId, ElementParams, Triple } from '../../scene/types.ts';
import { pixelSize } from '../../scene/viewportLayout.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { SketchCommands, type TypedValue, typed } from '../kernel/SketchCommands.ts';
import { isDimension } from '../select/dimensions.ts';
import { clearance, halfHeight, halfWidth } from './clearance.ts';

export interface Size {
  title: string;
  /** Where the number stands in the sketch. */
  at: Vector3;
  /** What stands before the number: "R" for a radius. */
  sign?: string;
  value: number;
  unit?: 'mm' | '°';
  /** The document variable that drives it. */
  variable?: string;
}

/** A size of what the kernel has made, which the user may change. */
export interface Typable extends Size {
  /** The kernel stores half of this size, so no variable can drive it. */
  onlyNumber?: boolean;
  drive(value: TypedValue): readonly KernelCommand[];
}

export interface Measure extends Size {
  /**
   * Finds the size in what the kernel has made, which may differ from what was drawn. Gives nothing if it isn't
   * there.
   */
  made(created: readonly ElementId[]): Typable | undefined;
}

type Span = readonly [from: Vector3, to: Vector3];
/** Finds what is measured among the elements that were created. */
type Which = (created: readonly ElementId[]) => ElementId | undefined;

const inSketch = (point: Triple) => toXoy(new Vector3(...point));
const directionOf = (from: Vector3, to: Vector3) => to.clone().sub(from).normalize();
const leftOf = (from: Vector3, to: Vector3) => new Vector3(from.y - to.y, to.x - from.x).normalize();

/** Where the number stands until it is a dimension. Gives nothing where that is the same place. */
type Offered = (span: Span) => Vector3 | undefined;

interface Kind {
  title: string;
  sign: string;
  which: Which;
  /** Where the number stands. */
  place(span: Span): Vector3;
  offered?: Offered | undefined;
  /** By which angles the number may go round to stand clear of others. */
  turns?: readonly number[];
  /** The constraints that go when the user types another size than he has drawn. */
  givenUp?: ((id: ElementId, created: readonly ElementId[]) => readonly ElementId[]) | undefined;
  /** What of the element is measured, and the point by which the kernel is told. */
  find(params: ElementParams): { span: Span; point: Vector3 } | undefined;
}

const normal = new Vector3(0, 0, 1);

/** Whether the number would stand clear of other numbers and of the signs of constraints. */
function isFree(place: Vector3): boolean {
  const pixel = scene ? pixelSize(scene.camera) : 0;
  return sketchManager.elementList.every(element => {
    const other = element instanceof ConstraintElement ? element.place : textPlaceOf(element);
    if (!other) return true;
    const { x, y } = toXoy(other.clone());
    return Math.abs(x - place.x) > 2 * halfWidth * pixel || Math.abs(y - place.y) > 2 * halfHeight * pixel;
  });
}

const textPlaceOf = (element: Element) =>
  isDimension(element) ? element.drawing?.getTextPosition() : undefined;

function measure(
  span: Span,
  { title, sign, which, place, offered, givenUp = () => [], find, turns = [0] }: Kind,
): Measure {
  const sizeOf = (span: Span): Size => ({
    title,
    sign,
    value: span[0].distanceTo(span[1]),
    at: offered?.(span) ?? place(span),
  });
  return {
    ...sizeOf(span),
    made(created) {
      const id = which(created);
      const element = id !== undefined && sketchManager.getElementById(id);
      if (!element) return undefined;
      const { span: now, point } = find(element.params) ?? { span, point: span[1] };
      const size = sizeOf(now);
      const [from, to] = now;
      return {
        ...size,
        drive(value) {
          const way = directionOf(from, to).multiplyScalar(value.variableValue || size.value);
          const places = turns.map(turn => place([from, way.clone().applyAxisAngle(normal, turn).add(from)]));
          const position = fromXoy(places.find(isFree) ?? place([from, way.add(from)]));
          const isDrawn = value.variableValue === shown(size.value);
          return [
            ...(isDrawn ? [] : givenUp(id, created)).map(one => SketchCommands.delElements([one])),
            SketchCommands.createDimension({ of: [{ id, snap: 0, point: fromXoy(point) }], position }, value),
          ];
        },
      };
    },
  };
}

/** Beyond the centre the number isn't under the finger that draws the rim. */
export const acrossFrom = (center: Vector3, rim: Vector3) => center.clone().multiplyScalar(2).sub(rim);

interface RadiusOptions {
  which?: Which;
  /**
   * The user has drawn the rim up to this point, and the kernel is told by it. Left out, it is the middle of an arc, or where
   * the number stands.
   */
  point?: Vector3;
}

const isCircle = (id: ElementId) => sketchManager.getElementById(id)?.params.type === GeomType.CIRCLE;

/** They came with a circle, and hold what its rim was drawn to. An arc stays tangent to the line from which it was drawn. */
const rimBonds = (drawn: ElementId, created: readonly ElementId[]) =>
  created.filter(id => {
    const element = sketchManager.getElementById(id);
    const isRim = ({ geoId, snapType }: ConstrainedGeometry) => geoId === drawn && snapType === 0;
    return isCircle(drawn) && element instanceof ConstraintElement && element.geometries.some(isRim);
  });

/**
 * Nearer to the rim than to the centre, where other circles may have theirs, or behind the rim if there is no room
 * inside.
 */
export function radiusOf(
  center: Vector3,
  rim: Vector3,
  { which = ([first]) => first, point }: RadiusOptions = {},
): Measure {
  const needed = clearance(directionOf(center, rim));
  return measure([center, rim], {
    title: '半径',
    sign: 'R',
    which,
    // Concentric circles would have their numbers on each other.
    turns: [0, 1, -1, 2, -2, 3].map(sixth => (sixth * Math.PI) / 6),
    // Otherwise the centre would leave the place where the user has set it.
    givenUp: point && rimBonds,
    place([center, rim]) {
      const outwards = directionOf(center, rim);
      const radius = center.distanceTo(rim);
      const way = radius > 2 * needed ? Math.min((2 * radius) / 3, radius - needed) : radius + needed;
      return center.clone().addScaledVector(outwards, way);
    },
    find({ centerPoint, radius, middlePoint, type }) {
      if (!centerPoint || !radius) return undefined;
      const now = inSketch(centerPoint);
      const onRim = (towards: Vector3) => now.clone().addScaledVector(directionOf(center, towards), radius);
      if (type === GeomType.ARC && middlePoint && !point)
        return { span: [now, inSketch(middlePoint)], point: inSketch(middlePoint) };
      return { span: [now, onRim(rim)], point: onRim(point ?? rim) };
    },
  });
}

/** The circle around a polygon or within it, which comes with the edges. */
export const circleIn: Which = created => created.find(isCircle);

/** The diameter of the circle around a polygon or within it. */
export function diameterOf(center: Vector3, rim: Vector3): Measure {
  const radius = radiusOf(center, rim, { which: circleIn });
  const doubled = (size: Size) => ({ ...size, title: '直径', sign: 'Ø', value: 2 * size.value });
  return {
    ...doubled(radius),
    made(created) {
      const half = radius.made(created);
      return (
        half && {
          ...doubled(half),
          onlyNumber: true,
          drive: ({ variableValue }) => half.drive(typed(variableValue / 2)),
        }
      );
    },
  };
}

interface LengthOptions {
  /** Which of the created ones it measures. */
  curve?: number;
  /**
   * The number stands on the other side of the line than this point. Left out, it stands on the right, and the signs
   * of constraints on the left.
   */
  inside?: Vector3;
  /** The end of the line by which the kernel recognises it. */
  by?: 'startPoint' | 'endPoint';
  offered?: Offered;
}

/** The length of a line. The number stands beside it. */
export function lengthOf(
  start: Vector3,
  end: Vector3,
  { curve = 0, inside, by = 'startPoint', offered }: LengthOptions = {},
): Measure {
  // Once the user types, the keyboard has made the view lower and its pixels larger.
  const gap = clearance(leftOf(start, end));
  return measure([start, end], {
    title: '长度',
    sign: '',
    which: created => created[curve],
    place([start, end]) {
      const aside = leftOf(start, end).negate();
      if (inside && inside.clone().sub(start).dot(aside) > 0) aside.negate();
      return start.clone().lerp(end, 0.5).addScaledVector(aside, gap);
    },
    offered,
    find(params) {
      const { startPoint, endPoint, [by]: point } = params;
      if (!startPoint || !endPoint || !point) return undefined;
      const [from, to] = [inSketch(startPoint), inSketch(endPoint)];
      const isTurned = to.clone().sub(from).dot(end.clone().sub(start)) < 0;
      return { span: isTurned ? [to, from] : [from, to], point: inSketch(point) };
    },
  });
}
