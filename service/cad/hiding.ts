// What a file hides is hidden only where the app can show it again: bodies of a part that stands alone, and rows at the top
// of an assembly.
import { InstanceTree } from '../model/assembly/state.ts';
import type { CadContent, CadPart } from './CadModel.ts';

export function withRowsHidden({ parts, instances, single, ...content }: CadContent): CadContent {
  const isAssembly = instances.length > 0;
  const shown = Object.entries(parts).map(([key, part]) => [key, isAssembly ? whole(part) : seen(part)]);
  const tree = new InstanceTree({ instances });
  const isSeen = ({ id, proto }: (typeof instances)[number]) =>
    proto !== undefined && tree.isShown(id) && !isHidden(parts[proto]);
  const rows = new Set(instances.filter(isSeen).map(({ id }) => tree.path(id).at(-1)?.id));
  return {
    ...content,
    parts: Object.fromEntries(shown),
    instances: instances.map(({ hidden, ...instance }) =>
      instance.parent || rows.size === 0 || rows.has(instance.id) ? instance : { ...instance, hidden: true },
    ),
    single: single && seen(single),
  };
}

const isHidden = ({ bodies }: CadPart = { name: '', bodies: [] }) =>
  bodies.length > 0 && bodies.every(({ hidden }) => hidden);

const whole = ({ name, bodies }: CadPart): CadPart => ({
  name,
  bodies: bodies.map(({ hidden, ...body }) => body),
});

/** Whoever opens a part of which all is hidden wants to see it all the same. */
const seen = (part: CadPart): CadPart => (isHidden(part) ? whole(part) : part);
