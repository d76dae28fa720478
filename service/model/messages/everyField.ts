// For tests: records in which every field has a value of its own.
import { layout } from '../../../src/modeldata/schema/layout.ts';
import type { TableName } from '../../../src/modeldata/schema/types.ts';
import type { Plain } from './records.ts';

/** Some tables hold themselves, so the records must end somewhere. */
const DEEPEST = 7;

export function everyField<T extends TableName>(table: T, member = 1): Plain<T> {
  let count = 0;
  function record(name: TableName, depth: number): Record<string, unknown> {
    const fields = layout(name).filter(({ kind }) => kind !== 'ubyte');
    return Object.fromEntries([
      ['kind', name],
      ...fields.flatMap(({ name: field, kind, vector, members, json }) => {
        const one = () => {
          count += 1;
          if (kind === 'string') return json ? { count } : `${field} ${count}号`;
          if (kind === 'bool') return true;
          if (kind === 'table' || kind === 'union') {
            // The root gets the payload that was asked for, other unions get their members in turn.
            const of = members.length === 1 ? 0 : depth === 0 ? member : 1 + (count % (members.length - 1));
            return record(members[of] as TableName, depth + 1);
          }
          return kind === 'int' || kind === 'long' ? -count : count + 0.5;
        };
        if (depth === DEEPEST && members.length > 0) return vector ? [[field, []]] : [];
        return [[field, vector ? [one(), one()] : one()]];
      }),
    ]);
  }
  return record(table, 0) as Plain<T>;
}
