// Questions to the kernel: they change nothing and have payloads of their own.

import { type Measurable, measurableOf } from '../measuring/Measurable.ts';
import { massesOf, together } from '../measuring/mass.ts';
import type { Twice } from '../measuring/measurableIn.ts';
import { attributeIn, measurableIn } from '../measuring/measurableIn.ts';
import { measure } from '../measuring/measure.ts';
import type { PlainMessage } from '../messages/records.ts';
import type { Command } from './command.ts';

/** The status is -1 when nothing can be measured. */
export function measured(figures: readonly (Measurable | undefined)[]): PlainMessage {
  const Value = measure(figures.filter(figure => figure !== undefined));
  return { Status: Object.keys(Value).length > 0 ? 0 : -1, Data: { kind: 'MeasureInforData', Value } };
}

/** Which piece a topology id names, or which topology id a piece has. */
export const named = (Value?: Record<string, unknown>): PlainMessage => ({
  Status: Value ? 0 : 1,
  Data: { kind: 'IdData', Value: Value ?? {} },
});

export function topoIdIn({ elements, entities }: Twice['drawn'], id: number): { TopoId: string } | undefined {
  const TopoId = (elements.get(id) ?? entities.get(id))?.TID;
  return TopoId ? { TopoId } : undefined;
}

export const queries: Record<string, Command> = {
  getMeasureInfo: (run, { GeomIds }) => {
    const { document } = run;
    const figure = (id: number) => {
      const drawn = document.sketched(id);
      return drawn ? measurableOf(drawn) : measurableIn(document.twice, id);
    };
    run.answer = measured(GeomIds.map(figure));
  },
  QueryMassProperties: (run, { EntityIds, IncludeHide }) => {
    const ids = (EntityIds as (number | null)[]).filter(id => id !== null);
    const masses = massesOf(run.document.twice, ids, Boolean(IncludeHide));
    run.answer = { Status: 0, Data: together(masses) };
  },
  queryAttribute: (run, { Id }) => {
    run.answer = attributeIn(run.document.content, Id);
  },
  getIdFromTopoId2: (run, { TopoId }) => {
    const { elements, entities } = run.document.content;
    const found = [...elements.values(), ...entities.values()].find(({ TID }) => TID === TopoId);
    run.answer = named(found && { Id: found.ID });
  },
  getTopoIdFromId: (run, { Id }) => {
    run.answer = named(topoIdIn(run.document.content, Id));
  },
};
