// The kinds of sketch constraint. Their numbers travel in the messages and commands.

export const ConstraintType = {
  CONSTRAINT_DIM_DISTANCE: 0,
  CONSTRAINT_DIM_LENGTH: 1,
  CONSTRAINT_DIM_RADIUS: 2,
  CONSTRAINT_DIM_DIAMETER: 3,
  CONSTRAINT_DIM_ANGLE: 4,
  CONSTRAINT_LOGICAL_COINCIDENCE: 5,
  CONSTRAINT_LOGICAL_COINCIDENCE_X: 6,
  CONSTRAINT_LOGICAL_COINCIDENCE_Y: 7,
  CONSTRAINT_LOGICAL_POINT_ON_CURVE: 8,
  CONSTRAINT_LOGICAL_FIXED_DIRECTION: 9,
  CONSTRAINT_LOGICAL_HORIZONTALITY: 10,
  CONSTRAINT_LOGICAL_VERTICALITY: 11,
  CONSTRAINT_LOGICAL_GROUND: 12,
  CONSTRAINT_LOGICAL_GROUND_X: 13,
  CONSTRAINT_LOGICAL_GROUND_Y: 14,
  CONSTRAINT_LOGICAL_PARALLELISM: 15,
  CONSTRAINT_LOGICAL_PERPENDICULARITY: 16,
  CONSTRAINT_LOGICAL_TANGENCY: 17,
  CONSTRAINT_LOGICAL_COCURVALITY: 18,
  CONSTRAINT_LOGICAL_EQUAL_CURVATURE: 19,
  CONSTRAINT_LOGICAL_EQUAL_LENGTH: 20,
  CONSTRAINT_LOGICAL_EQUAL_RADIUS: 21,
  CONSTRAINT_LOGICAL_EQUAL_CURVES: 22,
  CONSTRAINT_LOGICAL_OFFSET: 23,
  CONSTRAINT_LOGICAL_SYMMETRY: 24,
  CONSTRAINT_LOGICAL_POINT_ON_CURVE_NONE_PAR: 25,
  CONSTRAINT_LOGICAL_SKETCH_TEXT: 35,
  CONSTRAINT_LOGICAL_PENETRATION: 36,
  CONSTRAINT_LOGICAL_CROSS_POINT: 37,
  CONSTRAINT_LOGICAL_Convert_Edge: 38,
} as const;
export type ConstraintType = (typeof ConstraintType)[keyof typeof ConstraintType];

export type ConstraintSymbol =
  | 'Coincident'
  | 'Vertical'
  | 'Horizontal'
  | 'PointOnObject'
  | 'Fix'
  | 'Parallel'
  | 'Perpendicular'
  | 'Tangent'
  | 'Collinear'
  | 'Equal'
  | 'Offset'
  | 'Symmetry'
  | 'Penetration'
  | 'Intersection'
  | 'ConvertEdge';

/** The user's word for each kind, and the symbol that stands beside its geometry. */
const kinds: Record<number, readonly [text: string, symbol?: ConstraintSymbol]> = {
  0: ['距离'],
  1: ['长度'],
  2: ['半径'],
  3: ['直径'],
  4: ['角度'],
  5: ['点重合', 'Coincident'],
  6: ['点X坐标重合', 'Vertical'],
  7: ['点Y坐标重合', 'Horizontal'],
  8: ['点在线上', 'PointOnObject'],
  9: ['固定方向'],
  10: ['水平', 'Horizontal'],
  11: ['竖直', 'Vertical'],
  12: ['固定', 'Fix'],
  13: ['固定X坐标'],
  14: ['固定Y坐标'],
  15: ['平行', 'Parallel'],
  16: ['垂直', 'Perpendicular'],
  17: ['相切', 'Tangent'],
  18: ['共线', 'Collinear'],
  19: ['曲线相等', 'Equal'],
  20: ['等长', 'Equal'],
  21: ['等径', 'Equal'],
  22: ['等曲率'],
  23: ['偏移', 'Offset'],
  24: ['对称', 'Symmetry'],
  35: ['草图文字'],
  36: ['穿透', 'Penetration'],
  37: ['交叉点', 'Intersection'],
  38: ['转换边界', 'ConvertEdge'],
};

export const ConstraintDescriptionMap: ReadonlyMap<number, string> = new Map(
  Object.entries(kinds).map(([type, [text]]) => [Number(type), text]),
);

export const constraintSymbol = (type: number | null): ConstraintSymbol | undefined =>
  type === null ? undefined : kinds[type]?.[1];
