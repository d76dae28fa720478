// The one way to read model messages: the same calls serve both forms in which the service sends them.
import { composites } from './composites.ts';
import { copies } from './copies.ts';
import { getters } from './getters.ts';
import { entry } from './message.ts';
import { unions } from './unions.ts';

export const ModelDataReader = { ...getters, ...composites, ...unions, ...copies, ...entry };

export type { EncodedNumbers, Message, Node, Nothing, Numbers } from './node.ts';
export type { RecordOf } from './records.ts';
