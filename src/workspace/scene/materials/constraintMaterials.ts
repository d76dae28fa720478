// Each sketch constraint shows two sprites at one place: its symbol, and a plate behind it.
import type { PointsMaterial } from 'three';
import { Colors } from '../colors.ts';
import { pointSize } from '../enums.ts';
import { points } from './pens.ts';

/** The sketch inference proposes these, so they have a plate for a proposal (`Normal3`) too. */
const proposed = [
  'Coincident',
  'Horizontal',
  'Vertical',
  'Parallel',
  'Tangent',
  'Perpendicular',
  'PointOnObject',
  'Intersection',
] as const;
const others = ['Equal', 'Fix', 'Offset', 'Symmetry', 'Collinear', 'Penetration', 'ConvertEdge'] as const;

/** State: digit of the image (1 the symbol, 2 the plate) and colour. */
const states = {
  Normal1: [1, Colors.CONSTRAINT.NORMAL_SYMBOL],
  Normal2: [2, Colors.CONSTRAINT.NORMAL_BACK],
  Over1: [1, Colors.CONSTRAINT.OVER_SYMBOL],
  Over2: [2, Colors.CONSTRAINT.OVER_BACK],
  Error1: [1, Colors.CONSTRAINT.ERROR_SYMBOL],
  Error2: [2, Colors.CONSTRAINT.ERROR_BACK],
} as const satisfies Record<string, [1 | 2, number]>;

type Proposed = (typeof proposed)[number];
type Name = Proposed | (typeof others)[number];
export type ConstraintKey = `${Name}${keyof typeof states}` | `${Proposed}Normal3`;

/** A plate keeps the copies that highlighted and selected constraints show; the constraint view makes them. */
export type PlateMaterial = PointsMaterial & {
  highlightMaterial?: PointsMaterial;
  selectMaterial?: PointsMaterial;
};

const looks: Record<string, PlateMaterial> = {};
const add = (name: Name, state: string, digit: 1 | 2, color: number) => {
  looks[name + state] = points(color, pointSize.constraint, `sprite${name}${digit}`);
};
for (const name of [...proposed, ...others])
  for (const [state, [digit, color]] of Object.entries(states)) add(name, state, digit, color);
for (const name of proposed) add(name, 'Normal3', 2, Colors.CONSTRAINT.PREVIEW_BACK);

export const ConstraintMaterials = looks as Record<ConstraintKey, PlateMaterial>;
