// Corners cut off by a line. The sizes stand beside it, and each can be typed.

import { Vector3 } from 'three';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { valueEntry } from '../../commands/panel/valueEntry.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { scene } from '../../scene/currentScene.ts';
import { toXoy } from '../../scene/sketchPlane/frame.ts';
import { pixelSize } from '../../scene/viewportLayout.ts';
import { SketchCommands, type Step, type TypedValue, typed } from '../kernel/SketchCommands.ts';
import type { Size } from '../labels/Measure.ts';
import { ValueLabels } from '../labels/ValueLabels.ts';
import type { Picked } from './ElementTool.ts';
import { type Picks, ProposalTool } from './ProposalTool.ts';

/** By the kernel's names for them. */
const looks = {
  distance1: { title: '距离1', unit: 'mm' },
  distance2: { title: '距离2', unit: 'mm' },
  angle: { title: '角度', unit: '°' },
} as const;
type Name = keyof typeof looks;
type Sizes = Record<Name, TypedValue>;

const atStart: Sizes = { distance1: typed(10), distance2: typed(10), angle: typed(45) };

/** Pixels from a small chamfer to its sizes: each stands on its side of the corner, where a finger can tell them apart. */
const aside = 60;

const isName = (name: string | undefined): name is Name => name !== undefined && name in looks;

const chamfer = (second: 'distance' | 'angle') =>
  class extends ProposalTool<Sizes> {
    protected readonly steps = ['选择倒角的第一条边', '选择倒角的第二条边', '点数值可修改'];
    protected override size = atStart;
    private readonly labels = new ValueLabels();

    override begin() {
      runningCommand.whileRunning(() => this.labels.clear());
      super.begin();
    }

    protected override changed() {
      super.changed();
      this.size = atStart;
      this.labels.clear();
    }
    protected override refusal(_pick: Picked, ...before: Picks) {
      return before.length < 2 ? undefined : '';
    }
    protected propose(step: Step, [first, other]: Picks) {
      const { distance1, distance2, angle } = this.size;
      const size = second === 'angle' ? { angle } : { distance: distance2 };
      return first && other && SketchCommands.chamferCurve(step, [first, other], distance1, size);
    }

    protected override previewed(reply: Message) {
      const preview = ModelDataReader.getData<'SerializePreviewData'>(reply);
      const handles = ModelDataReader.getHandleDataObjArray(preview) ?? [];
      const shift = scene ? aside * pixelSize(scene.camera) : 0;
      const sizes = handles.flatMap((handle, i): (Size & { name: Name })[] => {
        const name = ModelDataReader.getRefParam(handle);
        const dimension = ModelDataReader.getDimensionData(handle);
        if (!isName(name) || !dimension) return [];
        const at = toXoy(new Vector3(...(ModelDataReader.getPositionTriple(dimension) ?? [])));
        const along = toXoy(this.state.picks[i]?.point ?? at).sub(at);
        at.add(along.setLength(shift));
        return [{ name, ...looks[name], value: ModelDataReader.getValue(dimension) ?? 0, at }];
      });
      this.labels.show(sizes, ({ name, ...size }, label) =>
        valueEntry.ask({
          ...size,
          label,
          accept: (value, variable) => {
            this.size = { ...this.size, [name]: typed(value, variable) };
            this.show();
          },
        }),
      );
    }
  };

export const chamferTools = { ChamferDD2d: chamfer('distance'), ChamferDA2d: chamfer('angle') };
