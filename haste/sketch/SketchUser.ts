// One finger in a sketch. A patient one waits until everything is answered and drawn. A hasty one goes on at once, but
// touches only what it sees.
import { Vector3 } from 'three';
import { until } from '../../service/until.ts';
import { eventBus } from '../../src/common/eventBus.ts';
import { appToast } from '../../src/common/notice.ts';
import { valueEntry } from '../../src/workspace/commands/panel/valueEntry.ts';
import { runningCommand } from '../../src/workspace/commands/runningCommand.ts';
import { toolbarController } from '../../src/workspace/commands/toolbarController.ts';
import type { ToolName } from '../../src/workspace/commands/toolTable.ts';
import { DimensionElement } from '../../src/workspace/model/annotations/DimensionElement.ts';
import { scene } from '../../src/workspace/scene/currentScene.ts';
import { nextPicture } from '../../src/workspace/scene/picking/canMean.ts';
import { sketchManager } from '../../src/workspace/scene/registry/sketchManager.ts';
import { sketchMode } from '../../src/workspace/scene/sketchMode.ts';
import { toXoy } from '../../src/workspace/scene/sketchPlane/frame.ts';
import { kernel } from '../../src/workspace/session/hub/kernel.ts';
import { unanswered } from '../../src/workspace/session/unanswered.ts';
import { begin, editLastSketch, runningTool, send } from '../../src/workspace/sketch/testSketch.ts';
import { DrawingTool } from '../../src/workspace/sketch/tools/DrawingTool.ts';
import type { Dice } from '../dice.ts';
import type { Action, Touch } from './actions.ts';
import { curvesAt, isAlike, isBarelyTouched, numberOf, type Seen, signsAt } from './seenAt.ts';
import { distance, type Place } from './stage.ts';

/** All times of the finger and of the kernel are so many times shorter than a user's. */
export const pace = 8;
const pause = (milliseconds: number) => new Promise(done => setTimeout(done, milliseconds / pace));

const isWaiting = () => kernel.isChanging || !unanswered.isEmpty;

// Nothing is drawn here, but what the user has changed counts as seen only after a picture of it.
setInterval(() => eventBus.emit('afterFrame'), 16 / pace);

/** Everything is answered, and no answer has led to another question. */
export async function settled(): Promise<void> {
  for (let calm = 0; calm < 4; calm += 1) {
    await until(() => {
      if (isWaiting()) throw new Error('no end of the answers');
    });
    await new Promise(done => setTimeout(done, 3));
    if (isWaiting()) calm = -1;
  }
}

/** When the last touch came, in milliseconds, for all users of the view. Browsers give such times to events. */
let time = 0;

/** How often the kernel has refused something. */
let refusals = 0;
eventBus.on('setStatusTip', text => {
  if (text) refusals += 1;
});
// A size that says nothing new is taken away again, and a toast tells why.
appToast.current = {
  show(text) {
    if (text === '该尺寸已由其他约束确定') refusals += 1;
  },
  hide() {},
};

type Sight =
  | { readonly curves: Seen; readonly isBarely?: boolean }
  | { readonly label: Place }
  | { readonly title: string }
  | { readonly hasReadRefusal: boolean }
  | { readonly isInSketch: boolean }
  | undefined;

/** The hasty finger has never seen what the patient one has touched, so they can't be compared. */
export class Missed extends Error {}

export class SketchUser {
  private readonly dice: Dice;
  private readonly patient: SketchUser | undefined;
  /** What he has seen at each look. */
  private readonly sights: Sight[] = [];
  /** Where each tap has put a point of a new shape. */
  private readonly points: (Vector3 | undefined)[] = [];
  /** A suggestion has put a point elsewhere than that of the patient one. */
  isSuggested = false;
  /** What was drawn and doesn't show before the answer. */
  readonly unseen: Place[] = [];
  private readonly refusalsBefore = refusals;

  /** A hasty user follows what the patient one has seen. */
  constructor(dice: Dice, patient?: SketchUser) {
    this.dice = dice;
    this.patient = patient;
  }

  async play({ touches }: Action): Promise<void> {
    for (const touch of touches) await this.touch(touch);
  }

  private async touch(touch: Touch): Promise<void> {
    if (this.patient) await pause(50 + 350 * this.dice.next() ** 1.5);
    else await settled();
    // Whoever doesn't want to type a number that is asked for closes that first.
    if (touch[0] !== 'type') valueEntry.close();
    switch (touch[0]) {
      case 'begin':
        return this.begin(touch[1]);
      case 'tap':
        return this.tap(touch[1]);
      case 'doubleTap':
        await this.tap(touch[1]);
        return this.tapAgain(touch[1]);
      // A nervous finger means one tap, and that is all that the patient one does.
      case 'tapNervously':
        await this.tap(touch[1]);
        return this.patient && this.tapAgain(touch[1]);
      case 'sees':
        return this.see(touch[1]);
      case 'drag':
        await this.look(touch[1]);
        return this.slide(touch[1], touch[2]);
      case 'press':
        return this.press(touch[1]);
      case 'resize':
        return this.resize(touch[1], touch[2]);
      case 'type':
        return this.type(touch[1]);
      case 'tapDimension':
        return this.onDimension(at => this.finger(at));
      case 'dragDimension':
        return this.onDimension(at => this.slide(at, [at[0] + touch[1][0], at[1] + touch[1][1]]));
      case 'putToolDown':
        return this.putToolDown();
      case 'openAgain':
        await settled();
        if (!sketchMode.active) await editLastSketch();
        return settled();
    }
  }

  /** An undo may lead out of the sketch, and the next one back. The tools show only in it. */
  private async begin(tool: ToolName): Promise<void> {
    const meant = this.meant();
    if (meant && 'isInSketch' in meant && meant.isInSketch)
      await waitFor(() => sketchMode.active || undefined);
    this.sights.push({ isInSketch: sketchMode.active });
    if (runningCommand.state.tool !== tool) begin(tool);
  }

  private putToolDown(): void {
    const { tool } = runningCommand.state;
    if (tool) begin(tool as ToolName);
  }

  private async press(button: Extract<Touch, readonly ['press', string]>[1]): Promise<void> {
    if (button === '撤销') await this.readRefusals();
    const tool = runningCommand.state.panel ? runningTool() : undefined;
    if (button === '撤销') begin('Undo');
    else if (button === '重做') begin('Redo');
    else if (button === '完成草图') toolbarController.leaveSketch();
    else if (button === '剪切') tool?.toggleOption();
    else if (tool?.canFinish) tool.finish();
  }

  /** Whoever hasn't read that a change was refused means that change by "撤销", and not the one before it. */
  private async readRefusals(): Promise<void> {
    const meant = this.meant();
    if (meant && 'hasReadRefusal' in meant && meant.hasReadRefusal) await settled();
    this.sights.push({ hasReadRefusal: refusals > this.refusalsBefore });
  }

  private async tap(place: Place): Promise<void> {
    await this.look(place);
    const tool = runningCommand.state.panel ? runningTool() : undefined;
    let point: Vector3 | undefined;
    const stop =
      tool instanceof DrawingTool &&
      tool.subscribe(() => {
        point ??= tool.state.picks.at(-1)?.at.clone();
      });
    await this.finger(place);
    if (stop) stop();
    const meant = this.patient?.points[this.points.length];
    if (point && meant && point.distanceTo(meant) > 0.3) this.isSuggested = true;
    this.points.push(point);
  }

  private async tapAgain(place: Place): Promise<void> {
    await pause(100);
    time -= 870;
    await this.finger(place);
  }

  private async finger(...way: readonly Place[]): Promise<void> {
    // Tools compare it with the time since when something shows.
    time = Math.max(time + 1000, performance.now());
    const [from = [0, 0]] = way;
    const touch = (type: string, [x, y]: Place) => send(type, x, y, 'touch', time);
    touch('pointerdown', from);
    for (const place of way.slice(1)) {
      await pause(16);
      touch('pointermove', place);
    }
    touch('pointerup', way.at(-1) ?? from);
  }

  private slide([a, b]: Place, [c, d]: Place): Promise<void> {
    const steps = Array.from({ length: 9 }, (_, i) => i / 8);
    return this.finger(...steps.map(share => [a + share * (c - a), b + share * (d - b)] as const));
  }

  /** What an earlier action draws, moves or deletes may not show yet. Nobody touches it before it does. */
  private async look(place: Place): Promise<void> {
    const meant = this.meant();
    // Only whoever deletes, selects or drags can touch signs.
    const areSignsMeant = ['', 'DelElement'].includes(runningCommand.state.tool);
    const seen = () => [...curvesAt(place), ...(areSignsMeant ? signsAt(place) : [])];
    // It may also be about to move a little. In the end it stands elsewhere only by a suggestion.
    const isMeant = ({ curves }: { curves: Seen }) =>
      isAlike(seen(), curves, isWaiting() ? 5 : 30) || undefined;
    if (meant && 'curves' in meant) {
      if (meant.isBarely) await settled();
      // What has just come up isn't on the screen before the next picture.
      do {
        await waitFor(() => isMeant(meant));
        await drawn();
      } while (!isMeant(meant));
    }
    this.sights.push({ curves: seen(), isBarely: isBarelyTouched(place) });
  }

  /** What he has drawn has to show at once. The patient one sees nothing there if it makes no shape. */
  private see(place: Place): void {
    const [meant, curves] = [this.meant(), curvesAt(place)];
    this.sights.push({ curves });
    // An undo may have led out of the sketch.
    if (!sketchMode.active || curves.length > 0) return;
    if (meant && 'curves' in meant && meant.curves.length > 0) this.unseen.push(place);
  }

  private meant(): Sight {
    return this.patient?.sights[this.sights.length];
  }

  private async resize(text: string, which: number): Promise<void> {
    const meant = this.meant();
    if (this.patient && !meant) return void this.sights.push(undefined);
    const isMeant = (label: Label) => meant && 'label' in meant && distance(label.at, meant.label) < 40;
    const find = () => (this.patient ? sizes().find(isMeant) : sizes()[which]);
    const size = this.patient ? await waitFor(find) : find();
    this.sights.push(size && { label: size.at });
    size?.press();
    if (size) await this.type(text);
  }

  /** Some entries open with an answer. */
  private async type(text: string): Promise<void> {
    const find = () => valueEntry.state.asked ?? undefined;
    const asked = this.meant() ? await waitFor(find) : find();
    this.sights.push(asked && { title: asked.title });
    if (asked) valueEntry.answer(asked, text);
  }

  private async onDimension(touch: (at: Place) => Promise<void>): Promise<void> {
    const meant = this.meant();
    if (this.patient && !meant) return void this.sights.push(undefined);
    const isMeant = (at: Place) => meant && 'label' in meant && distance(at, meant.label) < 40;
    const at = this.patient ? await waitFor(() => numbers().find(isMeant)) : numbers()[0];
    this.sights.push(at && { label: at });
    if (at) await touch(at);
  }
}

/** As long as answers are still to come that may bring it. */
async function waitFor<Found>(find: () => Found | undefined): Promise<Found> {
  for (let isLast = false; ; isLast = !isWaiting()) {
    const found = find();
    if (found !== undefined) return found;
    if (isLast) throw new Missed();
    await pause(100);
  }
}

async function drawn(): Promise<void> {
  const picture = nextPicture();
  while (picture.since === Infinity) await pause(16);
}

interface Label {
  at: Place;
  press(): void;
}

const flat = (place: Vector3): Place => {
  const { x, y } = toXoy(place.clone());
  return [x, y];
};

/** Where the numbers of dimensions stand. */
const numbers = (): Place[] =>
  sketchManager.elementList.flatMap(element => {
    const text = element instanceof DimensionElement && numberOf(element);
    return text ? [flat(text)] : [];
  });

/** The numbers that a tap changes. */
function sizes(): Label[] {
  const labels = (scene?.css2DGroup.children ?? []) as unknown as {
    element: HTMLButtonElement;
    getWorldPosition: (at: Vector3) => Vector3;
  }[];
  return labels
    .filter(({ element }) => element.onclick && !element.disabled && /\d/.test(element.textContent ?? ''))
    .map(label => ({
      at: flat(label.getWorldPosition(new Vector3())),
      press: () => label.element.onclick?.({ detail: 0 } as PointerEvent),
    }));
}
