// Plays the same touches in the app twice, each time with a service of its own: once patiently and once with late answers
// and a user who waits for none. In the end the service's records, the model, the screen and what a reload shows are alike.
import { expect, it } from 'vitest';
import { addressOf, phone, signedIn, startApp, tablet } from '../../e2e/app.ts';
import type { Data } from '../../service/data.ts';
import { Dice } from '../dice.ts';
import { seeds } from '../seeds.ts';
import { AppUser, Nothing } from './AppUser.ts';
import { actions } from './actions.ts';

/** Where a play begins: in a document or in the list of projects. */
const places = ['法兰盘 DN80', '法兰盘 DN80', '减速器箱体', '法兰连接组件', '法兰连接组件', '', '', ''];
const delays = [300, 1000, 3000];

interface Step {
  /** `HASTE_PLAY="comment undo"` names them. Others are chosen by the patient user among what he can do. */
  action?: string;
  readonly seed: number;
}

interface Played {
  readonly user: AppUser;
  /** In words that `HASTE_PLAY` takes. */
  readonly done: readonly string[];
  /** What the service has kept, and what the user sees. */
  readonly end: object;
  /** The model as it is shown, and as a reload shows it. */
  readonly models: readonly [shown: object, anew: object];
}

async function play(seed: number, steps: readonly Step[], patient?: Played): Promise<Played> {
  const dice = new Dice(seed);
  const name = dice.oneOf(places);
  const app = await startApp(1, false);
  const path = name && addressOf(app, name).slice(app.address.length);
  const page = await signedIn(app, dice.oneOf([phone, tablet]), path);
  const user = new AppUser(page, dice, patient?.user);
  const done: string[] = [];
  try {
    await user.calm();
    const before = records(app.data);
    if (patient) await page.evaluate(delays => window.eyes.late.by(delays), delays);
    for (const step of steps) {
      user.dice = new Dice(step.seed);
      const action = await user.choose(async () => {
        const offered = actions[await user.see(eyes => eyes.place())] ?? actions.elsewhere ?? {};
        return step.action ? [step.action] : Object.keys(offered);
      });
      done.push(`${action}:${step.seed}`);
      const act = Object.values(actions).flatMap(acts => acts[action] ?? [])[0];
      await act?.(user).catch(async error => {
        if (!(error instanceof Nothing)) throw error;
        await user.giveUp();
      });
    }
    await page.evaluate(() => window.eyes.late.by([0]));
    await user.calm();
    await user.readOn();
    const [shown, own] = await user.see(eyes => [eyes.model(), eyes.own()] as const);
    const screen = await user.screen();
    const kept = records(app.data);
    const end = { made: added(before, kept), gone: added(kept, before), shown, own, screen };
    // A document that was opened from a list closes with a reload.
    const isAlone = page.frames().length === 1;
    if (isAlone) await page.reload();
    await user.calm();
    return { user, done, end, models: [shown, isAlone ? await user.see(eyes => eyes.model()) : shown] };
  } finally {
    await app.close();
  }
}

/** The service's records in lines, without what differs from one play to the next. */
function records(data: Data): string[] {
  const { projects, folders, documents, shares, comments, views, massOptions, units, savedChanges } = data;
  const passing = /id$|code$|time|date|thumbnail|drawnFrom/i;
  const lists = { projects, folders, documents, shares, comments, views, massOptions, units, savedChanges };
  return Object.entries(lists).flatMap(([name, list]) =>
    [...list.values()]
      .flat()
      .map(
        record =>
          `${name} ${JSON.stringify(record, (key, value) => (passing.test(key) ? undefined : value))}`,
      ),
  );
}

/** What only the second list has. */
function added(before: readonly string[], after: readonly string[]): string[] {
  const left = [...before];
  return after.filter(line => !left.includes(line) || !left.splice(left.indexOf(line), 1)).sort();
}

/** The hasty play has to end like the patient one, which is compared in the test's own words. */
async function judge(seed: number, steps: readonly Step[]): Promise<void> {
  const patient = await play(seed, steps);
  const inWords = patient.done.join(' ');
  const hasty = await play(seed, steps, patient);
  expect(hasty.end, inWords).toEqual(patient.end);
  for (const [shown, anew] of [patient.models, hasty.models])
    expect(anew, `${inWords}, reload`).toEqual(shown);
}

const random = (seed: number): Step[] => {
  const dice = new Dice(seed);
  return Array.from({ length: 3 + Math.floor(dice.next() * 6) }, (_, i) => ({ seed: seed * 100 + i }));
};

const { HASTE_PLAY: given } = process.env;
const chosen = given?.split(' ').map((text): Step => {
  const [action = '', seed] = text.split(':');
  return { action, seed: Number(seed ?? 1) };
});

it.each(seeds)('seed %i', seed => judge(seed, chosen ?? random(seed)));
