// The tools that bind what is drawn. Each constraint is a rule: what to pick, and what that gives.
import { Vector3 } from 'three';
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { ElementType, GeomType } from '../../scene/enums.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementView } from '../../scene/types.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { type Reference, SketchCommands } from '../kernel/SketchCommands.ts';
import {
  curves,
  isInner,
  isLine,
  isOutside,
  isWhole,
  type Picked,
  type Picks,
  points,
} from '../pointer/Picked.ts';
import type { Touches } from '../pointer/Spot.ts';
import { quickTool, type Rule } from './quickTool.ts';

const { addConstraint } = SketchCommands;
const { OnCurve } = PointOnCurveType;
const { SNAPPOINT, POINT, POINTONCURVE, VERTEX, CURVE, EDGE } = ElementType;
const { LINE, CIRCLE, ARC, INTERPOLATIONNURBSCURVE, CONTROLNURBSCURVE } = GeomType;

/** Any element of the sketch and of the model around it, or only some kinds. */
const all = [...points, ...curves];
const anywhere = (types: readonly ElementType[] = all): Touches => ({ types, around: types });

const constraint = ({
  touches = anywhere(),
  refusal,
  add,
  ...rule
}: Pick<Rule, 'steps' | 'refusal'> & {
  touches?: Touches;
  /** Gives nothing while more picks are needed. */
  add(...picks: Picks): KernelCommand | undefined;
}) =>
  quickTool({
    ...rule,
    touches,
    /** A constraint holds at most one element of the model around the sketch. */
    refusal: (pick, ...before) =>
      [pick, ...before].filter(isOutside).length > 1 ? 'Sketch.warning1' : refusal?.(pick, ...before),
    commands(...picks) {
      const command = add(...picks);
      return command && [command];
    },
  });

// ------------------------------------------- what was picked

/** Elements of one kind can be equal, collinear or symmetric. */
function kindOf({ type, params }: ElementView): string {
  switch (params.type) {
    case LINE:
      return 'line';
    case CIRCLE:
    case ARC:
      return 'round';
    case INTERPOLATIONNURBSCURVE:
    case CONTROLNURBSCURVE:
      return `spline ${params.type}`;
    default:
      return `${type}`;
  }
}

// ------------------------------------------- how the kernel wants it written

const origin = new Vector3();
const whole = ({ id }: Picked): Reference => ({ id, snap: 0, point: origin });
const wholeAt = ({ id, point }: Picked): Reference => ({ id, snap: 0, point });
/** A point of an element, or the element as a whole. */
const pointOrWhole = (pick: Picked): Reference => (isWhole(pick) ? wholeAt(pick) : pick);

type Naming = (pick: Picked) => Reference;

const pair = (type: number, name: Naming) => (first?: Picked, second?: Picked) =>
  first && second && addConstraint(type, name(first), name(second));

/** One curve, or two points that get the same coordinate. */
const upright = (oneCurve: number, twoPoints: number) =>
  constraint({
    steps: ['选择直线或第一个点', '选择第二个点'],
    refusal: (pick, first) => (first && isWhole(pick) ? 'Sketch.warning1' : undefined),
    add: (first, second) => {
      if (first && isWhole(first)) return addConstraint(oneCurve, wholeAt(first));
      return pair(twoPoints, pick => pick)(first, second);
    },
  });

const twoCurves = (type: number, name: Naming = whole) =>
  constraint({
    steps: ['选择第一条曲线', '选择第二条曲线'],
    touches: anywhere(curves),
    add: pair(type, name),
  });

const equalTypes: Partial<Record<string, number>> = {
  line: ConstraintType.CONSTRAINT_LOGICAL_EQUAL_LENGTH,
  round: ConstraintType.CONSTRAINT_LOGICAL_EQUAL_RADIUS,
};

/** What the user is told when the second curve can't lie on the first. */
const notCollinear: Partial<Record<string, string>> = { line: 'Sketch.warning2', round: 'Sketch.warning3' };

export const constraintTools = {
  Coincident: constraint({
    steps: ['选择第一个点', '选择第二个点'],
    touches: anywhere(points),
    refusal: pick => (isInner(pick) ? 'Sketch.warning1' : undefined),
    add: pair(ConstraintType.CONSTRAINT_LOGICAL_COINCIDENCE, pick => pick),
  }),
  PointOnCurve: constraint({
    steps: ['选择点', '选择曲线'],
    refusal(pick, first) {
      const fits = !first || (isWhole(first) !== isWhole(pick) && first.element !== pick.element);
      return fits && !isInner(pick) ? undefined : 'Sketch.warning1';
    },
    add: pair(ConstraintType.CONSTRAINT_LOGICAL_POINT_ON_CURVE, pointOrWhole),
  }),
  Horizontal: upright(
    ConstraintType.CONSTRAINT_LOGICAL_HORIZONTALITY,
    ConstraintType.CONSTRAINT_LOGICAL_COINCIDENCE_Y,
  ),
  Vertical: upright(
    ConstraintType.CONSTRAINT_LOGICAL_VERTICALITY,
    ConstraintType.CONSTRAINT_LOGICAL_COINCIDENCE_X,
  ),
  Parallel: twoCurves(ConstraintType.CONSTRAINT_LOGICAL_PARALLELISM),
  Perpendicular: twoCurves(ConstraintType.CONSTRAINT_LOGICAL_PERPENDICULARITY),
  Tangent: twoCurves(ConstraintType.CONSTRAINT_LOGICAL_TANGENCY, wholeAt),
  Equal: constraint({
    steps: ['选择直线、圆或圆弧', '选择与其相等的曲线'],
    touches: anywhere(curves),
    refusal: ({ element }, first) =>
      !equalTypes[kindOf(element)] || (first && kindOf(first.element) !== kindOf(element))
        ? 'Sketch.warning1'
        : undefined,
    add: (first, second) => pair(equalTypes[first ? kindOf(first.element) : ''] ?? 0, whole)(first, second),
  }),
  Collinear: constraint({
    steps: ['选择第一条曲线', '选择第二条曲线'],
    touches: anywhere(curves),
    refusal({ element }, first) {
      const wanted = kindOf(first?.element ?? element);
      if (!notCollinear[wanted]) return 'Sketch.warning4';
      return kindOf(element) === wanted ? undefined : notCollinear[wanted];
    },
    add: pair(ConstraintType.CONSTRAINT_LOGICAL_COCURVALITY, whole),
  }),
  Symmetric: constraint({
    steps: ['选择对称线', '选择第一个图元', '选择第二个图元'],
    // Curves are symmetric as a whole, so none of their points can be picked.
    touches: { types: [POINT, CURVE], around: [EDGE, CURVE] },
    refusal(pick, axis, first) {
      const fits = axis
        ? !isOutside(pick) && (!first || kindOf(first.element) === kindOf(pick.element))
        : isLine(pick);
      return fits ? undefined : 'Sketch.warning1';
    },
    add: (axis, first, second) =>
      axis && first && second
        ? addConstraint(ConstraintType.CONSTRAINT_LOGICAL_SYMMETRY, whole(axis), whole(first), whole(second))
        : undefined,
  }),
  Fix: constraint({
    steps: ['选择要固定的图元'],
    // Curves of the sketch can only be fixed as a whole.
    touches: { types: [SNAPPOINT, POINT, CURVE], around: [VERTEX, POINTONCURVE, EDGE] },
    add(pick) {
      if (!pick) return undefined;
      const fixed = pick.element.type === CURVE ? whole(pick) : pointOrWhole(pick);
      // The kernel wants its place in all three.
      const place: Reference = { id: 0, snap: 0, point: fixed.point };
      return addConstraint(ConstraintType.CONSTRAINT_LOGICAL_GROUND, fixed, place, place);
    },
  }),
  Penetration: constraint({
    steps: ['选择草图外的曲线', '选择草图中的点'],
    // Of the model only whole curves can be picked, also where they start.
    touches: { types: [SNAPPOINT, POINT, POINTONCURVE], around: curves },
    refusal: (pick, first) => (first && isOutside(first) === isOutside(pick) ? 'Sketch.warning1' : undefined),
    add(...picks) {
      const [curve, point] = [picks.find(isOutside), picks.find(pick => !isOutside(pick))];
      return curve && point
        ? addConstraint(ConstraintType.CONSTRAINT_LOGICAL_PENETRATION, { ...curve, snap: OnCurve }, point)
        : undefined;
    },
  }),
};
