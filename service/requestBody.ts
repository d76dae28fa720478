// What requests bring along. It is read when somebody asks for it, and refused in words if it isn't what it should be.
import type { IncomingMessage } from 'node:http';

/** The sender has to ask otherwise. */
export class BadRequest extends Error {
  readonly code: number;

  constructor(message = '请求格式有误', code = 400) {
    super(message);
    this.code = code;
  }
}

export class Body {
  /** Holds a file only under the name "file", and texts under all others. */
  readonly form = once(async () => {
    const headers = { 'Content-Type': this.type };
    const form = await new Response(await this.content(), { headers }).formData().catch(refuse);
    for (const [name, value] of form) if (name !== 'file' && typeof value !== 'string') refuse();
    return form;
  });
  /**
   * Clients say that a request without a body holds JSON, too. A form is never read as JSON: whoever sends it has been asked
   * for his rights in the fields of the form.
   */
  readonly json = once(async () =>
    this.type.includes('form') ? refuse() : objectIn((await this.content()).toString() || '{}'),
  );
  private readonly content = once(() => this.read());
  /** In bytes. No text or picture that the app sends has half of it. */
  largest = 4_000_000;
  private readonly incoming: IncomingMessage;

  constructor(incoming: IncomingMessage) {
    this.incoming = incoming;
  }

  private get type(): string {
    return this.incoming.headers['content-type'] ?? '';
  }

  private async read(): Promise<Buffer<ArrayBuffer>> {
    const chunks: Buffer[] = [];
    let size = 0;
    // If the loop ended the connection, nobody could be told why.
    for await (const chunk of this.incoming.iterator({ destroyOnReturn: false })) {
      size += chunk.length;
      if (size > this.largest) throw new BadRequest('内容过大', 413);
      chunks.push(chunk);
    }
    return Buffer.concat(chunks);
  }
}

function refuse(): never {
  throw new BadRequest();
}

export function objectIn(text: string): object {
  try {
    const value: unknown = JSON.parse(text);
    if (typeof value === 'object' && value && !Array.isArray(value)) return value;
  } catch {
    // Refused like everything else that is no object.
  }
  return refuse();
}

const kinds = {
  text: (value: unknown) => typeof value === 'string',
  number: (value: unknown) => Number.isFinite(value),
  /** Some clients write an id or a count as a text, others as a number. */
  plain: (value: unknown) => typeof value === 'string' || Number.isFinite(value),
  object: (value: unknown) => typeof value === 'object',
};
type Values = { text: string; number: number; plain: string | number; object: object };
type Shape = Readonly<Record<string, keyof Values>>;

/** The named fields of an object from outside. Each may be missing, and none can be of another kind. */
export function fieldsIn<Of extends Shape>(
  value: object,
  shape: Of,
): { [Name in keyof Of]?: Values[Of[Name]] } {
  const given = Object.entries(value).filter(([name, field]) => Object.hasOwn(shape, name) && field !== null);
  for (const [name, field] of given) if (!kinds[shape[name] ?? 'text'](field)) refuse();
  return Object.fromEntries(given) as { [Name in keyof Of]?: Values[Of[Name]] };
}

export function numbersIn(text: string, count: number): number[] {
  const numbers = text.split(',').map(Number);
  return text && numbers.length === count && numbers.every(Number.isFinite) ? numbers : refuse();
}

function once<Value>(make: () => Value): () => Value {
  let made: { value: Value } | undefined;
  return () => {
    made ??= { value: make() };
    return made.value;
  };
}
