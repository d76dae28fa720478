// The web client is signed in with a phone that is signed in already: its sign-in page shows a QR code, the phone
// scans it and the user confirms.
import { formOf, httpClient } from '../common/httpClient.ts';

const expired = 504;

/** The sign-in token in a code of our own sign-in page, such as "id=volmera&str=TOKEN". */
export function tokenOf(text: string): string | undefined {
  const pairs = new Map(text.split('&').map(pair => pair.split('=') as [string, string | undefined]));
  return pairs.get('id') === 'volmera' ? pairs.get('str') || undefined : undefined;
}

/** Answers what to tell the user, or nothing when the service has taken it. */
export async function reportScan(token: string): Promise<string | undefined> {
  const reply = await httpClient.post('/account/setQRCodeScanned', formOf({ token }), true);
  return refusalOf(reply);
}

export async function confirmSignIn(token: string): Promise<string | undefined> {
  return refusalOf(await httpClient.post(`/account/loginByQRCode?token=${encodeURIComponent(token)}`));
}

function refusalOf({ code, message }: { code: number; message: string }): string | undefined {
  if (code === 200) return;
  return code === expired ? '已超时，请重新扫描' : message;
}

/**
 * Takes the codes that camera and pictures hold. The camera reports a code with every picture that shows it:
 * it counts once, until it has been out of sight for a while.
 */
export class CodeTaker {
  private readonly take: (token: string | undefined) => Promise<boolean>;
  private inSight = '';
  private seenAt = 0;
  private taken = false;

  /** `take` gets the token, or nothing for a foreign code; it says whether that ends the scan. */
  constructor(take: (token: string | undefined) => Promise<boolean>) {
    this.take = take;
  }

  see(codes: string[]): void {
    if (this.taken) return;
    const code = choose(codes);
    if (!code && Date.now() - this.seenAt < 1500) return;
    const isNew = code !== this.inSight;
    this.inSight = code;
    this.seenAt = Date.now();
    if (code && isNew) this.read(codes);
  }

  async read(codes: string[]): Promise<void> {
    if (this.taken) return;
    this.taken = true;
    try {
      this.taken = await this.take(tokenOf(choose(codes)));
    } catch (error) {
      this.taken = false;
      console.error('scanned code', error);
    }
  }
}

/** Other codes may stand beside ours on the page. */
const choose = (codes: string[]): string => codes.find(code => tokenOf(code)) ?? codes[0] ?? '';
