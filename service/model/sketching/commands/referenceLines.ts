// Lines that only help to draw: nothing is filled or built from them.
import type { Command } from '../../commands/command.ts';
import { curveIn, openSketchOf, put } from './openSketch.ts';

export const referenceCommands: Record<string, Command> = {
  toggleReference: (run, { CurveId }) => {
    const { sketch } = openSketchOf(run);
    const curve = curveIn(sketch, CurveId);
    const toggled = { ...curve, reference: !curve.reference };
    put(run, { ...sketch, curves: sketch.curves.map(other => (other === curve ? toggled : other)) });
  },
};
