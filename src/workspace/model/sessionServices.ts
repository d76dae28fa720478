// What the model's messages set off in the rooms above: the sketch session, the document variables, the follower of
// a co-editor. Those connect themselves when they load; until then a message changes the model alone.
import type { Node } from '../../modeldata/reader/ModelDataReader.ts';
import type { DocType } from '../scene/enums.ts';
import { sketchManager } from '../scene/registry/sketchManager.ts';

export interface SessionServices {
  sketchService: {
    /** The user is in sketch mode. */
    readonly active: boolean;
    initSketchOption(): void;
    exitSketchOption(): void;
    /** Puts the sketch plane at a place of twelve numbers. */
    setMatrix(matrix: ArrayLike<number> & Iterable<number>): void;
  };
  variableManager: {
    createVariable(data: Node<'VariableData'>): void;
    updateVariable(data: Node<'VariableData'>): void;
    deleteVariable(data: Node<'DeleteVariable'>): void;
  };
  /** The type of the active document. */
  documentType(): DocType | string | undefined;
  /** Drops the sketch that a follower sees, as the followed user has left it. Does nothing for anybody else. */
  leaveFollowedSketch(): void;
}

export const sessionServices: SessionServices = {
  sketchService: {
    active: false,
    initSketchOption: () => {},
    exitSketchOption: () => {},
    setMatrix: matrix => {
      sketchManager.setMatrix(matrix);
      sketchManager.updateGeoPlane();
    },
  },
  variableManager: { createVariable: () => {}, updateVariable: () => {}, deleteVariable: () => {} },
  documentType: () => undefined,
  leaveFollowedSketch: () => {},
};

export function connectSession(services: Partial<SessionServices>): void {
  Object.assign(sessionServices, services);
}
