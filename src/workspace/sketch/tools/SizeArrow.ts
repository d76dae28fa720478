// The size of a proposal as an arrow that the user drags, and a number that he types.
import { Vector3 } from 'three';
import { ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { addHandle } from '../../commands/addHandle.ts';
import type { DistanceHandle, DistancePlace } from '../../handles/DistanceHandle.ts';
import { HandleFactory } from '../../handles/HandleFactory.ts';
import { placeOf } from '../../handles/placeOf.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { End } from '../../scene/workspaceLife.ts';
import { type TypedValue, typed } from '../kernel/SketchCommands.ts';
import type { Picks } from '../pointer/Picked.ts';
import type { Preview, SizeControl, Sizing } from './proposalTool.ts';

interface Look {
  kind: 'radius' | 'offset';
  title: string;
  /** Where the arrow stands for what the kernel tells of the preview. */
  place(
    origin: Vector3,
    direction: Vector3,
    value: number,
    picks: Picks,
  ): Pick<DistancePlace, 'origin' | 'direction' | 'travel'>;
}

export class SizeArrow implements SizeControl<TypedValue> {
  private readonly sizing: Sizing<TypedValue>;
  private readonly look: Look;
  private handle?: DistanceHandle;
  private endHandle: End = () => {};

  constructor(sizing: Sizing<TypedValue>, look: Look) {
    this.sizing = sizing;
    this.look = look;
  }

  show(preview: Preview, asked: TypedValue, picks: Picks): TypedValue {
    const [data] = ModelDataReader.getHandleDataObjArray(preview) ?? [];
    const told = placeOf.drag(data);
    if (!told) return asked;
    const { origin, direction, value } = told;
    this.handle ??= this.open();
    const { MaxRadius } = ModelDataReader.getParamData(preview) ?? {};
    if (typeof MaxRadius === 'number') this.handle.setBoundary({ max: MaxRadius });
    const normal = new Vector3(0, 0, 1).transformDirection(sketchManager.matrix);
    this.handle.place({ ...this.look.place(origin, direction, value, picks), normal, value });
    return typed(value);
  }

  refuse(): void {
    this.handle?.refuse();
  }

  reverse(): void {
    this.handle?.reverseDirection();
  }

  /** Each proposal has a handle of its own. */
  hide(): void {
    this.endHandle();
    this.handle = undefined;
  }

  private open(): DistanceHandle {
    const { kind, title } = this.look;
    const handle = HandleFactory[kind]({
      title,
      onChange: value => this.sizing.change(() => typed(value)),
      onTyped: (value, variable) => this.sizing.settle(typed(value, variable), typed(value)),
    });
    this.endHandle = addHandle(handle);
    handle.setVisible(true);
    return handle;
  }
}
