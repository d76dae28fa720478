import { Matrix4, Vector3 } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { say } from '../../../common/notice.ts';
import { watch } from '../../../common/watch.ts';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { addHandle } from '../../commands/addHandle.ts';
import { changeFeature } from '../../commands/changeDocument.ts';
import { makeElementInfo } from '../../commands/elementInfo/elementInfoBuilder.ts';
import { PickSlots } from '../../commands/picks/PickSlots.ts';
import { dropPreview, previewChange } from '../../commands/previewChange.ts';
import { type Moment, runningCommand } from '../../commands/runningCommand.ts';
import { HandleFactory } from '../../handles/HandleFactory.ts';
import { isInView, pointInView } from '../../handles/screenWays.ts';
import type { Way } from '../../handles/TransformHandle.ts';
import type { FaceElement } from '../../model/elements/FaceElement.ts';
import { featureManager } from '../../model/features/featureManager.ts';
import { ElementType } from '../../scene/enums.ts';
import { placementMatrix } from '../../scene/placement.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import type { ElementId } from '../../scene/types.ts';
import { kernel } from '../../session/hub/kernel.ts';
import { MoveFaceCommands } from './MoveFaceCommands.ts';
import {
  anglesOf,
  fieldsOf,
  isSameMove,
  isValid,
  type Movement,
  movementOf,
  noMove,
  transformOf,
  turnOf,
  vectorOf,
} from './movement.ts';

interface State extends Movement {
  /** The kernel can't move these faces like this. */
  isRefused: boolean;
  /** The kernel is asked what the edited feature was made of. Nothing can be changed before. */
  isOpening: boolean;
}

/** Moves and turns faces of a part. The fields hold the movement: preview, handle and result follow them. */
export class MoveFace extends LiveState<State> {
  readonly picks = new PickSlots({
    moveFaces: {
      title: '移动的面',
      maxCount: 99,
      pickPriority: [ElementType.FACE],
      filterRules: [makeElementInfo],
    },
  });
  private readonly handle = HandleFactory.moveFace((frame, way) => this.drag(frame, way));
  readonly edited = featureManager.featureInEdit;
  /** Before the user has changed anything. */
  private start: Movement = noMove;
  /** What the handle shows. It waits while a field holds something that is no number. */
  private shown: Movement = noMove;
  /** The last movement that the kernel could make of these faces. It comes back when the kernel refuses another one. */
  private good?: Movement;
  /** The middle of the first face. */
  private middle = new Vector3();
  /** Where the handle stands as long as the faces haven't moved. */
  private base = new Vector3();

  constructor() {
    super({ ...noMove, isRefused: false, isOpening: featureManager.featureInEdit !== null });
    runningCommand.announce();
    runningCommand.handOver({ takeBack: () => this.takeBack(), moment: () => this.moment() });
    addHandle(this.handle);
    runningCommand.whileRunning(this.picks.subscribe(() => this.facesChanged()));
    runningCommand.whileRunning(eventBus.on('modelChanged', () => this.endIfGone()));
    // Whoever follows this user sees the kernel's answers, too.
    runningCommand.whileRunning(eventBus.on('startFollowing', () => this.isComplete && this.change({})));
    if (this.edited) this.open(this.edited.id);
    else this.picks.takeSelection();
  }

  get isComplete(): boolean {
    return this.faces.length > 0 && isValid(this.state) && !this.state.isRefused;
  }

  change(movement: Partial<State>): void {
    this.put({ ...movement, isRefused: false });
    if (!this.isComplete) return;
    const asked = this.state;
    const isStillMeant = watch(() => this.state);
    const areSameFaces = watch(() => this.picks.state.picked);
    previewChange(this.preview(), isAccepted => {
      if (isAccepted && areSameFaces()) this.good = asked;
      // A refusal takes back only what it is about.
      else if (isStillMeant() && areSameFaces()) this.refused();
    });
  }

  private put(movement: Partial<State>): void {
    this.set(movement);
    if (isValid(this.state)) this.shown = this.state;
    this.handle.place(this.frameOf(this.shown));
    this.handle.setVisible(this.faces.length > 0);
  }

  /** The faces either move or turn. The handle stays under the finger that goes from the one to the other. */
  private drag(frame: Matrix4, way: Way): void {
    const place = new Vector3().setFromMatrixPosition(frame);
    const { turning, angles, offsets, origin } = this.shown;
    if (way === 'turn') {
      const before = turning ? angles : noMove.angles;
      this.change({ turning: true, angles: anglesOf(frame, before), origin: fieldsOf(place) });
    } else {
      if (turning) this.base = vectorOf(origin).sub(vectorOf(offsets));
      this.change({ turning: false, offsets: fieldsOf(place.sub(this.base)) });
    }
  }

  private frameOf(movement: Movement): Matrix4 {
    const { turning, offsets, origin } = movement;
    const place = turning ? vectorOf(origin) : vectorOf(offsets).add(this.base);
    return new Matrix4().compose(place, turnOf(movement), new Vector3(1, 1, 1));
  }

  private refused(): void {
    const { good, state } = this;
    this.handle.refuse();
    // What still shows was made of other faces, or of the body as it was.
    if (!good) dropPreview();
    const hasStayed = good && isSameMove(good, noMove);
    // The user goes on turning from 0. Otherwise the fields of the other way would come up under his finger.
    this.put(good ? { ...good, turning: hasStayed ? state.turning : good.turning } : { isRefused: true });
  }

  private get isMoved(): boolean {
    return !isSameMove(this.state, this.start);
  }

  confirm(): void {
    // A feature that moves nothing would only fill the list and the history.
    if (!this.edited && !this.isMoved) return;
    const transform = transformOf(this.state);
    const { createMoveFace, editMoveFace } = MoveFaceCommands;
    const commands = this.edited
      ? editMoveFace(this.edited, this.faces, transform)
      : createMoveFace(this.faces, transform);
    changeFeature(commands, '移动面');
  }

  /** Undo takes the movement back, then face by face, before it reaches for the document. */
  private takeBack(): boolean {
    const { start, picks } = this;
    const last = picks.state.picked.moveFaces.at(-1);
    if (this.isMoved) this.change(this.edited ? start : { offsets: noMove.offsets, angles: noMove.angles });
    else if (last && !this.edited) picks.remove('moveFaces', last);
    else return false;
    return true;
  }

  private moment(): Moment {
    const { turning, offsets, angles, origin } = this.state;
    const { picked } = this.picks.state;
    const restore = () => {
      this.picks.restore(picked);
      this.change({ turning, offsets, angles, origin });
    };
    return { marks: [String(this.faces), turning, String(offsets), String(angles)], restore };
  }

  private get faces() {
    return this.picks.state.picked.moveFaces.map(({ id }) => id);
  }

  private preview() {
    return MoveFaceCommands.previewMoveFace(this.edited?.id ?? 0, this.faces, transformOf(this.state));
  }

  private facesChanged(): void {
    const [first] = this.faces;
    const middle = centerOf(first);
    const isElsewhere = !middle.equals(this.middle);
    this.middle = middle.clone();
    this.good = undefined;
    if (first === undefined) dropPreview();
    // When the user looks closely, the middle of a large face can lie outside the view, and the handle with it.
    const place = isInView(middle) ? middle : (this.picks.touched ?? seenPointOf(first) ?? middle);
    if (isElsewhere) {
      // A co-editor may move it: under a finger that goes on, it would jump back to where it was.
      this.handle.lost();
      this.base = place.clone();
    }
    this.change(isElsewhere ? { origin: fieldsOf(place) } : {});
  }

  /** A co-editor may take away the feature that is edited. */
  private endIfGone(): void {
    if (!this.edited || featureManager.getFeature(this.edited.id)) return;
    runningCommand.end();
    say('正在编辑的特征已被删除');
  }

  /** The kernel tells what an edited feature was made of. */
  private async open(feature: number): Promise<void> {
    const isWanted = runningCommand.watch();
    this.picks.lock('moveFaces');
    const question = MoveFaceCommands.initMoveFace(feature);
    const { outcome, reply } = await kernel.ask('parameters', question, isWanted);
    if (outcome === 'accepted') {
      this.picks.lock('moveFaces', false);
      this.set({ isOpening: false });
      this.take(reply);
    } else if (isWanted()) runningCommand.end();
  }

  private take(reply: Message): void {
    const { MoveFaces: faces, TransformMatrix: transform } =
      ModelDataReader.getParamData(ModelDataReader.getData<'InitCmdData'>(reply)) ?? {};
    if (!isList(faces) || !isList(transform)) return;
    this.picks.fill(
      'moveFaces',
      faces.flatMap(id => elementManager.getElement(id) ?? []),
    );
    const movement = movementOf(placementMatrix(transform), centerOf(faces[0]));
    this.start = movement;
    this.change(movement);
  }
}

const isList = (value: unknown): value is number[] => Array.isArray(value);

const faceOf = (id: ElementId | undefined) => elementManager.getElement(id ?? '') as FaceElement | undefined;

function seenPointOf(id: ElementId | undefined): Vector3 | undefined {
  const object = faceOf(id)?.obj3d;
  return object ? pointInView(object) : undefined;
}

function centerOf(id: ElementId | undefined): Vector3 {
  const geometry = faceOf(id)?.patches[0]?.geometry;
  if (geometry && !geometry.boundingSphere) geometry.computeBoundingSphere();
  return geometry?.boundingSphere?.center ?? new Vector3();
}
