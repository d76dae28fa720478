// What commands need of the rooms above. `joinRooms.ts` hands it in.
import type { ReactElement } from 'react';
import type { FeatureId } from '../scene/types.ts';

export interface CommandServices {
  /** By the name of the tool: begins its command and gives its panel. */
  panels: Readonly<Record<string, () => ReactElement>>;
  sketchService: {
    /** Opens the sketch of a feature again. */
    editSketch(featureId: FeatureId): void;
    /** Set while the kernel hasn't answered whether the user may leave the sketch. */
    exit?: Promise<void> | undefined;
    /** Leaves the sketch through the kernel, which may refuse, if the user is sure once all before it is answered. */
    sketchOK(isSure?: () => boolean): void;
    /** Leaves a sketch that the kernel no longer has open. */
    leaveIfLost(): void;
    /** Flips a display by its name: "showConstraint" or "showDimension". */
    toggleCmd(name: string): void;
  };
  /** Takes back the last change or makes it again, once all is made that the user has done in a sketch before. */
  sketchQueue: Record<'undo' | 'redo', () => void>;
  /** Takes a step of the kernel back or makes it again, at once. It may lead into a sketch. */
  goStep(way: 'undo' | 'redo'): Promise<unknown>;
}

export let commandServices: CommandServices;

export function joinCommands(services: CommandServices): void {
  commandServices = services;
}
