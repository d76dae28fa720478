import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import type { Service } from '../../../../service/main.ts';
import { writeMessage } from '../../../../service/model/messages/writer.ts';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { AesCipher } from '../../../common/aesCipher.ts';
import { ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { featureManager } from '../../model/features/featureManager.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import type { ElementId } from '../../scene/types.ts';
import { hubConnection } from '../joining/hubConnection.ts';
import { openSample } from '../joining/testWorkspace.ts';
import { opening } from '../opening.ts';
import { KernelCommand, KernelCommands } from './KernelCommand.ts';
import { type Answer, kernel } from './kernel.ts';
import { StompClient } from './StompClient.ts';

let service: Service;
let close: () => void;

beforeEach(async () => {
  service = await signedInService();
  ({ close } = await openSample(service));
  await until(() => expect(opening.state.phase).not.toBe('loading'));
  // Waits until the rights are known.
  await kernel.ask('weigh', [KernelCommands.queryMassAttribute()]);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
});

/** Waits until everything that was on its way has been read, however busy the machine is. */
async function quiet(): Promise<void> {
  const { client } = hubConnection;
  if (client?.connected)
    await new Promise<void>(resolve => {
      const { unsubscribe } = client.subscribe('/user/session', () => {
        unsubscribe();
        resolve();
      });
      client.send('/getSession');
    });
  await AesCipher.decrypt(new Uint8Array(writeMessage({ Status: 0 })));
}

/** Lets minutes pass until the question has ended. */
async function settled<Result>(asked: Promise<Result>): Promise<Result> {
  let isOver = false;
  const result = asked.finally(() => {
    isOver = true;
  });
  while (!isOver) {
    await quiet();
    vi.advanceTimersByTime(500);
  }
  return result;
}

const outcomes = async (...asked: Promise<Answer>[]) =>
  (await settled(Promise.all(asked))).map(({ outcome }) => outcome);
const sent = (path: string) => service.server.log.filter(line => line === `SEND ${path}`).length;

/** Changes the part: its last feature goes. */
const suppress = () => [new KernelCommand('suppressFeature', featureManager.featureList.at(-1)?.id)];
const countFaces = () => elementManager.elementList.length;

it('gives each question its own answer, however many are lost', async () => {
  const ids = elementManager.elementList.slice(0, 40).map(({ id }) => id);
  const name = async (kind: 'aside' | 'names', ...pieces: ElementId[]) => {
    const commands = pieces.map(id => KernelCommands.getTopoIdFromId(id));
    const { outcome, replies } = await kernel.ask(kind, commands);
    return replies?.map(reply => ModelDataReader.getIdDataValue(reply)?.TopoId).join() ?? outcome;
  };
  const weigh = async () => {
    const { outcome, reply } = await kernel.ask('weigh', [KernelCommands.queryMassAttribute()]);
    return reply ? ModelDataReader.getData<'MassPropertyData'>(reply)?.Volume : outcome;
  };
  // These replace the ones before, so they come one after the other.
  const inTurn = async (question: (i: number) => Promise<unknown>) => {
    const answers = [];
    for (let i = 0; i < 10; i += 1) answers.push(await question(i));
    return answers;
  };
  const ask = async () => {
    const three = (i: number) => name('names', ...ids.slice(i, i + 3));
    const all = [inTurn(weigh), inTurn(three), ...ids.map(id => name('aside', id))];
    return (await settled(Promise.all(all))).flat();
  };
  const right = await ask();

  let seed = 7;
  vi.spyOn(service.server, 'strike').mockImplementation(path => {
    if (!path.endsWith('Commands')) return undefined;
    seed = (seed * 16807) % 2147483647;
    return seed % 10 < 3 ? { path, lost: true } : undefined;
  });
  const answers = await ask();
  const lost = answers.filter(answer => answer === 'lost');
  expect(answers.filter((answer, i) => answer !== right[i])).toEqual(lost);
  expect(lost.length).toBeGreaterThan(8);
  expect(opening.state.lost).toBe('');
});

it('waits for a kernel that needs long for a change, and shows what it has made', async () => {
  const before = countFaces();
  service.server.faults.push({ path: 'AndBroadcast', delay: 400_000, times: 1 });
  const change = kernel.ask('change', suppress());
  const weight = kernel.ask('weigh', [KernelCommands.queryMassAttribute()]);
  vi.advanceTimersByTime(1000);
  expect(kernel.state.slowest).toBeDefined();
  expect(await outcomes(change, weight)).toEqual(['accepted', 'accepted']);
  expect(countFaces()).toBeLessThan(before);
  expect([kernel.state.slowest, opening.state.lost]).toEqual([undefined, '']);
});

it('tells of a change without a reply, and shows it should the reply come after all', async () => {
  const before = countFaces();
  const { decrypt } = AesCipher;
  let release = () => {};
  vi.spyOn(AesCipher, 'decrypt').mockImplementationOnce(async body => {
    await new Promise<void>(resolve => {
      release = resolve;
    });
    return decrypt(body);
  });
  const asked = [kernel.ask('change', suppress()), kernel.ask('change', KernelCommands.undo())];
  expect(await outcomes(...asked)).toEqual(['lost', 'lost']);
  expect(opening.state.lost).toContain('没有得到答复');
  // This undo isn't sent, because nobody knows what it would take back.
  expect(await outcomes(kernel.ask('change', KernelCommands.undo()))).toEqual(['lost']);
  release();
  await settled(vi.waitFor(() => expect(countFaces()).toBeLessThan(before), 1e6));
  expect(opening.state.lost).toBe('');
  expect(sent('/executeCommandsAndBroadcast')).toBe(1);
});

it('asks of many previews only those that it can keep up with, and goes on when one is lost', async () => {
  service.server.faults.push({ path: '/executeCommands', lost: true, times: 1 });
  const command = KernelCommands.getIdFromTopoId2('nothing');
  const previews = Array.from({ length: 20 }, () => kernel.ask('preview', [command]));
  const [first, ...others] = await outcomes(...previews);
  expect([first, others.pop()]).toEqual(['lost', 'refused']);
  expect(new Set(others)).toEqual(new Set(['dropped']));
});

it('lets no change overtake another, though they go different ways', async () => {
  const send = vi.spyOn(StompClient.prototype, 'send');
  const sketch = kernel.ask('sketch', [KernelCommands.getIdFromTopoId2('nothing')]);
  const change = kernel.ask('change', suppress());
  expect(send.mock.calls.map(([destination]) => destination)).toEqual(['/executeCommands']);
  expect(await outcomes(sketch, change)).toEqual(['refused', 'accepted']);
});

it('sends no infinite number', async () => {
  const command = new KernelCommand('moveFace', 0, { to: [{ x: 1, y: Number.NaN }] });
  expect(await outcomes(kernel.ask('change', [command]))).toEqual(['refused']);
  expect(sent('/executeCommandsAndBroadcast')).toBe(0);
});

it('still sends what the user has changed when he leaves before the answers', async () => {
  const asked = [suppress(), KernelCommands.undo(), KernelCommands.redo()].map(commands =>
    kernel.ask('change', commands),
  );
  close();
  expect(await outcomes(...asked)).toEqual(['dropped', 'dropped', 'dropped']);
  await settled(vi.waitFor(() => expect(sent('/executeCommandsAndBroadcast')).toBe(3)));
});

it('ends a question that nobody wants any more, without a word', async () => {
  const question = [KernelCommands.getMeasureInfo([1])];
  const isWanted = vi.fn(() => true);
  const asked = [kernel.ask('attribute', question), kernel.ask('parameters', question, isWanted)];
  isWanted.mockReturnValue(false);
  expect((await outcomes(...asked))[1]).toBe('dropped');
});
