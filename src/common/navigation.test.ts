import { expect, test, vi } from 'vitest';
import { Navigation } from './navigation.ts';

const names = (navigation: Navigation) => navigation.entries.map(({ name }) => name);

test('screens open, are replaced, go back and give way to one', () => {
  const navigation = new Navigation('StartUp');
  navigation.replace('Home');
  navigation.navigate('ToWeb', { url: '/help' });
  expect(navigation.top).toMatchObject({ name: 'ToWeb', params: { url: '/help' } });
  navigation.navigate('About');
  navigation.goBack();
  expect(names(navigation)).toEqual(['Home', 'ToWeb']);
  navigation.reset('Login');
  navigation.goBack();
  expect(names(navigation)).toEqual(['Login']);
  expect(navigation.pressBack()).toBe(false);
});

test.each([
  ['the header arrow', (navigation: Navigation) => navigation.goBack()],
  ['the back button', (navigation: Navigation) => navigation.pressBack()],
  ['a replacement', (navigation: Navigation) => navigation.replace('Home')],
])('a screen hears that it goes by %s, and may refuse', (_, leave) => {
  const navigation = new Navigation('Home');
  navigation.navigate('About');
  let refusing = true;
  const leaving = vi.fn(event => refusing && event.preventDefault());
  navigation.beforeRemove(navigation.top.key, leaving);
  leave(navigation);
  expect(navigation.top.name).toBe('About');
  refusing = false;
  leave(navigation);
  expect(navigation.top.name).not.toBe('About');
  expect(leaving).toHaveBeenCalledTimes(2);
});

test('nothing stays after a reset, whatever a screen says', () => {
  const navigation = new Navigation('Home');
  navigation.navigate('About');
  navigation.beforeRemove(navigation.top.key, event => event.preventDefault());
  navigation.reset('Login');
  expect(names(navigation)).toEqual(['Login']);
});

test.each([
  ['the header arrow', (navigation: Navigation) => navigation.goBack()],
  ['the back button', (navigation: Navigation) => navigation.pressBack()],
])('%s leads up the levels of a screen before it leads out of it', (_, goBack) => {
  const navigation = new Navigation('Home');
  navigation.navigate('About');
  const leaving = vi.fn();
  navigation.beforeRemove(navigation.top.key, leaving);
  const closeLevel = navigation.openLevel(navigation.top.key, () => closeLevel());
  goBack(navigation);
  expect([navigation.top.name, leaving.mock.calls.length]).toEqual(['About', 0]);
  goBack(navigation);
  expect([navigation.top.name, leaving.mock.calls.length]).toEqual(['Home', 1]);
});

test('presses that come before anything is drawn lead up one level each, and then out', () => {
  const navigation = new Navigation('Home');
  navigation.navigate('About');
  const goUp = vi.fn();
  navigation.openLevel(navigation.top.key, goUp, 2);
  for (let press = 0; press < 3; press += 1) navigation.pressBack();
  expect([goUp.mock.calls.length, navigation.top.name]).toEqual([2, 'Home']);
});

test('interrupted screens are out of reach until they are resumed', () => {
  const navigation = new Navigation('Home');
  navigation.navigate('About');
  navigation.interrupt('Login');
  navigation.replace('Register');
  expect([navigation.pressBack(), navigation.depth]).toEqual([false, 0]);
  navigation.resume();
  expect(names(navigation)).toEqual(['Home', 'About']);
  expect(navigation.depth).toBe(1);
});

test('a back press closes what lies open over the screen first, the last one opened before the others', () => {
  const navigation = new Navigation('Home');
  navigation.navigate('About');
  const closed: string[] = [];
  const layers = ['sheet', 'dialog'].map(name => {
    const remove = navigation.openLayer(() => {
      closed.push(name);
      remove();
    });
    return remove;
  });
  expect([layers.length, navigation.depth]).toEqual([2, 3]);
  for (let press = 0; press < 3; press += 1) navigation.pressBack();
  expect(closed).toEqual(['dialog', 'sheet']);
  expect(names(navigation)).toEqual(['Home']);
});

test('what is open on a screen stays while another screen lies above it', () => {
  const navigation = new Navigation('Home');
  const home = navigation.top.key;
  const close = vi.fn();
  navigation.openLayer(close, home);
  navigation.navigate('About');
  // It may also open late, when the user has gone on.
  navigation.openLayer(close, home);
  navigation.pressBack();
  expect([names(navigation), close.mock.calls.length]).toEqual([['Home'], 0]);
  navigation.pressBack();
  expect(close).toHaveBeenCalledOnce();
});
