import { device } from '../../platform/device.ts';

/** Windows of iPhones with a notch, in points. */
const notched = [
  [375, 812],
  [414, 896],
  [360, 780],
  [390, 844],
  [428, 926],
];

/** The top margin of the app bars on these iPhones. On all other devices the CSS safe area gives it. */
export function notchMargin(width = innerWidth, height = innerHeight, platform = device): number {
  return platform === 'ios' && notched.some(([w, h]) => w === width && h === height) ? 48 : 0;
}
