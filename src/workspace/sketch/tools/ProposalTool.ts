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

export abstract class ProposalTool<Size = unknown> extends ElementTool {
  protected override readonly touches: Touches = { types: [ElementType.CURVE] };
  /** What the user drags or types. */
  protected size?: Size;
  /** The last one that the kernel could show for these picks. One that it refuses gives way to it. */
  protected good?: Size;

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
    const { good } = this;
    const command = this.propose('create', picks);
    if (!command) return;
    this.create(command, this.kept(picks), before => {
      this.select(before);
      if (good !== undefined) this.size = good;
      this.show();
    });
  }

  protected override changed(): void {
    this.good = undefined;
  }

  protected override picked(): void {
    this.show();
  }

  /** A pick with which nothing can be made isn't one. */
  protected override refused(): void {
    if (this.good === undefined) this.choose(this.state.picks.slice(0, -1));
    else this.size = this.good;
  }

  protected show(): void {
    const { size } = this;
    const command = this.propose('preview', this.state.picks);
    if (command)
      this.kernelPreview.ask([command], () => {
        this.good = size;
      });
    else this.kernelPreview.drop();
  }
}

/** What a size is before the user chooses one. */
export const first = 10;

/** Has one size, with an arrow to drag it and a number to type it. */
export abstract class SizedTool extends ProposalTool<TypedValue> {
  protected override size: TypedValue = typed(first);
  private handle?: DistanceHandle;
  private endHandle: End = () => {};

  protected abstract handleFor(options: Pick<ValueOptions, 'onChange' | 'onTyped'>): DistanceHandle;
  protected abstract placeOf(
    origin: Vector3,
    direction: Vector3,
    value: number,
  ): Pick<DistancePlace, 'origin' | 'direction' | 'travel'>;

  /** Each proposal has a handle of its own. */
  protected override changed(): void {
    super.changed();
    this.endHandle();
    this.handle = undefined;
  }

  protected override refused(): void {
    const { handle, size, state } = this;
    if (handle || state.picks.length > 1 || size.variableValue === first) {
      super.refused();
      handle?.refuse();
      this.told();
    } else {
      // The size of the last proposal is too much for this one.
      this.size = typed(first);
      this.show();
    }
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
    if (isNew) this.size = this.good = typed(value);
  }

  /** A size of nothing can't be finished: the prompt follows the picks. */
  private told(): void {
    this.set({ picks: this.state.picks });
  }

  private newHandle(): DistanceHandle {
    const handle = this.handleFor({
      onChange: value => {
        this.size = typed(value);
        this.show();
        this.told();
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
