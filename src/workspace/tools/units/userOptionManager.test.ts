import { expect, test } from 'vitest';
import { signedInService } from '../../../../service/testing.ts';
import { userOptionManager } from './userOptionManager.ts';

test('a unit that the user chooses is saved beside his others, unless he is too hasty', async () => {
  await signedInService();
  await userOptionManager.setUserOption({ angularUnit: 'radian' });
  await userOptionManager.setUserOption({ lengthUnit: 'foot' });
  expect(userOptionManager.state).toMatchObject({ angle: 'rad', length: 'ft' });
  for (const lengthUnit of ['inch', 'yard', 'meter']) await userOptionManager.setUserOption({ lengthUnit });
  await expect(userOptionManager.setUserOption({ lengthUnit: 'foot' })).rejects.toThrow('请勿频繁点击');
  expect(userOptionManager.state.length).toBe('m');
});
