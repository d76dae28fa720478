// Holds back what the service answers: on the socket in its order, else each answer for itself.
const held = (milliseconds: number) => new Promise(done => setTimeout(done, milliseconds));
let waiting = 0;
/** One of these milliseconds is chosen for each answer. */
let delays: readonly number[] = [0];
const delay = () => delays[Math.floor(Math.random() * delays.length)] ?? 0;

export const late = {
  by(all: readonly number[]): void {
    delays = all;
  },
  get isWaiting(): boolean {
    return waiting > 0;
  },
};

async function wait<Answer>(answer: Promise<Answer>): Promise<Answer> {
  waiting += 1;
  try {
    const given = await answer;
    await held(delay());
    return given;
  } finally {
    waiting -= 1;
  }
}

const { fetch, WebSocket } = window;
window.fetch = (...asked) => wait(fetch(...asked));

window.WebSocket = class extends WebSocket {
  private last = Promise.resolve<unknown>(undefined);

  override set onmessage(hear: WebSocket['onmessage']) {
    super.onmessage = event => {
      const before = this.last;
      const due = held(delay());
      this.last = wait(Promise.all([before, due])).then(() => hear?.call(this, event));
    };
  }
};
