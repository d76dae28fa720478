// The short messages that clients send each other.

/** What a notice tells of a command or of the edit of a feature. */
export const SyncOperationType = { START: 'START', STOP: 'STOP' } as const;
export type SyncOperationType = (typeof SyncOperationType)[keyof typeof SyncOperationType];

export const SyncVersionType = { BRANCH: 'BRANCH', VERSION: 'VERSION' } as const;
export type SyncVersionType = (typeof SyncVersionType)[keyof typeof SyncVersionType];

/** Its values have travelled as headers, so they are texts. Any of them may be missing. */
export type Notice = Readonly<Record<string, string | undefined>>;

const read = (body: Uint8Array): unknown => JSON.parse(new TextDecoder().decode(body) || 'null');

export const readNotice = (body: Uint8Array): Notice => textsOf(read(body));

export function readNotices(body: Uint8Array): Notice[] {
  const list = read(body);
  return Array.isArray(list) ? list.map(textsOf) : [];
}

/** Some services turn the texts into numbers, flags and lists again. Here they become texts as they were. */
function textsOf(told: unknown): Notice {
  const texts = Object.entries(told ?? {})
    .filter(([, value]) => value !== null && value !== undefined)
    .map(([name, value]) => [name, typeof value === 'string' ? value : JSON.stringify(value)]);
  return Object.fromEntries(texts);
}

/** Reads a list that was sent as one text. */
export function listOf(text = ''): string[] {
  if (!text.startsWith('[')) return text.split(',').filter(Boolean);
  const list: unknown[] = JSON.parse(text);
  return list.map(String);
}
