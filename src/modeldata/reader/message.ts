// How a decrypted payload becomes a message that the getters read.
import { DataModeType, dataMode } from '../../common/dataMode.ts';
import { eventBus } from '../../common/eventBus.ts';
import { rootView } from '../schema/rootView.ts';
import type { Message, Nothing } from './node.ts';
import type { TokenMap } from './tokens.ts';

/** What the service sends in place of an answer when it has lost the modelling kernel. */
const connectionLost = '{"connectionLost": true}';

/** The value at the end of a path of keys; null for a missing one and for 0, false and "". */
function get(object: unknown, keys: readonly string[]): unknown {
  return keys.reduce<unknown>(
    (value, key) => (value as Record<string, unknown> | null)?.[key] || null,
    object,
  );
}

function checkConnectionLost(payload: unknown): boolean {
  if (!(payload instanceof Uint8Array) || payload.length !== connectionLost.length) return false;
  if (String.fromCharCode(...payload) !== connectionLost) return false;
  eventBus.emit('showRefreshTip');
  return true;
}

const asView = (bytes: Uint8Array) => rootView('FlatBufferDoc', bytes) as unknown as Message;

function parseModelObjFB(bytes: Uint8Array): Message | undefined {
  if (checkConnectionLost(bytes)) return undefined;
  return asView(bytes);
}

/** The shortest message there is: a status of -1. */
const failure = new Uint8Array([
  20, 0, 0, 0, 0, 0, 14, 0, 8, 0, 0, 0, 0, 0, 0, 0, 0, 0, 4, 0, 14, 0, 0, 0, 255, 255, 255, 255,
]);

export const entry = {
  /**
   * Undefined for an empty payload, and for the mark of a lost connection, which is announced. A damaged message
   * throws, because whoever waits for it has to hear of the failure.
   */
  parse(payload: Uint8Array | string): Message | undefined {
    if (payload.length === 0) return undefined;
    if (dataMode === DataModeType.JSON) return JSON.parse(payload as string);
    return parseModelObjFB(payload as Uint8Array);
  },

  /** Stands in for a reply that can't be read, so that whoever waits for it hears of a failure. */
  failedReply(): Message {
    return dataMode === DataModeType.JSON ? ({ Status: -1 } as unknown as Message) : asView(failure);
  },

  parseModelObjFB,
  checkConnectionLost,

  getConnectionLost(message: Message | Nothing): boolean {
    if (!message) return true;
    return (
      dataMode === DataModeType.JSON && (message as { connectionLost?: boolean }).connectionLost === true
    );
  },

  /** The dictionary for `setEncodeMap`: only a message in the JSON form has one. */
  getEncodeInfoMap(message: Message | Nothing): TokenMap | null | undefined {
    if (!message || dataMode !== DataModeType.JSON) return undefined;
    return get(message, ['EncodeInfo', 'Map']) as TokenMap | null;
  },
};
