// The web client is signed in with a phone that is signed in already: its sign-in page shows a QR code, the phone
// scans it and the user confirms.
import { type ApiReply, accepted, formOf, httpClient, Refusal } from '../common/httpClient.ts';

/** The sign-in token in a code of our own sign-in page, such as "id=volmera&str=TOKEN". */
export function tokenOf(text: string): string | undefined {
  const pairs = new Map(text.split('&').map(pair => pair.split('=') as [string, string | undefined]));
  return pairs.get('id') === 'volmera' ? pairs.get('str') || undefined : undefined;
}

export async function reportScan(token: string): Promise<void> {
  await inTime(httpClient.post('/account/setQRCodeScanned', formOf({ token }), true));
}

export async function confirmSignIn(token: string): Promise<void> {
  await inTime(httpClient.post(`/account/loginByQRCode?token=${encodeURIComponent(token)}`));
}

async function inTime(reply: Promise<ApiReply>): Promise<void> {
  if ((await reply).code === 504) throw new Refusal('已超时，请重新扫描');
  await accepted(reply);
}

/** How long a code has to be out of sight before it counts again. */
const rest = 1500;

/**
 * Takes the codes that camera and pictures hold. The camera reports a code with every picture that shows it:
 * it counts once, until it has been out of sight for a while.
 */
export class CodeTaker {
  private readonly take: (token: string) => Promise<void>;
  private inSight = '';
  private seenAt = 0;
  private taken = false;
  /** When the answer to the code in sight was lost. Then it counts again after a while. */
  private lostAt = Number.POSITIVE_INFINITY;

  /** When `take` fails, the next code may come. */
  constructor(take: (token: string) => Promise<void>) {
    this.take = take;
  }

  /** What the camera sees. */
  async see(codes: string[]): Promise<void> {
    if (this.taken) return;
    const code = choose(codes);
    if (!code && Date.now() - this.seenAt < rest) return;
    const isNew = code !== this.inSight || Date.now() - this.lostAt > rest;
    this.inSight = code;
    this.seenAt = Date.now();
    if (code && isNew) await this.read(codes);
  }

  /** What a picture holds. */
  async read(codes: string[]): Promise<void> {
    if (this.taken) return;
    this.taken = true;
    this.lostAt = Number.POSITIVE_INFINITY;
    try {
      const token = tokenOf(choose(codes));
      if (!token) throw new Refusal('请重新获取二维码');
      await this.take(token);
    } catch (error) {
      this.taken = false;
      if (!(error instanceof Refusal)) this.lostAt = Date.now();
      throw error;
    }
  }
}

/** Other codes may stand beside ours on the page. */
const choose = (codes: string[]): string => codes.find(code => tokenOf(code)) ?? codes[0] ?? '';
