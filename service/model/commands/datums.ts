// Datum planes, which stay where they were made, and measured dimensions; with what shows while they are set up.
import { definition } from '../geometry/standardPlanes.ts';
import {
  add,
  cross,
  dot,
  type Frame,
  minus,
  numbers,
  size,
  times,
  unit,
  type Vec3,
} from '../geometry/vector.ts';
import { EntityKind } from '../messages/kinds.ts';
import type { Plain } from '../messages/records.ts';
import { changeFeature, withFeature } from '../state/state.ts';
import { type Command, changing, type Parameters, Refusal, type Run } from './command.ts';
import { chosenPlane } from './planes.ts';

const { DATUMPLANE, DIMENSION } = EntityKind;

/** A plane at a distance from a face or another plane. */
function shifted(run: Run, { FaceId, Distance }: Parameters): Frame {
  if (!Number.isFinite(Distance)) throw new Refusal('距离无效');
  const frame = chosenPlane(run, FaceId);
  return { ...frame, origin: add(frame.origin, times(frame.z, Distance)) };
}

/** The distance between two picked points, with its lines in the plane that the two directions span. */
function dimension({ FirstPickPnt, SecondPickPnt, DimPosition }: Parameters): Plain<'ElementData'> {
  const [first, second, text] = [FirstPickPnt, SecondPickPnt, DimPosition].map(
    ({ x, y, z }): Vec3 => [x, y, z],
  );
  if (!first || !second || !text) throw new Refusal('请选择两个点');
  const along = unit(minus(second, first));
  const aside = minus(text, first);
  const up = unit(minus(aside, times(along, dot(aside, along))));
  return {
    ID: 0,
    T: DIMENSION,
    Visible: true,
    DimensionData: {
      Type: 'Diagonal',
      Value: size(minus(second, first)),
      Direction: along,
      Position: text,
      RefPlane: numbers({ x: along, y: up, z: cross(along, up), origin: first }),
      GeomPnts: [...first, ...first, ...second, ...second],
      Geometries: [
        { SnapType: 1, PickPnt: first },
        { SnapType: 1, PickPnt: second },
      ],
    },
  };
}

export const datumCommands: Record<string, Command> = {
  previewDatumPlane: (run, parameters) => {
    run.answer = {
      EntityType: DATUMPLANE,
      Mode: 'preview',
      Data: { kind: 'DatumPreviewData', DefData: definition(shifted(run, parameters)) },
    };
  },
  createDatumPlane: changing((state, parameters, run) => {
    const count = state.features.filter(({ type }) => type === 'DatumPlane').length - 2;
    const key = `plane${run.document.nextId()}`;
    const plane = shifted(run, parameters);
    const id = run.document.nextId();
    return withFeature(state, { id, key, type: 'DatumPlane', name: `基准面${count}`, plane });
  }, 'create'),
  editDatumPlane: changing(
    (state, parameters, run) => changeFeature(state, parameters.Hid, { plane: shifted(run, parameters) }),
    'edit',
  ),
  previewMeasuredDimension: (run, parameters) => {
    run.answer = {
      EntityType: DIMENSION,
      Mode: 'preview',
      Data: { kind: 'SketchPreviewData', PreviewData: [dimension(parameters)] },
    };
  },
};
