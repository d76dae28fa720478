// The commands of the drawing tools. Clients count on the order in which the curves of a shape are made.
import { type Command, Refusal } from '../../commands/command.ts';
import {
  add,
  angleOf,
  cross,
  distance,
  FULL,
  left,
  minus,
  times,
  toward,
  unit,
  type Vec2,
} from '../../geometry/flat.ts';
import { arc, arcThrough, centerOf, circle, line, point, type Shape } from '../../sketchShapes/shapes.ts';
import { Snap } from '../../sketchShapes/spots.ts';
import { Kind } from '../solving/constraints.ts';
import type { Bond } from './Bond.ts';
import { upright } from './joints.ts';
import { type Drawing, drawing } from './openSketch.ts';

const bond = (type: number, ...picks: (readonly [curve: number, snap?: number])[]): Bond => ({
  type,
  picks: picks.map(([curve, snap = Snap.ALL]) => ({ id: -1 - curve, snap })),
});

const guide = <T extends Shape>(shape: T) => ({ ...shape, reference: true, isGuide: true });

function found<T>(shape: T | undefined): T {
  if (!shape) throw new Refusal('三点共线');
  return shape;
}

/** The first side leads along the x axis, the last one back to the first corner. */
function rectangle([ax, ay]: Vec2, [bx, by]: Vec2): Drawing {
  const corners: Vec2[] = [
    [ax, ay],
    [bx, ay],
    [bx, by],
    [ax, by],
  ];
  const shapes = corners.map((from, i) => line(from, corners[(i + 1) % 4] ?? from));
  return { shapes, bonds: upright(shapes) };
}

function centeredRectangle(center: Vec2, corner: Vec2): Drawing {
  const { shapes, bonds = [] } = rectangle(minus(times(center, 2), corner), corner);
  const [a, b, c, d] = shapes.map(({ points }) => points[0]) as [Vec2, Vec2, Vec2, Vec2];
  return {
    shapes: [...shapes, guide(line(a, c)), guide(line(b, d)), point(center)],
    bonds: [...bonds, bond(Kind.COINCIDENCE, [6], [4, Snap.MIDDLE])],
    // The centre, and the side that ends at the corner.
    named: [6, 1],
    first: [6, Snap.POINT],
  };
}

/** The circle passes through the corners, or through the middles of the sides. */
function polygon(center: Vec2, start: Vec2, count: number, around: boolean): Drawing {
  if (!(count >= 3)) throw new Refusal('边数无效');
  const turn = FULL / count;
  const half = around ? turn / 2 : 0;
  const radius = distance(center, start);
  const from = angleOf(minus(start, center)) - half;
  const corner = (i: number) => add(center, toward(from + i * turn, radius / Math.cos(half)));
  const sides = Array.from({ length: count }, (_, i) => line(corner(i), corner(i + 1)));
  const starts = sides.map((_, i) => [i + 1, Snap.START] as const);
  return {
    shapes: [guide(circle(center, radius)), ...sides],
    bonds: [{ ...bond(Kind.REGULAR, [0], ...starts), value: around ? 1 : 0 }],
    isOne: true,
  };
}

/** Two sides, the middle line, and the caps about its ends. */
function slot(middle: Shape, sides: readonly [Shape, Shape], caps: readonly [Shape, Shape]): Drawing {
  return {
    shapes: [...sides, guide(middle), ...caps],
    bonds: [
      bond(Kind.COINCIDENCE, [3, Snap.CENTER], [2, Snap.START]),
      bond(Kind.COINCIDENCE, [4, Snap.CENTER], [2, Snap.END]),
      ...(middle.kind === 'arc'
        ? sides.map((_, i) => bond(Kind.COINCIDENCE, [i, Snap.CENTER], [2, Snap.CENTER]))
        : [
            bond(Kind.EQUAL_RADIUS, [3], [4]),
            // The caps would keep the sides parallel only until one of them is cut off.
            bond(Kind.PARALLEL, [2], [0]),
            bond(Kind.PARALLEL, [0], [1]),
          ]),
    ],
    named: [2],
    first: [2, middle.kind === 'arc' ? Snap.CENTER : Snap.START],
    isOne: true,
  };
}

function straightSlot(from: Vec2, to: Vec2, width: Vec2): Drawing {
  const along = unit(minus(to, from));
  const aside = times(left(along), Math.abs(cross(along, minus(width, from))));
  const [low, high] = [(at: Vec2) => minus(at, aside), (at: Vec2) => add(at, aside)];
  return slot(
    line(from, to),
    [line(low(from), low(to)), line(high(from), high(to))],
    [arc(from, high(from), low(from)), arc(to, low(to), high(to))],
  );
}

function curvedSlot(center: Vec2, from: Vec2, to: Vec2, width: Vec2): Drawing {
  const radius = distance(center, from);
  const half = Math.abs(distance(center, width) - radius);
  const at = (end: Vec2, by: number) => add(center, times(unit(minus(end, center)), radius + by));
  return slot(
    arc(center, from, to),
    [arc(center, at(from, half), at(to, half)), arc(center, at(from, -half), at(to, -half))],
    [arc(from, at(from, -half), at(from, half)), arc(to, at(to, half), at(to, -half))],
  );
}

const slots: Readonly<Record<number, (...picks: [Vec2, Vec2, Vec2, Vec2]) => Drawing>> = {
  1: straightSlot,
  2: (middle, end, width) => ({
    ...straightSlot(minus(times(middle, 2), end), end, width),
    first: [2, Snap.MIDDLE],
  }),
  3: curvedSlot,
  4: (from, to, via, width) => {
    const middle = found(arcThrough(from, via, to));
    const [center, start, end] = middle.points as [Vec2, Vec2, Vec2];
    const first = distance(start, from) < distance(end, from) ? Snap.START : Snap.END;
    return { ...curvedSlot(center, start, end, width), first: [2, first] };
  },
};

export const drawingCommands: Record<string, Command> = {
  createLine: drawing((at, { StartPnt, EndPnt }) => line(at(StartPnt), at(EndPnt))),
  createRectangle: drawing((at, { StartPnt, EndPnt }) => rectangle(at(StartPnt), at(EndPnt))),
  createRectangleForCenter: drawing((at, { CentertPnt, EndPnt }) =>
    centeredRectangle(at(CentertPnt), at(EndPnt)),
  ),
  createCircle: drawing((at, { CenterPnt, CirclePnt }) =>
    circle(at(CenterPnt), distance(at(CenterPnt), at(CirclePnt))),
  ),
  createCircleForThreePnts: drawing((at, { CirclePnt1, CirclePnt2, CirclePnt3 }) => {
    const center = found(centerOf(at(CirclePnt1), at(CirclePnt2), at(CirclePnt3)));
    return circle(center, distance(center, at(CirclePnt1)));
  }),
  createArc: drawing((at, { CenterPnt, StartPnt, EndPnt }) => {
    const [center, from] = [at(CenterPnt), at(StartPnt)];
    const toEnd = unit(minus(at(EndPnt), center));
    return arc(center, from, add(center, times(toEnd, distance(center, from))));
  }),
  createArcForThreePnts: drawing((at, { StartPnt, EndPnt, MidPnt }) => {
    const shape = found(arcThrough(at(StartPnt), at(MidPnt), at(EndPnt)));
    const turned = distance(at(StartPnt), shape.points[1] ?? [0, 0]) > 1e-9;
    return { shapes: [shape], turned, first: [0, turned ? Snap.END : Snap.START] };
  }),
  createEllipse: drawing((at, { CenterPnt, MajorPnt, MinorRadius }) => ({
    kind: 'ellipse',
    points: [at(CenterPnt), at(MajorPnt)],
    size: MinorRadius,
  })),
  createRegularPolygon: drawing((at, { CenterPnt, StartPnt, EdgeNum, Mode }) =>
    polygon(at(CenterPnt), at(StartPnt), EdgeNum, Mode === 1),
  ),
  createSlot: drawing((at, { PickPoint0, PickPoint1, PickPoint2, PickPoint3, SlotType }) => {
    const make = slots[SlotType];
    if (!make) throw new Refusal('未知的槽口类型');
    return make(at(PickPoint0), at(PickPoint1), at(PickPoint2), at(PickPoint3));
  }),
  createAbsRelPoint: drawing((at, { PickPnt }) => point(at(PickPnt))),
};
