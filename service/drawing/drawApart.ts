// Drawings are made in a thread of their own: a large model takes seconds, in which others use the service.
import { Worker } from 'node:worker_threads';
import type { Drawing, Order } from './drawing.ts';

export function drawApart(workerData: Order): Promise<Drawing> {
  const thread = new Worker(new URL('./drawingThread.mjs', import.meta.url), { workerData });
  return new Promise<Drawing>((resolve, reject) => {
    thread.once('message', resolve);
    thread.once('error', reject);
    // After a message this changes nothing.
    thread.once('exit', () => reject(new Error('the thread has ended')));
  }).finally(() => thread.terminate());
}
