// The commands of an open sketch, by their names.
import type { Command } from '../../commands/command.ts';
import { minus } from '../../geometry/flat.ts';
import { constraintCommands } from './constraintCommands.ts';
import { copyCommands } from './copies.ts';
import { chamferCommands } from './corners/chamfers.ts';
import { filletCommands } from './corners/fillets.ts';
import { cuttingCommands } from './cutting.ts';
import { deletingCommands } from './deleting.ts';
import { dimensionCommands } from './dimensionCommands.ts';
import { draggingCommands } from './dragging.ts';
import { drawingCommands } from './drawing.ts';
import { edgeCommands } from './edges.ts';
import { sessionCommands } from './enterAndLeave.ts';
import { checkForm } from './forms.ts';
import { offsetCommands } from './offsets.ts';
import { reader } from './openSketch.ts';
import { referenceCommands } from './referenceLines.ts';
import { splineCommands } from './splineCommands.ts';

/** A point or a direction that later commands of the same list name. */
const namedCommands: Record<string, Command> = {
  pointCoords: (run, { x, y, z, varRef }) => {
    run.points = { ...run.points, [varRef]: { x, y, z } };
  },
  direcitonTwoPnts: (run, { pnt1Ref, pnt2Ref, varRef }) => {
    const at = reader(run);
    run.directions = { ...run.directions, [varRef]: minus(at(pnt2Ref), at(pnt1Ref)) };
  },
};

const commands: Record<string, Command> = {
  ...sessionCommands,
  ...namedCommands,
  ...drawingCommands,
  ...splineCommands,
  ...constraintCommands,
  ...draggingCommands,
  ...deletingCommands,
  ...referenceCommands,
  ...dimensionCommands,
  ...copyCommands,
  ...offsetCommands,
  ...filletCommands,
  ...chamferCommands,
  ...cuttingCommands,
  ...edgeCommands,
};

export const sketchCommands: Record<string, Command> = Object.fromEntries(
  Object.entries(commands).map(([name, command]) => [
    name,
    (run, parameters) => {
      checkForm(name, parameters);
      command(run, parameters);
    },
  ]),
);
