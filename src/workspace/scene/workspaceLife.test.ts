import { expect, test, vi } from 'vitest';
import { endWhatIsOpen, whileOpen } from './workspaceLife.ts';

test('what was begun for a document ends once, the latest first, though one end fails', () => {
  const told = vi.spyOn(console, 'error').mockReturnValue();
  const ended: string[] = [];
  whileOpen(() => ended.push('listener'));
  whileOpen(() => {
    throw new Error('broken');
  });
  const endTimer = whileOpen(() => ended.push('timer'));
  whileOpen(() => ended.push('preview'));
  endTimer();
  endWhatIsOpen();
  endWhatIsOpen();
  expect(ended).toEqual(['timer', 'preview', 'listener']);
  expect(told).toHaveBeenCalledOnce();
});
