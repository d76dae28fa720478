// Sketch mode: how the user comes into a sketch, what holds while he is in it, and how he leaves. The kernel decides:
// nobody is in a sketch that it hasn't opened, and nobody is kept in one that it has lost.
import type { Object3D } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { valueEntry } from '../../commands/panel/valueEntry.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { toolbarController } from '../../commands/toolbarController.ts';
import { mbdManager } from '../../model/annotations/mbdManager.ts';
import { featureManager } from '../../model/features/featureManager.ts';
import { leaveFeatureEdit } from '../../model/features/leaveFeatureEdit.ts';
import { ModelDataParser } from '../../model/ModelDataParser.ts';
import { scene } from '../../scene/currentScene.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import type { ElementId } from '../../scene/types.ts';
import { type End, Lifetime, watchDocument } from '../../scene/workspaceLife.ts';
import { SyncOperationType } from '../../session/coeditors/notices.ts';
import { syncHub } from '../../session/coeditors/syncHub.ts';
import { openPlace } from '../../session/documents/openPlace.ts';
import { following } from '../../session/following/following.ts';
import { type KernelCommand, KernelCommands } from '../../session/hub/KernelCommand.ts';
import { type Answer, kernel } from '../../session/hub/kernel.ts';
import { hubConnection } from '../../session/joining/hubConnection.ts';
import { forgetCandidates } from '../inference/candidates.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { sketchHistory } from '../kernel/sketchHistory.ts';
import { sketchQueue } from '../kernel/sketchQueue.ts';
import { sketchMarks } from '../preview/sketchMarks.ts';
import { selectInSketch } from '../select/selectInSketch.ts';
import { lookAtSketch } from './lookAtSketch.ts';
import { SketchAxes } from './SketchAxes.ts';

/** What a new sketch stands on: a planar face or a datum plane, or another sketch, whose plane it shares. */
export interface SketchBase {
  kind: 'plane' | 'sketch';
  id: ElementId;
  obj3d?: Object3D | null;
}

interface State {
  /** The kernel has been asked for a sketch. */
  isOpening: boolean;
  isLeaving: boolean;
}

class SketchService extends LiveState<State> {
  private readonly life = new Lifetime();
  private axes?: SketchAxes;
  /** This user has opened the sketch. Otherwise an undo has led all who work on the document into it. */
  private isOwn = false;
  private endEditing: End = () => {};
  /** Settles when the kernel has answered whether the user may go. */
  exit: Promise<void> | undefined;

  constructor() {
    super({ isOpening: false, isLeaving: false });
  }

  // ------------------------------------------- the way in

  newSketch({ kind, id, obj3d }: SketchBase): Promise<void> {
    const { setWorkPlane, setSketchPlane, newSketch, getSketchData } = SketchCommands;
    const plane = kind === 'sketch' ? setSketchPlane(id) : setWorkPlane(id);
    return this.open(() => ask([plane, newSketch(), getSketchData(0)]), obj3d);
  }

  /** Opens the sketch of a feature again. */
  editSketch(featureId: number): Promise<void> {
    return this.open(async () => {
      if (!(await ask(SketchCommands.initSketch(featureId)))) return false;
      featureManager.featureInEdit = featureManager.getFeature(featureId) ?? null;
      return ask([SketchCommands.getSketchData(0)]);
    });
  }

  /** The kernel opens one sketch at a time. */
  private async open(request: () => Promise<boolean>, base?: Object3D | null): Promise<void> {
    if (this.state.isOpening) return;
    // Nobody can draw where somebody else turns the model.
    following.stop();
    const isWanted = runningCommand.watch();
    this.set({ isOpening: true });
    const isOpen = await request();
    this.set({ isOpening: false });
    if (isOpen && !isWanted()) return this.giveUp();
    if (!isOpen) return leaveFeatureEdit();
    sketchHistory.begin();
    this.initSketchOption();
    this.isOwn = true;
    lookAtSketch(base);
  }

  /** The user does something else by now, but the kernel has a sketch open for him. */
  private async giveUp(): Promise<void> {
    const commands = exitCommands();
    sketchManager.dispose();
    leaveFeatureEdit();
    const { outcome, reply } = await kernel.ask('leaveSketch', commands);
    if (outcome === 'accepted') ModelDataParser.parseModelData(reply);
    else if (reply && (await ask([SketchCommands.getSketchData(0)]))) this.initSketchOption();
  }

  /** Enters sketch mode for a sketch that the kernel has opened. */
  initSketchOption(): void {
    if (sketchMode.active) return;
    // From here on the end of a tool no longer ends the edit of the feature, which is this sketch.
    sketchMode.enter();
    sketchMarks.reset();
    this.axes = new SketchAxes();
    this.life.add(() => this.axes?.dispose());
    this.life.add(announce());
    this.life.add(hideOrigin());
    selectionManager.clearSelections();
    mbdManager.removeDriveDimObjs();
    this.endEditing = this.life.add(selectInSketch());
    this.life.add(forgetCandidates);
    // A co-editor may end the sketch while the user types.
    this.life.add(() => valueEntry.close());
    toolbarController.sketchOpened();
    scene?.updateMatrixWorld();
    scene?.render();
  }

  /** The user goes on where he was when he left. */
  returnToSketch(): void {
    this.initSketchOption();
    toolbarController.sketchReopened();
  }

  get isReturning(): boolean {
    return sketchQueue.isRedoNext;
  }

  // ------------------------------------------- the way out

  /**
   * Leaves through the kernel, which may refuse: then the user stays and reads why. So he does when he isn't sure once all
   * before it is answered.
   */
  sketchOK(isSure = () => true): Promise<void> {
    if (!hubConnection.clientAvailable()) this.exitSketchOption();
    if (!sketchMode.active) return Promise.resolve();
    this.exit ??= this.leave(isSure).finally(() => {
      this.exit = undefined;
    });
    return this.exit;
  }

  private async leave(isSure: () => boolean): Promise<void> {
    this.set({ isLeaving: true });
    // A change of the drawing would come too late from now on, so a drag turns the model. What the user selects now, he
    // means for afterwards.
    this.endEditing();
    selectionManager.clearSelections();
    runningCommand.conclude();
    // A document that closes leaves its sketch by itself.
    const isOpen = watchDocument();
    await sketchQueue.inTurn(async () => {
      if (isOpen()) await this.askToLeave(isSure);
    });
  }

  private async askToLeave(isSure: () => boolean): Promise<void> {
    if (!sketchMode.active) return;
    if (!isSure()) return this.stay();
    const { outcome, reply } = await kernel.ask('leaveSketch', exitCommands(), () => sketchMode.active);
    if (!sketchMode.active) return;
    if (outcome === 'accepted' && !ModelDataReader.getSketchWorkState(reply)) {
      sketchHistory.close();
      this.exitSketchOption();
      ModelDataParser.parseModelData(reply);
      goOnWith(reply);
    } else {
      this.stay();
      if (reply) this.leaveIfLost();
    }
  }

  private stay(): void {
    this.set({ isLeaving: false });
    this.endEditing = this.life.add(selectInSketch());
  }

  /** A co-editor may have finished the same sketch, or another one in its place. The kernel then has none open. */
  async leaveIfLost(): Promise<void> {
    if (!sketchMode.active) return;
    const answerTo = (question: KernelCommand) => kernel.ask('aside', [question], () => sketchMode.active);
    const sketch = await answerTo(SketchCommands.getSketchData(2));
    if (sketch.outcome === 'accepted') ModelDataParser.parseModelData(sketch.reply);
    if (isSketching(sketch)) return;
    // A refusal may only mean that the kernel is busy. Where the origin lies it tells with and without a sketch, so an
    // answer to that question shows whether one is open.
    const answer = await answerTo(KernelCommands.getMeasureInfo([0]));
    if (answer.outcome !== 'accepted' || isSketching(answer)) return;
    const { isOwn } = this;
    sketchHistory.close();
    this.exitSketchOption();
    // Only a user who has opened the sketch himself is told that it has ended.
    if (isOwn) eventBus.emit('showRefreshTip', '协同人员已结束此草图');
  }

  /** The document closes: nobody waits for an answer. */
  abandon(): void {
    sketchQueue.close();
    if (!sketchMode.active) return;
    kernel.ask('leaveSketch', exitCommands());
    this.exitSketchOption();
  }

  /** Leaves sketch mode on this device alone. */
  exitSketchOption(): void {
    if (!sketchMode.active) return;
    toolbarController.sketchClosed();
    this.life.end();
    if (!this.state.isLeaving) selectionManager.clearSelections();
    this.set({ isLeaving: false });
    this.isOwn = false;
    sketchMarks.reset();
    sketchMode.leave();
    viewEffectManager.clearHighlights();
    sketchManager.dispose();
    leaveFeatureEdit();
    scene?.updateMatrixWorld();
    scene?.render();
  }

  // ------------------------------------------- what shows meanwhile

  /** Twelve numbers: x axis, y axis, normal, origin. */
  setMatrix(numbers: Iterable<number>): void {
    sketchManager.setMatrix(numbers);
    sketchManager.updateGeoPlane();
    this.axes?.place();
  }

  toggleCmd(name: string): void {
    if (name === 'showConstraint') sketchMarks.toggle('isShowConstraint');
    if (name === 'showDimension') sketchMarks.toggle('isShowDimension');
  }
}

/** Tells whether the kernel works on a sketch now. */
const isSketching = ({ outcome, reply }: Answer) =>
  outcome === 'accepted' && Boolean(ModelDataReader.getSketchWorkState(reply));

const ask = async (commands: readonly KernelCommand[]) => isSketching(await kernel.ask('sketch', commands));

function exitCommands(): readonly KernelCommand[] {
  const { featureInEdit } = featureManager;
  return featureInEdit ? SketchCommands.editSketch(featureInEdit.id) : [SketchCommands.exitSketch()];
}

/** A sketch that was changed is likely to be used next, and so is one that the user has left for another tool. */
function goOnWith(reply: Message): void {
  const [changed] =
    ModelDataReader.getFeatureDatasObjArray(ModelDataReader.getData<'IncrementalData'>(reply)) ?? [];
  const [current] = ModelDataReader.getCurrentFeatureObjArray(reply) ?? [];
  const way = ModelDataReader.getOpt(changed);
  const tool = toolbarController.takePreCmd();
  // The user already goes on with something else.
  if (!tool && (runningCommand.state.tool || selectionManager.selectedElements.length > 0)) return;
  // An empty sketch is gone by now.
  if (current && changed && way !== 'Delete' && (tool || way === 'Edit')) {
    const id = ModelDataReader.getID(current) ?? 0;
    selectionManager.addMultipleSelectElements(elementManager.getElementsByFeature({ id }));
  }
  tool?.handleClick();
  scene?.render();
}

/** Co-editors see that this user sketches until the result is called. */
function announce(): () => void {
  const feature = featureManager.featureInEdit;
  const place = openPlace();
  const tell = (type: SyncOperationType) =>
    feature
      ? syncHub.syncFeature(feature.id, type, -1, place)
      : syncHub.syncCommand('CmdSketch', type, place);
  tell(SyncOperationType.START);
  return () => tell(SyncOperationType.STOP);
}

/** The sketch shows an origin of its own. */
function hideOrigin(): () => void {
  const origin = elementManager.getElement(0);
  origin?.setVisible(false);
  return () => origin?.setVisible(true);
}

export const sketchService = new SketchService();
