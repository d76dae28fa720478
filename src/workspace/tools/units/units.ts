// The kernel answers in millimetres and degrees. Whatever shows one of its figures turns it into the user's units here,
// together with the symbol that stands behind it.

const millimetres = { mm: 1, cm: 10, m: 1000, ft: 304.8, in: 25.4, yd: 914.4 };
export type LengthUnit = keyof typeof millimetres;
export type AngleUnit = '°' | 'rad';

/** A length, an area or a volume, by its power. */
type Power = 1 | 2 | 3;
const powers = { 1: '', 2: '²', 3: '³' };

export interface Figure {
  value: number;
  unit: string;
}

export const inLength = (value: number, unit: LengthUnit, power: Power = 1): Figure => ({
  value: value / millimetres[unit] ** power,
  unit: unit + powers[power],
});

export const inAngle = (degrees: number, unit: AngleUnit): Figure => ({
  value: unit === 'rad' ? (degrees * Math.PI) / 180 : degrees,
  unit,
});

// ------------------------------------------- as the service names them

const lengthNames: Readonly<Record<string, LengthUnit>> = {
  m: 'm',
  meter: 'm',
  cm: 'cm',
  centimeter: 'cm',
  foot: 'ft',
  inch: 'in',
  yard: 'yd',
};
const weightNames: Readonly<Record<string, string>> = { gram: 'g', ounce: 'oc', pound: 'pd' };
const volumeNames = { mm: 'cubicMilliMeter', cm: 'cubicCentiMeter', m: 'cubicMeter' } as const;
/** Volumes are named by the edge of their cube. */
export type VolumeUnit = keyof typeof volumeNames;

export const transferLengthUnit = (name?: string): LengthUnit => lengthNames[name ?? ''] ?? 'mm';
export const transferAngularUnit = (name?: string): AngleUnit => (name === 'radian' ? 'rad' : '°');
/** Not called yet: for a screen that knows densities. */
export const transferWeightUnit = (name?: string): string => weightNames[name ?? ''] ?? 'kg';
export const transferVolumeToEnglish = (unit: VolumeUnit): string => volumeNames[unit];
export const transferVolumeUnit = (name?: string): VolumeUnit =>
  (Object.keys(volumeNames) as VolumeUnit[]).find(unit => volumeNames[unit] === name) ?? 'mm';
