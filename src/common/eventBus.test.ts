import { expect, test } from 'vitest';
import { EventBus } from './eventBus.ts';

test('handlers run in the order of registration and leave by id or by name', () => {
  const bus = new EventBus();
  const calls: string[] = [];
  const first = bus.on('tick', text => calls.push(`first ${text}`));
  bus.on('tick', text => calls.push(`second ${text}`));
  bus.emit('tick', 'a');
  bus.off('tick', first);
  bus.emit('tick', 'b');
  bus.off('tick');
  bus.emit('tick', 'c');
  expect(calls).toEqual(['first a', 'second a', 'second b']);
  expect(bus.size).toBe(0);
});

test('an emit calls those who were registered when it began', () => {
  const bus = new EventBus();
  const calls: string[] = [];
  bus.once('tick', () => {
    calls.push('once');
    bus.off('tick', second);
    bus.on('tick', () => calls.push('late'));
  });
  const second = bus.on('tick', () => calls.push('second'));
  bus.emit('tick');
  expect(calls).toEqual(['once', 'second']);
  bus.emit('tick');
  expect(calls).toEqual(['once', 'second', 'late']);
});
