// Each sketch constraint shows two sprites at one place: its symbol, and a plate behind it.
import type { PointsMaterial } from 'three';
import { type ColorName, Colors, setColor } from '../colors.ts';
import { pointSize } from '../enums.ts';
import type { MatInfo } from './MatInfo.ts';
import { materialSet, points } from './pens.ts';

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
  Normal1: [1, 'CONSTRAINT.NORMAL_SYMBOL'],
  Normal2: [2, 'CONSTRAINT.NORMAL_BACK'],
  Over1: [1, 'CONSTRAINT.OVER_SYMBOL'],
  Over2: [2, 'CONSTRAINT.OVER_BACK'],
  Error1: [1, 'CONSTRAINT.ERROR_SYMBOL'],
  Error2: [2, 'CONSTRAINT.ERROR_BACK'],
} as const satisfies Record<string, [1 | 2, ColorName]>;

type Proposed = (typeof proposed)[number];
type Name = Proposed | (typeof others)[number];
export type ConstraintKey = `${Name}${keyof typeof states}` | `${Proposed}Normal3`;

/** A plate keeps the copies that highlighted and selected constraints show; the constraint view makes them. */
export type PlateMaterial = PointsMaterial & {
  highlightMaterial?: PointsMaterial;
  selectMaterial?: PointsMaterial;
};

const looks: Record<string, MatInfo<PlateMaterial>> = {};
const add = (name: Name, state: string, digit: 1 | 2, color: ColorName) => {
  looks[name + state] = points(color, pointSize.constraint, `sprite${name}${digit}`);
};
for (const name of [...proposed, ...others])
  for (const [state, [digit, color]] of Object.entries(states)) add(name, state, digit, color);
for (const name of proposed) add(name, 'Normal3', 2, 'CONSTRAINT.PREVIEW_BACK');

export const ConstraintMaterials = materialSet(
  'ConstraintMaterials',
  looks as Record<ConstraintKey, MatInfo<PlateMaterial>>,
  plates => {
    for (const { material } of Object.values(plates)) {
      setColor(material.highlightMaterial, Colors.CONSTRAINT.HIGHLIGHT_BACK);
      setColor(material.selectMaterial, Colors.CONSTRAINT.SELECT_BACK);
    }
  },
);
