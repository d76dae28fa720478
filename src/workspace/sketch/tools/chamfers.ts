// Corners cut off by a line. The sizes stand beside it, and each can be typed.
import { Vector3 } from 'three';
import { say } from '../../../common/notice.ts';
import { ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { refusalOf } from '../../commands/panel/bounds.ts';
import { shown as rounded, valueEntry } from '../../commands/panel/valueEntry.ts';
import { textOf } from '../../commands/texts/textOf.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType } from '../../scene/enums.ts';
import type { GestureEvent } from '../../scene/gestures/GestureTaker.ts';
import { toXoy } from '../../scene/sketchPlane/frame.ts';
import { pixelSize } from '../../scene/viewportLayout.ts';
import { SketchCommands, type TypedValue, typed } from '../kernel/SketchCommands.ts';
import type { Size } from '../labels/Measure.ts';
import { ValueLabels } from '../labels/ValueLabels.ts';
import type { Picks } from '../pointer/Picked.ts';
import { spotAt } from '../pointer/Spot.ts';
import { type Preview, proposalTool, type SizeControl, type Sizing } from './proposalTool.ts';

/** By the kernel's names for them. */
const looks = {
  distance1: { title: '距离1', unit: 'mm' },
  distance2: { title: '距离2', unit: 'mm' },
  angle: { title: '角度', unit: '°' },
} as const;
/** Under these names a preview tells what each has to stay below. */
const limits = { distance1: 'MaxDistance1', distance2: 'MaxDistance2', angle: 'MaxAngle' } as const;
type Name = keyof typeof looks;
type Sizes = Record<Name, TypedValue> & {
  /** The numbers that the user has chosen. Of a formula it is the result. */
  chosen: Partial<Record<Name, number>>;
};

const isName = (name: string | undefined): name is Name => name !== undefined && name in looks;

/** Pixels from a small chamfer to its sizes: each stands on its side of the corner, where a finger can tell them apart. */
const aside = 60;

class ChamferLabels implements SizeControl<Sizes> {
  private readonly sizing: Sizing<Sizes>;
  private readonly labels = new ValueLabels();
  /** How far they stand from the chamfer. While the user types, the keyboard makes the view's pixels larger. */
  private gap?: number;

  constructor(sizing: Sizing<Sizes>) {
    this.sizing = sizing;
  }

  show(preview: Preview, asked: Sizes, picks: Picks): Sizes {
    const handles = ModelDataReader.getHandleDataObjArray(preview) ?? [];
    const gap = this.gap ?? (scene ? aside * pixelSize(scene.camera) : 0);
    this.gap = gap;
    const shown = handles.flatMap((handle, i): (Size & { name: Name })[] => {
      const name = ModelDataReader.getRefParam(handle);
      const dimension = ModelDataReader.getDimensionData(handle);
      if (!isName(name) || !dimension) return [];
      const at = toXoy(new Vector3(...(ModelDataReader.getPositionTriple(dimension) ?? [])));
      const along = toXoy(picks[i]?.point ?? at).sub(at);
      at.add(along.setLength(gap));
      return [{ name, ...looks[name], value: ModelDataReader.getValue(dimension) ?? 0, at }];
    });
    const known = ModelDataReader.getParamData(preview) ?? {};
    const boundsOf = (name: Name) => ({
      max: rounded(Number(known[limits[name]] ?? Infinity)),
      maxClosed: false,
    });
    const made = { ...asked };
    for (const { name, value } of shown) {
      made[name] = { ...asked[name], variableValue: value };
      const chosen = asked.chosen[name];
      const refusal = chosen !== undefined && refusalOf(chosen, boundsOf(name));
      if (!refusal) continue;
      // What was typed for another line, or before the last size showed, may be too large here. The kernel has made it
      // smaller, and no formula gives it any more.
      say(refusal);
      made[name] = typed(value);
      made.chosen = { ...made.chosen, [name]: value };
    }
    const labelled = shown.map(size => ({ ...size, variable: made[size.name].variableName ?? '' }));
    this.labels.show(labelled, ({ name, ...size }, label) =>
      valueEntry.ask({
        ...size,
        ...boundsOf(name),
        label,
        accept: (value, variable) =>
          this.sizing.change(size => ({
            ...size,
            [name]: typed(value, variable),
            chosen: { ...size.chosen, [name]: value },
          })),
      }),
    );
    return made;
  }

  hide(): void {
    this.gap = undefined;
    this.labels.clear();
  }
}

const chamfer = (second: 'distance' | 'angle') =>
  class extends proposalTool<Sizes>({
    steps: ['选择倒角的第一条边', '选择倒角的第二条边', '点数值可修改'],
    most: 2,
    usualSize: { distance1: typed(10), distance2: typed(10), angle: typed(45), chosen: {} },
    propose(verb, [one, other], { distance1, distance2, angle }) {
      const size = second === 'angle' ? { angle } : { distance: distance2 };
      return one && other && SketchCommands.chamferCurve(verb, [one, other], distance1, size);
    },
    control: sizing => new ChamferLabels(sizing),
  }) {
    /** A tap on a dimension means that dimension. It doesn't end the tool. */
    protected override finishAt(event: GestureEvent) {
      const isDimension = spotAt(event, { types: [ElementType.DIMENSION], around: [] })?.element;
      if (isDimension) textOf('Sketch.warning7').then(say);
      else super.finishAt(event);
    }
  };

export const chamferTools = { ChamferDD2d: chamfer('distance'), ChamferDA2d: chamfer('angle') };
