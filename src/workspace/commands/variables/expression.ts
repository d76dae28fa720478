import type { Variable } from './Variable.ts';

/** What can be put into an expression. The cursor goes on at `index`: between the parentheses of a function. */
export interface Prompt {
  text: string;
  index: number;
  variable?: Variable;
}

const inRadians = (degrees: number) => (degrees * Math.PI) / 180;

const functions: Record<string, (value: number) => number> = {
  sin: angle => Math.sin(inRadians(angle)),
  cos: angle => Math.cos(inRadians(angle)),
  tan: angle => Math.tan(inRadians(angle)),
  sqrt: Math.sqrt,
};

export const promptsOf = (variables: readonly Variable[]): Prompt[] => [
  ...Object.keys(functions).map(name => ({ text: `${name}()`, index: name.length + 1 })),
  ...variables.map(variable => ({
    text: variable.variableName,
    index: variable.variableName.length,
    variable,
  })),
];

/** Anything that doesn't read as a number. */
export const isExpression = (text: string) => Number.isNaN(Number(text));

/** The result of an expression, or the reason why it has none. */
export function evaluate(text: string, variables: readonly Variable[]): number | string {
  try {
    const value = new Reading(text, variables).whole();
    // Computers get a tiny number for the sine of 180°, not 0.
    return Number.isFinite(value) ? Number(value.toFixed(9)) : '请检查表达式';
  } catch (error) {
    if (error instanceof Unreadable) return error.message;
    throw error;
  }
}

class Unreadable extends Error {}

/** Reads an expression from left to right. */
class Reading {
  private rest: string;
  private readonly known: Map<string, number>;

  constructor(text: string, variables: readonly Variable[]) {
    this.rest = text.trim();
    this.known = new Map(variables.map(({ variableName, systemValue }) => [variableName, systemValue]));
  }

  whole(): number {
    const value = this.sum();
    if (this.rest) throw new Unreadable('请检查表达式');
    return value;
  }

  private sum(): number {
    let value = this.product();
    for (let sign = this.take(/^[+-]/); sign; sign = this.take(/^[+-]/))
      value += sign === '+' ? this.product() : -this.product();
    return value;
  }

  private product(): number {
    let value = this.factor();
    for (let sign = this.take(/^[*/]/); sign; sign = this.take(/^[*/]/))
      value = sign === '*' ? value * this.factor() : value / this.factor();
    return value;
  }

  private factor(): number {
    const sign = this.take(/^[+-]/);
    if (sign) return sign === '-' ? -this.factor() : this.factor();
    if (this.take(/^\(/)) return this.enclosed();
    const number = this.take(/^(\d+\.?\d*|\.\d+)/);
    if (number) return Number(number);
    const name = this.take(/^('[^']*'|[^\s()+*/-]+)/);
    const call = Object.hasOwn(functions, name) && functions[name];
    if (call && this.take(/^\(/)) return call(this.enclosed());
    const value = this.known.get(name);
    if (value === undefined) throw new Unreadable(name ? `没有变量“${name}”` : '请检查表达式');
    return value;
  }

  private enclosed(): number {
    const value = this.sum();
    if (!this.take(/^\)/)) throw new Unreadable('请检查表达式');
    return value;
  }

  /** Skips what the pattern finds at the beginning and gives it, or "" if it finds nothing. */
  private take(pattern: RegExp): string {
    const [found = ''] = pattern.exec(this.rest) ?? [];
    this.rest = this.rest.slice(found.length).trimStart();
    return found;
  }
}
