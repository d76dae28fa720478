import { expect, test } from 'vitest';
import { displayValue } from '../mass/displayValue.ts';
import {
  inAngle,
  inLength,
  transferAngularUnit,
  transferLengthUnit,
  transferVolumeUnit,
  transferWeightUnit,
} from './units.ts';

test.each([
  ['a length', inLength(25.4, 'in'), { value: 1, unit: 'in' }],
  ['an area', inLength(1_000_000, 'm', 2), { value: 1, unit: 'm²' }],
  ['a volume', inLength(27_000, 'cm', 3), { value: 27, unit: 'cm³' }],
  ['an area in feet', inLength(304.8 * 304.8, 'ft', 2), { value: 1, unit: 'ft²' }],
  ['an angle', inAngle(180, 'rad'), { value: Math.PI, unit: 'rad' }],
])('the figures of the kernel are shown in the unit that stands behind them: %s', (_, shown, wanted) => {
  expect(shown.unit).toBe(wanted.unit);
  expect(shown.value).toBeCloseTo(wanted.value);
});

test.each([
  [2.5, 0, false, '3'],
  [-2.5, 0, false, '-2'],
  [1500, 2, true, '1.5e+3'],
  [-1500, 2, true, '-1.5e+3'],
  [0.5, 3, true, '5e-1'],
  [-5.5, 3, true, '-5.5'],
  [0, 3, true, '0'],
])('%d with %d decimals reads %s %s', (value, precision, scienceNotation, text) => {
  expect(displayValue(value, precision, scienceNotation)).toBe(text);
});

test.each([
  [transferLengthUnit, 'foot', 'ft'],
  [transferLengthUnit, 'ft', 'mm'],
  [transferAngularUnit, 'radian', 'rad'],
  [transferWeightUnit, 'ounce', 'oc'],
  [transferWeightUnit, 'stone', 'kg'],
  [transferVolumeUnit, 'cubicMeter', 'm'],
  [transferVolumeUnit, 'cubicmeter', 'mm'],
])('%o takes the service by its word: %s is %s', (transfer, name, unit) => {
  expect(transfer(name)).toBe(unit);
});
