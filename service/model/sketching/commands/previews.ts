// What a command would make, drawn beside the sketch until the user decides.
import { type Command, type Parameters, Refusal, type Run } from '../../commands/command.ts';
import { EntityKind } from '../../messages/kinds.ts';
import type { Plain, PlainMessage } from '../../messages/records.ts';
import type { Shape } from '../../sketchShapes/shapes.ts';
import { curveElement } from '../elements.ts';
import { openSketchOf } from './openSketch.ts';

/** Clients tell a preview that failed by this status. */
function previewing(run: Run, Mode: string, dataOf: () => PlainMessage['Data']): void {
  try {
    run.answer = { EntityType: EntityKind.SKETCH, Mode, SketchWorkState: true, Data: dataOf() };
  } catch (error) {
    throw error instanceof Refusal ? new Refusal(error.message, -1) : error;
  }
}

export const curvePreview =
  (shapesOf: (run: Run, parameters: Parameters) => readonly Shape[]): Command =>
  (run, parameters) =>
    previewing(run, 'previewCurve', () => {
      const { frame } = openSketchOf(run).sketch;
      const shapes = shapesOf(run, parameters);
      return {
        kind: 'SketchPreviewData',
        PreviewData: shapes.map(shape => curveElement({ ...shape, id: 0 }, frame)),
      };
    });

export const dimensionPreview =
  (dimensionOf: (run: Run, parameters: Parameters) => Plain<'DimensionDataMessage'>): Command =>
  (run, parameters) =>
    previewing(run, 'preview', () => ({
      kind: 'SketchPreviewData',
      PreviewData: [
        { T: EntityKind.SKETCH_DIMENSION, Visible: true, DimensionData: dimensionOf(run, parameters) },
      ],
    }));

type Handles = Pick<Plain<'SerializePreviewData'>, 'HandleData' | 'ParamData'>;

/** Curves with the handles by which the user sizes them. */
export const handlePreview =
  (previewOf: (run: Run, parameters: Parameters) => Handles & { shapes: readonly Shape[] }): Command =>
  (run, parameters) =>
    previewing(run, 'preview', () => {
      const { frame } = openSketchOf(run).sketch;
      const { shapes, ...handles } = previewOf(run, parameters);
      const drawn = shapes.flatMap(shape => curveElement({ ...shape, id: 0 }, frame).D ?? []);
      const D = drawn.map(({ T, V, I }) => ({ T, V, I }));
      return { kind: 'SerializePreviewData', PreviewData: [{ T: EntityKind.CURVE, D }], ...handles };
    });
