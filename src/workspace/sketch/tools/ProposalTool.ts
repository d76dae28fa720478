// Tools that show what they would make until the user is content: he picks more, drags or types a size, then ends it.
import { Vector3 } from 'three';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { addHandle } from '../../commands/addHandle.ts';
import type { DistanceHandle, DistancePlace } from '../../handles/DistanceHandle.ts';
import type { ValueOptions } from '../../handles/ValueHandle.ts';
import { ElementType } from '../../scene/enums.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { End } from '../../scene/workspaceLife.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { type Step, type TypedValue, typed } from '../kernel/SketchCommands.ts';
import type { Touches } from '../pointer/Spot.ts';
import { ElementTool, type Picked } from './ElementTool.ts';

export type Picks = readonly Picked[];

export abstract class ProposalTool extends ElementTool {
  protected override readonly touches: Touches = { types: [ElementType.CURVE] };

  /** Nothing while more picks are needed. */
  protected abstract propose(step: Step, picks: Picks): KernelCommand | undefined;
  protected commands(): undefined {}
  /** The picks that go on to hold when the others are done with. */
  protected kept(_picks: Picks): Picks {
    return [];
  }

  override begin(): void {
    this.takeSelection();
  }

  override get canFinish(): boolean {
    return this.propose('create', this.state.picks) !== undefined;
  }

  override finish(): void {
    const { picks } = this.state;
    const command = this.propose('create', picks);
    if (command) this.create(command, this.kept(picks));
  }

  protected override picked(): void {
    this.show();
  }

  /** A pick with which nothing can be made isn't one. A size that doesn't fit can be corrected. */
  protected override refused(): void {
    if (!this.isSized) this.choose(this.state.picks.slice(0, -1));
  }
  /** Sizes stand beside what was shown for these picks. */
  protected get isSized(): boolean {
    return false;
  }

  protected show(): void {
    const command = this.propose('preview', this.state.picks);
    if (command) this.askPreview([command]);
    else this.dropPreview();
  }
}

/** Has one size, with an arrow to drag it and a number to type it. */
export abstract class SizedTool extends ProposalTool {
  protected size: TypedValue = typed(10);
  private handle?: DistanceHandle;
  private endHandle: End = () => {};

  protected abstract handleFor(options: Pick<ValueOptions, 'onChange' | 'onTyped'>): DistanceHandle;
  protected abstract placeOf(
    origin: Vector3,
    direction: Vector3,
    value: number,
  ): Pick<DistancePlace, 'origin' | 'direction'>;

  /** Each proposal has a handle of its own. */
  protected override changed(): void {
    this.endHandle();
    this.handle = undefined;
  }

  protected override get isSized(): boolean {
    return this.handle !== undefined;
  }

  /** The size of the last proposal may be too much for this one. */
  protected override refused(): void {
    if (!this.isSized) this.size = typed(10);
    super.refused();
  }

  protected override previewed(reply: Message): void {
    const preview = ModelDataReader.getData<'SerializePreviewData'>(reply);
    const [data] = ModelDataReader.getHandleDataObjArray(preview) ?? [];
    const define = ModelDataReader.getDefineData<'DistanceHandleData'>(data);
    if (!define) return;
    const value = ModelDataReader.getLength(define) ?? 0;
    const origin = new Vector3(...(ModelDataReader.getOriginArray(define) ?? []));
    const direction = new Vector3(...(ModelDataReader.getDirectionArray(define) ?? []));
    const isNew = !this.handle;
    const handle = this.handle ?? this.newHandle();
    const { MaxRadius } = ModelDataReader.getParamData(preview) ?? {};
    if (typeof MaxRadius === 'number') handle.max = MaxRadius;
    const normal = new Vector3(0, 0, 1).transformDirection(sketchManager.matrix);
    handle.place({ ...this.placeOf(origin, direction, value), normal, value });
    // The kernel may begin with a smaller one: the first is nobody's choice.
    if (isNew) this.size = typed(value);
  }

  private newHandle(): DistanceHandle {
    const handle = this.handleFor({
      onChange: value => {
        this.size = typed(value);
        this.show();
        // A size of nothing can't be finished: the prompt follows the picks.
        this.set({ picks: this.state.picks });
      },
      onTyped: (value, variable) => {
        this.size = typed(value, variable);
        this.finish();
      },
    });
    this.handle = handle;
    this.endHandle = addHandle(handle);
    handle.setVisible(true);
    return handle;
  }
}
