import { device } from '../../platform/device.ts';

/** Windows of iPhones with a notch, in points. */
const sizes = {
  IPhone5_8: [375, 812],
  IPhone6_1_1: [414, 896],
  IPhone5_4_1: [360, 780],
  IPhone6_1_2: [390, 844],
  IPhone6_7: [428, 926],
};

/** The top margin of the app bars on these iPhones. On all other devices the CSS safe area gives it. */
export const IOSAdapterInstance = {
  Adapter({ width, height } = { width: innerWidth, height: innerHeight }, platform = device) {
    const known = Object.values(sizes).some(([w, h]) => w === width && h === height);
    const distance = platform === 'ios' && known ? 48 : 0;
    return { topAreaDistance: distance, marginAreaDistance: distance };
  },
};
