import { expect, test } from 'vitest';
import { EventBus } from './eventBus.ts';

const tick = 'closeVersionModal';

test('handlers run in the order of registration, each until its own end', () => {
  const bus = new EventBus();
  const calls: string[] = [];
  const hear = () => calls.push('first');
  const end = bus.on(tick, hear);
  const endAgain = bus.on(tick, hear);
  const endSecond = bus.on(tick, () => calls.push('second'));
  bus.emit(tick);
  end();
  end();
  bus.emit(tick);
  endAgain();
  endSecond();
  bus.emit(tick);
  expect(calls).toEqual(['first', 'first', 'second', 'first', 'second']);
  expect(bus.size).toBe(0);
});

test('an emit calls those who were registered when it began', () => {
  const bus = new EventBus();
  const calls: string[] = [];
  bus.once(tick, () => {
    calls.push('once');
    endSecond();
    bus.on(tick, () => calls.push('late'));
  });
  const endSecond = bus.on(tick, () => calls.push('second'));
  bus.emit(tick);
  expect(calls).toEqual(['once', 'second']);
  bus.emit(tick);
  expect(calls).toEqual(['once', 'second', 'late']);
});
