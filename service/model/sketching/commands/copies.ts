// Mirrors curves, or copies them to another place.
import { type Command, type Parameters, Refusal, type Run } from '../../commands/command.ts';
import { add, minus } from '../../geometry/flat.ts';
import { carried, type Shape } from '../../sketchShapes/shapes.ts';
import { Snap } from '../../sketchShapes/spots.ts';
import { renumbered, type SketchCurve } from '../../state/sketch.ts';
import { Kind, mirrorAt } from '../solving/constraints.ts';
import { settled } from '../solving/settle.ts';
import type { Bond } from './Bond.ts';
import { joints } from './joints.ts';
import { curveIn, type Drawing, draw, openSketchOf, put, reader } from './openSketch.ts';
import { curvePreview } from './previews.ts';
import { inherited } from './remaining/withoutSource.ts';

function mirrored(run: Run, { EdgeIds, AxisId }: Parameters): Drawing {
  const { sketch } = openSketchOf(run);
  const axis = curveIn(sketch, AxisId);
  if (axis.kind !== 'line') throw new Refusal('请选择直线作为镜像轴');
  const sources: SketchCurve[] = EdgeIds.map((id: number) => curveIn(sketch, id));
  const shapes = sources.map(source => carried<Shape>(source, mirrorAt(axis), true));
  const symmetries = sources.map(({ id }, i) => ({
    type: Kind.SYMMETRY,
    leads: true,
    picks: [AxisId, id, -1 - i].map(pick => ({ id: pick, snap: Snap.ALL })),
  }));
  return {
    shapes,
    mirrors: sources,
    bonds: [...symmetries, ...sources.flatMap((source, i) => joinedAtAxis(source, shapes[i], i))],
  };
}

/** Halves that meet on the axis stay together when that is deleted. */
function joinedAtAxis(source: SketchCurve, image: Shape | undefined, i: number): Bond[] {
  const meeting = image ? joints([source, image]).filter(({ type }) => type === Kind.COINCIDENCE) : [];
  const idOf = (id: number) => (id === -1 ? source.id : -1 - i);
  return meeting.map(bond => ({ ...bond, picks: bond.picks.map(pick => ({ ...pick, id: idOf(pick.id) })) }));
}

export const copyCommands: Record<string, Command> = {
  mirror2d: (run, parameters) => draw(run, mirrored(run, parameters)),
  previewMirror2d: curvePreview((run, parameters) => mirrored(run, parameters).shapes),
  /** What binds the curves to each other is copied with them. */
  createTransformEntity2d: (run, { EntityIds, StartPnt, EndPnt }) => {
    const at = reader(run);
    const { sketch } = openSketchOf(run);
    const shift = minus(at(EndPnt), at(StartPnt));
    const picked: SketchCurve[] = EntityIds.map((id: number) => curveIn(sketch, id));
    // What was drawn later is younger among the copies, too.
    const curves = sketch.curves.filter(curve => picked.includes(curve));
    const constraints = sketch.constraints.filter(({ on }) =>
      on.every(({ id, outside }) => !outside && EntityIds.includes(id)),
    );
    const ids = new Map<number, number>();
    const own = inherited(run, sketch, { curves, constraints });
    const copy = renumbered({ ...sketch, curves, constraints: [...constraints, ...own] }, id => {
      const known = ids.get(id) ?? run.document.nextId();
      ids.set(id, known);
      return known;
    });
    const moved = copy.curves.map(curve => carried(curve, point => add(point, shift)));
    put(run, settled({ ...sketch, curves: [...sketch.curves, ...moved] }, copy.constraints));
  },
};
