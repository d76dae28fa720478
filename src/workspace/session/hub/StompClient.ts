import { Refusal } from '../../../common/httpClient.ts';
import { readFrame, type StompFrame, writeFrame } from './stompFrame.ts';

export type MessageHandler = (body: Uint8Array<ArrayBuffer>, headers: StompFrame['headers']) => void;
export type Subscription = { unsubscribe(): void };

/** How often each side shows that it is alive, in milliseconds. */
const heartBeat = 10_000;
/** The service closes the socket with this code when the user may no longer do what he does, and says so. */
const forbidden = 1008;
/** How long the first sign of life may take. */
const patience = 15_000;

interface Owner {
  /** The connection has failed or was ended by the other side. A `Refusal` is meant for the user. */
  lost(reason: unknown): void;
  /**
   * Called with the number of beats in a row that haven't come, and with 0 when something arrives again. A large frame
   * holds up the beats behind it, so silence alone doesn't end the connection.
   */
  silent(missed: number): void;
}

/** One STOMP connection over one WebSocket. It ends once, by `disconnect` or by a failure, and isn't used again. */
export class StompClient {
  connected = false;
  private readonly url: string;
  private readonly owner: Owner;
  private socket?: WebSocket;
  private readonly handlers = new Map<string, MessageHandler>();
  private lastId = 0;
  private beats: ReturnType<typeof setInterval>[] = [];
  private missed = 0;
  private answerWatch?: ReturnType<typeof setTimeout>;

  constructor(url: string, owner: Owner) {
    this.url = url;
    this.owner = owner;
  }

  connect(onConnected: () => void): void {
    this.expectAnswer(patience);
    const socket = new WebSocket(this.url, ['v12.stomp', 'v11.stomp']);
    this.socket = socket;
    socket.binaryType = 'arraybuffer';
    socket.onopen = () => {
      const { host } = new URL(this.url);
      this.sendFrame('CONNECT', {
        'accept-version': '1.2,1.1',
        host,
        'heart-beat': `${heartBeat},${heartBeat}`,
      });
    };
    socket.onmessage = ({ data }) => {
      this.hear();
      const bytes = typeof data === 'string' ? new TextEncoder().encode(data) : new Uint8Array(data);
      try {
        const frame = readFrame(bytes);
        if (frame) this.receive(frame, onConnected);
      } catch (error) {
        // Somebody waits for the content of this frame.
        this.lose(error);
      }
    };
    socket.onclose = ({ code, reason }) =>
      this.lose(code === forbidden ? new Refusal(reason) : reason || `code ${code}`);
  }

  send(destination: string, headers: Record<string, string | number | boolean> = {}, body = ''): void {
    const texts = Object.entries(headers).map(([name, value]) => [name, String(value)]);
    this.sendFrame('SEND', { destination, ...Object.fromEntries(texts) }, body);
  }

  subscribe(destination: string, handler: MessageHandler): Subscription {
    this.lastId += 1;
    const id = `sub-${this.lastId}`;
    this.handlers.set(id, handler);
    this.sendFrame('SUBSCRIBE', { id, destination });
    return {
      unsubscribe: () => {
        if (this.handlers.delete(id)) this.sendFrame('UNSUBSCRIBE', { id });
      },
    };
  }

  /** Asks something that the peer answers at once. */
  knock(destination: string, patience: number): void {
    this.expectAnswer(patience);
    this.send(destination);
  }

  /** If nothing at all comes, that is told like many missing beats. */
  private expectAnswer(patience: number): void {
    clearTimeout(this.answerWatch);
    this.answerWatch = setTimeout(() => this.miss(Number.POSITIVE_INFINITY), patience);
  }

  /** Ends the connection on purpose: nobody is told that it was lost. */
  disconnect(): void {
    if (this.connected) this.sendFrame('DISCONNECT', {});
    this.end();
  }

  private receive({ command, headers, body }: StompFrame, onConnected: () => void): void {
    if (command === 'MESSAGE') this.handOver(headers, body);
    else if (command === 'ERROR') this.lose(headers.message);
    else if (command === 'CONNECTED') {
      this.connected = true;
      this.keepBeating(headers['heart-beat']);
      onConnected();
    }
  }

  private handOver(headers: StompFrame['headers'], body: StompFrame['body']): void {
    try {
      this.handlers.get(headers.subscription ?? '')?.(body, headers);
    } catch (error) {
      console.error('hub message', headers.destination, error);
    }
  }

  /** When a phone changes networks, its old socket stays open for minutes without working. Missing beats show that. */
  private keepBeating(offered = '0,0'): void {
    const [sends = 0, wants = 0] = offered.split(',').map(Number);
    const every = (period: number, beat: () => void) =>
      this.beats.push(setInterval(beat, Math.max(heartBeat, period)));
    if (wants > 0) every(wants, () => this.sendBytes(new Uint8Array([10])));
    // Beats are counted, because a phone that wakes up runs its timers before it receives what was sent meanwhile.
    if (sends > 0) every(sends, () => this.miss(this.missed + 1));
  }

  private miss(beats: number): void {
    this.missed = beats;
    this.owner.silent(beats);
  }

  private hear(): void {
    clearTimeout(this.answerWatch);
    if (this.missed > 0) this.miss(0);
  }

  private sendFrame(command: string, headers: Record<string, string>, body = ''): void {
    // Phones cut a text frame at its closing NUL, so every frame goes out as binary.
    this.sendBytes(writeFrame(command, headers, body));
  }

  private sendBytes(bytes: Uint8Array<ArrayBuffer>): void {
    if (this.socket?.readyState === WebSocket.OPEN) this.socket.send(bytes);
  }

  private lose(reason: unknown): void {
    if (!this.socket) return;
    this.end();
    this.owner.lost(reason);
  }

  private end(): void {
    for (const beat of this.beats) clearInterval(beat);
    clearTimeout(this.answerWatch);
    this.connected = false;
    this.handlers.clear();
    const socket = this.socket;
    this.socket = undefined;
    if (!socket) return;
    socket.onclose = null;
    socket.onmessage = null;
    socket.close();
  }
}
