// One finger in the app. A patient one waits until everything is answered and drawn. A hasty one makes the same touches as
// soon as it sees what it wants.
import type { Frame, Locator, Page } from 'playwright-core';
import { fingers, hold } from '../../e2e/fingers.ts';
import { Dice } from '../dice.ts';
import type { Eyes, Face } from './eyes.ts';

/** There is nothing of this kind to touch: both users leave the rest of the action out. */
export class Nothing extends Error {}

/** In milliseconds: a hasty user sees at some time whatever the patient one has touched. */
const patience = 90_000;

interface Where {
  /** A text of the row, panel or dialog. */
  in?: string;
  /** The last of several, such as the button of the dialog that lies above all else. */
  isLast?: boolean;
}

export class AppUser {
  readonly page: Page;
  private readonly patient: AppUser | undefined;
  /** What the patient user has chosen. The hasty one chooses the same. */
  private readonly choices: unknown[] = [];
  /** Both users throw the same for what they do, and only the hasty one for his pauses. */
  dice: Dice;
  private readonly pauses = new Dice(1);

  constructor(page: Page, dice: Dice, patient?: AppUser) {
    this.page = page;
    this.dice = dice;
    this.patient = patient;
  }

  /** A document may lie in a frame of the app. */
  private get frame(): Frame {
    return this.page.frames().findLast(frame => !frame.isDetached()) ?? this.page.mainFrame();
  }

  see<Sight>(look: (eyes: Eyes) => Sight): Promise<Sight> {
    return this.frame.evaluate(`(${look})(window.eyes)`) as Promise<Sight>;
  }

  /** What stands on the screen, without what passes. */
  async screen(): Promise<readonly string[]> {
    const passing = await this.frame.locator('[role=status], [role=alert], time').allInnerTexts();
    const told = passing.flatMap(text => text.split('\n'));
    const lines = (await this.frame.locator('body').innerText()).split('\n').map(line => line.trim());
    const marks = await this.see(eyes => eyes.marks());
    return [...lines.filter(line => line && !told.includes(line)), ...marks].sort();
  }

  /** Answers often lead to more questions, so it has to stay calm for a while. */
  async calm(): Promise<void> {
    const end = Date.now() + patience;
    for (let times = 0; times < 4; ) {
      if (Date.now() > end) throw new Error('never comes to rest');
      const frames = this.page
        .frames()
        .map(frame => frame.evaluate('window.eyes?.isCalm()').catch(() => false));
      times = (await Promise.all(frames)).every(Boolean) ? times + 1 : 0;
      await this.page.waitForTimeout(50);
    }
  }

  /** How many rows have come in depends on how a list was scrolled before its last refresh. At its end all are there. */
  async readOn(): Promise<void> {
    let before: string | undefined;
    for (let now = ''; now !== before; await this.calm()) {
      before = now;
      now = await this.see(eyes => eyes.readOn());
    }
  }

  /** Chosen by the patient user from what he sees, and taken over by the hasty one. */
  async choose<Choice>(offer: () => readonly Choice[] | Promise<readonly Choice[]>): Promise<Choice> {
    const place = this.choices.length;
    const share = this.dice.next();
    if (this.patient) this.choices.push(this.patient.choices[place]);
    else {
      await this.calm();
      const offered = await offer();
      this.choices.push(offered.length > 0 ? offered[Math.floor(share * offered.length)] : Nothing);
    }
    const choice = this.choices[place];
    if (choice === Nothing || choice === undefined) throw new Nothing('anything to choose');
    return choice as Choice;
  }

  /** Whether the patient user finds it as he wants it. */
  is(look: () => Promise<boolean>): Promise<boolean> {
    return this.choose(async () => [await look()]);
  }
  sees(name: string, where?: Where): Promise<boolean> {
    return this.is(() => this.find(name, where).isVisible());
  }

  /** Without a name it is the field that was opened last. */
  private find(name: string | undefined, where: Where = {}): Locator {
    const { frame } = this;
    if (name === undefined) return frame.getByRole('textbox').filter({ visible: true }).last();
    const places = 'li, article, section, [role=dialog], [data-route]';
    const home = where.in
      ? frame.locator(places).filter({ hasText: where.in }).last()
      : frame.locator('body');
    const kinds = ['button', 'tab', 'menuitem', 'checkbox', 'textbox'] as const;
    const [first, ...others] = kinds.map(kind => home.getByRole(kind, { name, exact: true }));
    const all = others.reduce((all, kind) => all.or(kind), first as Locator).filter({ visible: true });
    return where.isLast ? all.last() : all.first();
  }

  async tap(name: string, where?: Where): Promise<void> {
    const target = await this.reach(name, () => this.find(name, where));
    await target.tap();
  }
  async type(text: string, field?: string): Promise<void> {
    const target = await this.reach(field ?? 'field', () => this.find(field));
    await target.fill(text);
  }

  /**
   * The patient user gives up what he can't touch. The hasty one waits until he can, because the patient one could. He looks
   * again and again, since another page may open meanwhile.
   */
  private async reach(name: string, find: () => Locator): Promise<Locator> {
    const isReached = async (milliseconds: number) => {
      for (const end = Date.now() + milliseconds; Date.now() < end; await this.page.waitForTimeout(50))
        if (await this.isOnTop(find())) return true;
      return false;
    };
    if (!(await this.is(() => isReached(1500)))) throw new Nothing(name);
    if (!this.patient) return find();
    await this.pause(50, 400);
    if (await isReached(patience)) return find();
    throw new Error(`never comes: ${name}`);
  }
  /** Asked without a touch: on a busy machine one that is only tried may arrive in earnest. */
  private async isOnTop(target: Locator): Promise<boolean> {
    if (!(await target.isVisible())) return false;
    const look = (element: Element) => {
      element.scrollIntoView({ block: 'center', inline: 'center' });
      const { x, y, width, height } = element.getBoundingClientRect();
      const top = document.elementFromPoint(x + width / 2, y + height / 2);
      return element.contains(top) && !element.matches(':disabled');
    };
    return target.evaluate(look, undefined, { timeout: 500 }).catch(() => false);
  }
  private pause(from: number, to: number): Promise<void> {
    return this.page.waitForTimeout(this.pauses.between(from, to));
  }

  /** A dialog closes with the answer. The hasty user doesn't wait for that. */
  async closeEarly(): Promise<void> {
    if (!this.patient) return;
    await this.pause(100, 400);
    const close = this.frame
      .getByRole('dialog')
      .last()
      .getByRole('button', { name: '关闭', exact: true })
      .last();
    if (await close.isVisible()) await close.tap({ timeout: 1000 }).catch(() => {});
  }
  /** Closes what an action has left open that couldn't be ended. */
  async giveUp(): Promise<void> {
    for (const name of ['取消', '关闭', '返回'])
      if (await this.sees(name, { isLast: true })) await this.tap(name, { isLast: true }).catch(() => {});
  }
  async enter(): Promise<void> {
    await this.page.keyboard.press('Enter');
  }

  private row(name: string): Locator {
    return this.frame
      .locator('li, [data-route=DocumentList] button')
      .filter({ hasText: name, visible: true })
      .last();
  }
  isCard(name: string): Promise<boolean> {
    return this.is(() => this.row(name).evaluate(row => row.matches('button')));
  }
  async open(name: string): Promise<void> {
    const row = await this.reach(name, () => this.row(name));
    await row.tap({ position: { x: 60, y: 30 } });
  }
  async hold(name: string): Promise<void> {
    await hold(this.page, await this.reach(name, () => this.row(name)));
  }
  /** Uncovers the buttons of a row. An answer may move the list under the finger, and then it tries again. */
  async swipe(name: string): Promise<void> {
    const row = await this.reach(name, () => this.row(name));
    const touch = await fingers(this.page);
    const last = row.getByRole('button').last();
    for (let tries = 0; tries < 5; tries += 1) {
      const { y = 0 } = (await row.boundingBox()) ?? {};
      await touch([[300, y + 40]], [[250, y + 42]], [[200, y + 43]], [[150, y + 44]], []);
      await this.page.waitForTimeout(300);
      const { x = 0, width = 0 } = (await last.boundingBox()) ?? {};
      if (x + width <= (this.page.viewportSize()?.width ?? 0) + 1) return;
    }
  }

  /** The same piece of the model for both users. */
  async face(): Promise<void> {
    const face = await this.choose<Face>(() => this.see(eyes => eyes.faces()));
    const spot = () => this.frame.evaluate(face => window.eyes.spotOf(face), face);
    // A panel that comes or goes moves the model. And two quick taps on one place would be a double tap.
    let before: readonly number[] | undefined;
    for (const end = Date.now() + patience; Date.now() < end; ) {
      await this.page.waitForTimeout(300);
      const at = await spot();
      if (at && String(at) === String(before)) return this.page.touchscreen.tap(...at);
      before = at;
    }
    throw new Error('a face that never shows');
  }
}

declare global {
  interface Window {
    eyes: Eyes;
  }
}
