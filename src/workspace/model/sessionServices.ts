// What the model's messages set off in the rooms above: the sketch session, the document variables, the follower of
// a co-editor. `joinRooms.ts` hands them in.
import type { Node } from '../../modeldata/reader/ModelDataReader.ts';
import type { DocType } from '../scene/enums.ts';

export interface SessionServices {
  sketchService: {
    initSketchOption(): void;
    /** Undo or redo has led back into a sketch. */
    returnToSketch(): void;
    /** An undo leads out of the sketch, and the redo that leads back in is on its way. */
    readonly isReturning: boolean;
    exitSketchOption(): void;
    /** Places the sketch plane. Twelve numbers: x axis, y axis, normal, origin. */
    setMatrix(matrix: ArrayLike<number> & Iterable<number>): void;
  };
  variableManager: {
    createVariable(data: Node<'VariableData'>): void;
    updateVariable(data: Node<'VariableData'>): void;
    deleteVariable(data: Node<'DeleteVariable'>): void;
  };
  /** Ends this user's edit of another feature, and what he sees of a sketch that somebody else has open. */
  makeWayForSketch(): void;
  /** The type of the active document. */
  documentType(): DocType | string | undefined;
  /** A follower stops seeing the sketch that the followed user has left. For anybody else nothing happens. */
  leaveFollowedSketch(): void;
}

export let sessionServices: SessionServices;

export function joinSession(services: SessionServices): void {
  sessionServices = services;
}
