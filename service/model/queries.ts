// Questions to the kernel: they change nothing and have payloads of their own.
import type { Command } from './commands.ts';

export const queries: Record<string, Command> = {
  getIdFromTopoId2: (run, { TopoId }) => {
    const { elements, entities } = run.document.content;
    const found = [...elements.values(), ...entities.values()].find(({ TID }) => TID === TopoId);
    run.answer = { Status: found ? 0 : 1, Data: { kind: 'IdData', Value: found ? { Id: found.ID } : {} } };
  },
  queryAttribute: (run, { Id }) => {
    const element = run.document.content.elements.get(Id);
    run.answer = { Status: element ? 0 : 1, Data: element && { ...element, kind: 'ElementData', D: [] } };
  },
};
