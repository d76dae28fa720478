/** The smallest and the largest allowed value. An open end isn't allowed itself. */
export interface Bounds {
  min?: number | undefined;
  minClosed?: boolean | undefined;
  max?: number | undefined;
  maxClosed?: boolean | undefined;
  /** Either side of 0 will do, but not 0 itself. */
  nonZero?: boolean | undefined;
}

/** The same bounds for values of the other sign. */
export const negated = ({ min, minClosed, max, maxClosed, nonZero }: Bounds): Bounds => ({
  nonZero,
  min: max === undefined ? undefined : 0 - max,
  minClosed: maxClosed,
  max: min === undefined ? undefined : 0 - min,
  maxClosed: minClosed,
});

/** What the user reads when a value is out of bounds. */
export function refusalOf(value: number, bounds: Bounds): string | undefined {
  const { min = Number.NEGATIVE_INFINITY, minClosed = true, max = Infinity, maxClosed = true } = bounds;
  if (value < min || (!minClosed && value === min))
    return `请输入${minClosed ? '不小于' : '大于'}${min}的数值`;
  if (value > max || (!maxClosed && value === max))
    return `请输入${maxClosed ? '不大于' : '小于'}${max}的数值`;
  return value === 0 && bounds.nonZero ? '请输入不为0的数值' : undefined;
}
