import { readFrame, type StompFrame, writeFrame } from './stompFrame.ts';

export type MessageHandler = (body: Uint8Array<ArrayBuffer>, headers: StompFrame['headers']) => void;
export type Subscription = { unsubscribe(): void };

/** How often each side shows that it is alive, in milliseconds. */
const heartBeat = 10_000;

/** One STOMP connection over one WebSocket. It ends once, by `disconnect` or by a failure, and isn't used again. */
export class StompClient {
  connected = false;
  private readonly url: string;
  private readonly onLost: (reason: unknown) => void;
  private socket?: WebSocket;
  private readonly handlers = new Map<string, MessageHandler>();
  private lastId = 0;
  private beats: ReturnType<typeof setInterval>[] = [];
  private hearsBeats = false;
  /** How many beats in a row haven't come. */
  private missed = 0;
  private modelWatch?: ReturnType<typeof setInterval>;

  /** `onLost` is told when the connection fails or ends without `disconnect`. */
  constructor(url: string, onLost: (reason: unknown) => void) {
    this.url = url;
    this.onLost = onLost;
  }

  connect(onConnected: () => void): void {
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
      this.missed = 0;
      const bytes = typeof data === 'string' ? new TextEncoder().encode(data) : new Uint8Array(data);
      try {
        const frame = readFrame(bytes);
        if (frame) this.receive(frame, onConnected);
      } catch (error) {
        // Somebody waits for the content of this frame.
        this.lose(error);
      }
    };
    socket.onclose = event => this.lose(event.reason || `code ${event.code}`);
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

  /**
   * A model may take long to prepare, and its many megabytes hold up the beats behind them. A peer that goes on
   * beating has nothing on its way; one that never beats gets more time.
   */
  awaitModel(): void {
    this.stopAwaitingModel();
    const patience = this.hearsBeats ? 120_000 : 180_000;
    this.modelWatch = setInterval(() => this.missed <= 1 && this.lose('no model'), patience);
  }

  stopAwaitingModel(): void {
    clearInterval(this.modelWatch);
    this.modelWatch = undefined;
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

  /**
   * When a phone changes networks, its old socket stays open for minutes without working. Missing beats show that
   * sooner.
   */
  private keepBeating(offered = '0,0'): void {
    const [sends = 0, wants = 0] = offered.split(',').map(Number);
    const every = (period: number, beat: () => void) =>
      this.beats.push(setInterval(beat, Math.max(heartBeat, period)));
    if (wants > 0) every(wants, () => this.sendBytes(new Uint8Array([10])));
    // Beats are counted, because a phone that wakes up runs its timers before it receives what was sent meanwhile.
    this.hearsBeats = sends > 0;
    if (this.hearsBeats)
      every(sends, () => {
        this.missed += 1;
        if (this.missed > (this.modelWatch ? 30 : 3)) this.lose('silence');
      });
  }

  private sendFrame(command: string, headers: Record<string, string>, body = ''): void {
    // Phones cut a text frame at its closing NUL, so every frame goes out as binary.
    this.sendBytes(writeFrame(command, headers, body));
  }

  private sendBytes(bytes: Uint8Array<ArrayBuffer>): void {
    if (this.socket?.readyState === WebSocket.OPEN) this.socket.send(bytes);
  }

  /** Gives up on a peer that has failed or doesn't answer. */
  lose(reason: unknown): void {
    if (!this.socket) return;
    this.end();
    this.onLost(reason);
  }

  private end(): void {
    for (const beat of this.beats) clearInterval(beat);
    this.stopAwaitingModel();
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
