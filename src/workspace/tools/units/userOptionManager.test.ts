import { expect, onTestFinished, test, vi } from 'vitest';
import { signedInService } from '../../../../service/testing.ts';
import { userSession } from '../../../common/userSession.ts';
import { userOptionManager } from './userOptionManager.ts';

test('of two units the later one applies at once and stays, until somebody else signs in', async () => {
  const { server, data } = await signedInService();
  server.faults.push({ path: '/setunits', delay: 100, times: 1 });
  const saved = ['meter', 'centimeter'].map(lengthUnit => userOptionManager.setUserOption({ lengthUnit }));
  expect(userOptionManager.state.length).toBe('cm');
  await Promise.all(saved);
  expect(userOptionManager.state.length).toBe('cm');
  expect(data.units.get('1')).toMatchObject({ lengthUnit: 'centimeter' });
  userSession.end();
  expect(userOptionManager.state.length).toBe('mm');
});

test('a unit that the user chooses is saved beside his others, unless he is too hasty', async () => {
  await signedInService();
  await userOptionManager.setUserOption({ angularUnit: 'radian' });
  await userOptionManager.setUserOption({ lengthUnit: 'foot' });
  expect(userOptionManager.state).toMatchObject({ angle: 'rad', length: 'ft' });
  for (const lengthUnit of ['inch', 'yard', 'meter']) await userOptionManager.setUserOption({ lengthUnit });
  await expect(userOptionManager.setUserOption({ lengthUnit: 'foot' })).rejects.toThrow('请勿频繁点击');
  expect(userOptionManager.state.length).toBe('m');
});

test('units come as soon as the service answers again, while somebody reads them', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { server, data } = await signedInService();
  data.units.set('1', { ...data.units.get('1'), lengthUnit: 'inch' });
  server.faults.push({ path: '/useroption', cut: true, times: 1 });
  onTestFinished(userOptionManager.subscribe(() => {}));
  await userOptionManager.load();
  expect(userOptionManager.state.length).not.toBe('in');
  vi.advanceTimersByTime(3000);
  await vi.waitFor(() => expect(userOptionManager.state.length).toBe('in'));
});
