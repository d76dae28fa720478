// What a value can be made of: numbers, the document's variables, + - * /, parentheses and a few functions. The local
// service reads expressions by this file too, so that it takes whatever the app does.

const inRadians = (degrees: number) => (degrees * Math.PI) / 180;

export const functions: Readonly<Record<string, (value: number) => number>> = {
  sin: angle => Math.sin(inRadians(angle)),
  cos: angle => Math.cos(inRadians(angle)),
  tan: angle => Math.tan(inRadians(angle)),
  sqrt: Math.sqrt,
};

type ValueFor = (variable: string) => number | undefined;

/** The result of an expression, or the reason why it has none. */
export function evaluate(text: string, valueFor: ValueFor): number | string {
  try {
    // A variable may have a name that doesn't read as one, such as "a b". It is understood where it stands alone.
    const value = valueFor(text.trim()) ?? new Reading(text, valueFor).whole();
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
  private readonly valueFor: ValueFor;

  constructor(text: string, valueFor: ValueFor) {
    this.rest = text.trim();
    this.valueFor = valueFor;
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
    // Very small numbers are written as "1e-7".
    const number = this.take(/^(\d+\.?\d*|\.\d+)(e[+-]?\d+)?/i);
    if (number) return Number(number);
    const name = this.take(/^('[^']*'|[^\s()+*/-]+)/);
    const call = Object.hasOwn(functions, name) && functions[name];
    if (call && this.take(/^\(/)) return call(this.enclosed());
    const value = this.valueFor(name);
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
