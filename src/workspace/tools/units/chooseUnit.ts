import { attempt } from '../../../common/attempt.ts';
import { showActions } from '../../../common/widgets/actionSheet.ts';
import { transferAngularUnit, transferLengthUnit } from './units.ts';
import { userOptionManager } from './userOptionManager.ts';

/** By the service's names. */
const lengths = {
  millimeter: '毫米',
  centimeter: '厘米',
  meter: '米',
  inch: '英寸',
  foot: '英尺',
  yard: '码',
};
const angles = { degree: '度', radian: '弧度' };

/** Lets the user read lengths, or angles, in another unit from now on. `shown` is the one beside a figure. */
export function chooseUnit(shown: string): void {
  const { length, angle } = userOptionManager.state;
  const isAngle = shown === angle;
  showActions(
    Object.entries(isAngle ? angles : lengths).map(([unit, name]) => ({
      name,
      chosen: isAngle ? transferAngularUnit(unit) === angle : transferLengthUnit(unit) === length,
      handle: () =>
        attempt(() =>
          userOptionManager.setUserOption(isAngle ? { angularUnit: unit } : { lengthUnit: unit }),
        ),
    })),
  );
}
