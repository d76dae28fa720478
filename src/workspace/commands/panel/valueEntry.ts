import { LiveState } from '../../../common/LiveState.ts';
import { say } from '../../../common/notice.ts';
import { type End, whileOpen } from '../../scene/workspaceLife.ts';
import { cacheVariableManager, heldExpression } from '../variables/cacheVariableManager.ts';
import { evaluate, isExpression } from '../variables/expression.ts';
import { variableManager } from '../variables/variableManager.ts';
import { type Bounds, refusalOf } from './bounds.ts';
import { readNumber } from './readNumber.ts';

export interface AskedValue extends Bounds {
  /** Names the value to the user, as in "半径". */
  title: string;
  value: number;
  /** The document variable that gives the value now. */
  variable?: string | undefined;
  unit?: 'mm' | '°' | '';
  /** The label in the view whose value it is, or its place. The entry stands beside it. */
  label: Pick<HTMLElement, 'getBoundingClientRect'>;
  /** What the user looks at while he types. The entry stands above it where there is room. */
  shape?: { readonly top: number } | undefined;
  /** False for sizes, which have no sign. */
  signed?: boolean;
  /** The number is shown without its sign, which is negative. What the user types keeps that. */
  isNegative?: boolean;
  /** False where only a number will do. An expression then gives its value. */
  variables?: boolean;
  /** A number, or the name of a document variable with the number that it stands for. An expression has become one. */
  accept(value: number, variableName: string): void;
}

const kinds = {
  mm: { variableType: 'Length', variableUnit: 'mm' },
  '°': { variableType: 'Angle', variableUnit: 'degree' },
  '': { variableType: 'Number', variableUnit: '' },
} as const;

/** Asks for one value at a time: a size of a shape that was just drawn, a dimension, the way of a handle. */
class ValueEntry extends LiveState<{ asked: AskedValue | null; count: number }> {
  private forget: End = () => {};

  constructor() {
    super({ asked: null, count: 0 });
  }

  /** The entry closes when the user has answered, when the document closes, or when the result is called. */
  ask(asked: AskedValue): End {
    this.close();
    this.set({ asked, count: this.state.count + 1 });
    this.forget = whileOpen(() => this.state.asked === asked && this.set({ asked: null }));
    return this.forget;
  }

  close(): void {
    this.forget();
  }

  /** The user goes on to something else. What he has changed counts, unless it isn't valid. */
  leave(asked: AskedValue, text: string): void {
    if (text !== textOf(asked) && typeof read(asked, text) === 'number') this.answer(asked, text);
    else this.close();
  }

  /** Takes what the user has typed. If it isn't valid, the entry stays open. */
  answer(asked: AskedValue, text: string): void {
    const value = read(asked, text);
    if (typeof value === 'string') {
      say(value);
      return;
    }
    this.close();
    const variable = asked.variables !== false && isExpression(text) ? keep(asked, text, value) : '';
    cacheVariableManager.given.set(asked.title, variable);
    asked.accept(variableManager.getVariableByFullName(variable)?.systemValue ?? value, variable);
  }
}

export const valueEntry = new ValueEntry();

const negated = /^-\((.*)\)$/;

/** The text in the field at first: what the user has typed earlier for this value, or the value itself. */
export function textOf({ value, variable = '', isNegative }: AskedValue): string {
  const held = heldExpression(variable)?.expression;
  return (isNegative && held?.match(negated)?.[1]) || held || variable || String(shown(value));
}

/** As the user reads it and can type it. */
export const shown = (value: number) => Number(value.toFixed(3));

/** The value of a text, or the reason why it isn't valid. */
export function read(asked: AskedValue, text: string): number | string {
  const { signed = false, min = -Infinity, max = Infinity } = asked;
  const number = text.trim() ? readNumber(text) : null;
  const value = isExpression(text) ? evaluate(text, variableManager.variableList) : number;
  if (typeof value === 'string') return value;
  if (value === null) return '仅允许输入正数、负数、小数（最多至三位小数）';
  if (value <= 0 && !signed) return '请输入大于0的数值';
  return refusalOf(value, { ...asked, min: shown(min), max: shown(max) }) ?? value;
}

/** Has the kernel keep an expression, and gives the name of its variable. */
function keep({ unit = 'mm', variable, isNegative }: AskedValue, text: string, value: number): string {
  const typed = text.trim();
  // The variable that gives the value already has its sign.
  const isTurned = isNegative && typed !== variable;
  const [expression, systemValue] = isTurned ? [`-(${typed})`, -value] : [typed, value];
  const held = heldExpression(variable);
  const known = held?.expression === expression ? held : variableManager.getVariableByFullName(expression);
  return known?.variableName ?? cacheVariableManager.express({ expression, systemValue, ...kinds[unit] });
}
