// Plays the same touches in a sketch twice, once patiently and once without waiting for the kernel. Both have to end alike:
// in what the service holds, in what the client shows, and where "撤销" and "重做" lead.
import { expect, it, vi } from 'vitest';
import { documentsOf } from '../../service/documents.ts';
import type { Service } from '../../service/main.ts';
import { PartDocument } from '../../service/model/part/PartDocument.ts';
import { parts } from '../../service/model/samples/index.ts';
import { signedInService } from '../../service/testing.ts';
import { closeWorkspace } from '../../src/workspace/session/joining/closeWorkspace.ts';
import { openLastSketch, withoutView } from '../../src/workspace/sketch/testSketch.ts';
import { Dice } from '../dice.ts';
import { seeds, share } from '../seeds.ts';
import { type Action, randomActions } from './actions.ts';
import { differences } from './compare.ts';
import { justDrawn } from './justDrawn.ts';
import { Missed, pace, SketchUser, settled } from './SketchUser.ts';
import { shownUnlike } from './shown.ts';
import { Paper, stage } from './stage.ts';

/** The part that was opened last, as the service holds it. */
const loads = vi.spyOn(PartDocument.prototype, 'load');
const held = () => (loads.mock.contexts.at(-1) as PartDocument | undefined)?.state.open?.sketch;

/** How long the kernel takes for each answer, in a user's milliseconds. */
const delays = [300, 1000, 3000];

/** Plays from the beginning, in a part of its own. */
async function play(
  service: Service,
  actions: readonly Action[],
  dice: Dice,
  delay = 0,
  patient?: SketchUser,
) {
  const { data, server } = service;
  const documents = documentsOf(data, data.projects.find(({ ownerId }) => ownerId === '1')?.id ?? '');
  const part = documents.find(({ model }) => model === 'flange');
  if (!part) throw new Error('no part to copy');
  const id = `stage${documents.length}`;
  parts[id] = stage();
  documents.push({ ...part, id, activeVersionId: `${id}-main`, documentName: id, model: id });
  await openLastSketch(service, id);
  try {
    await settled();
    if (delay > 0) server.faults.push({ path: '/executeCommands', delay: delay / pace });
    const user = new SketchUser(dice, patient);
    const isWhole = await playAll(user, actions);
    await settled();
    server.faults.length = 0;
    const ends = [held()];
    const unlike = shownUnlike(held());
    for (const button of ['撤销', '撤销', '重做'] as const) {
      await new SketchUser(dice).play({ name: button, touches: [['press', button]] });
      await settled();
      ends.push(held());
      unlike.push(...shownUnlike(held()));
    }
    return { user, isWhole, ends, unlike: new Set(unlike) };
  } finally {
    server.faults.length = 0;
    withoutView();
    closeWorkspace();
  }
}

/** False when the hasty finger had to leave something out. */
async function playAll(user: SketchUser, actions: readonly Action[]): Promise<boolean> {
  try {
    for (const action of actions) await user.play(action);
    return true;
  } catch (error) {
    if (error instanceof Missed) return false;
    throw error;
  }
}

/** What differs between the two, and between what each sees and what the service holds. */
async function compare(
  service: Service,
  actions: readonly Action[],
  seed: number,
): Promise<readonly string[]> {
  const patient = await play(service, actions, new Dice(seed));
  const delay = new Dice(seed).oneOf(delays);
  const hasty = await play(service, actions, new Dice(seed), delay, patient.user);
  const after = ['', 'after 撤销: ', 'after the second 撤销: ', 'after 重做: '];
  const found = after.map((when, i) =>
    differences(patient.ends[i], hasty.ends[i], hasty.user.isSuggested).map(text => when + text),
  );
  const isLost = !hasty.isWhole && !hasty.user.isSuggested;
  return [
    ...[...patient.unlike].map(text => `patient: ${text}`),
    ...[...hasty.unlike].map(text => `hasty: ${text}`),
    ...((hasty.isWhole && found.find(({ length }) => length > 0)) || []),
    ...(isLost ? ['the hasty one never sees what the patient one has touched'] : []),
    ...hasty.user.unseen.map(place => `what is drawn at ${place} shows only after the answer`),
  ];
}

/** Without those where a suggestion was found or not. */
const grave = (found: readonly string[]) => found.filter(text => !text.includes('~ '));

/** Leaves out one action after the other, as long as the rest still differs. */
async function shortest(
  service: Service,
  actions: readonly Action[],
  seed: number,
): Promise<readonly Action[]> {
  let least = actions;
  for (const action of actions.toReversed()) {
    const fewer = least.filter(other => other !== action);
    if (fewer.length > 0 && grave(await compare(service, fewer, seed)).length > 0) least = fewer;
  }
  return least;
}

async function judge(actions: readonly Action[], seed: number): Promise<void> {
  const service = await signedInService();
  const found = await compare(service, actions, seed);
  if (grave(found).length === 0) return;
  const least = await shortest(service, actions, seed);
  const inWords = least.map(
    ({ name, touches }) => `${name}: ${touches.map(touch => touch.join(' ')).join(', ')}`,
  );
  const again = await compare(service, least, seed);
  expect.fail([...inWords, ...(again.length > 0 ? again : ['not each time:', ...found])].join('\n'));
}

it.each(seeds)('seed %i', seed => judge(randomActions(new Paper(new Dice(seed))), seed));
it.each(share(justDrawn).map(actions => [actions.map(({ name }) => name).join(', '), actions] as const))(
  '%s',
  (_, actions) => judge(actions, 1),
);
