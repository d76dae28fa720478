// Uploads, which may take as long as they move.
import { isPhone } from '../platform/device.ts';
import { baseURL } from '../settings.ts';
import { awaitChange, guarded, loseOutcome } from './httpClient.ts';
import { within } from './within.ts';

type UploadReply = { status: number; body: string };

// On a phone all requests go through the phone's own HTTP, which reports no progress.
const tellsProgress = !isPhone && 'XMLHttpRequest' in globalThis;
/** In milliseconds. An upload that hasn't moved for so long has lost its connection. */
const patience = 60_000;
/** What the service may take for files that have arrived. */
const longPatience = 600_000;

type Watcher = {
  /** Hears which share has gone out, from 0 to 1, where the platform can tell. */
  progress(share: number): void;
  /** From now on the service may have all of it, whether or not its answer comes. */
  mayArrive(): void;
};

/** Some answers are a plain word instead of a record. The files have arrived then, and the record is empty. */
export function sendFiles<Reply>(path: string, form: FormData, watcher: Watcher): Promise<Partial<Reply>> {
  const send = tellsProgress ? sendWatched : sendBlind;
  return guarded(async () => readReply(await send(path, form, watcher)));
}

function readReply({ status, body }: UploadReply): object {
  const reply = recordIn(body);
  // The service says itself what it refuses. A gateway that gave up waiting for it knows nothing of the files.
  if (status >= 500 && !reply.message) throw loseOutcome();
  if (status !== 200 && !reply.code) throw new Error(`the upload was answered with ${status}`);
  return reply;
}

function recordIn(body: string): { code?: unknown; message?: unknown } {
  try {
    return { ...JSON.parse(body) };
  } catch {
    return {};
  }
}

function sendWatched(path: string, form: FormData, { progress, mayArrive }: Watcher) {
  return new Promise<UploadReply>((resolve, reject) => {
    const request = new XMLHttpRequest();
    let hasArrived = false;
    let watch: ReturnType<typeof setTimeout>;
    const moved = () => {
      clearTimeout(watch);
      watch = setTimeout(() => request.abort(), hasArrived ? longPatience : patience);
    };
    const fail = () => reject(hasArrived ? loseOutcome() : new Error('the upload broke off'));
    request.upload.onprogress = ({ loaded, total }) => {
      moved();
      progress(loaded / total);
    };
    request.upload.onload = () => {
      hasArrived = true;
      mayArrive();
      moved();
    };
    request.onload = () => resolve({ status: request.status, body: request.responseText });
    request.onerror = fail;
    request.onabort = fail;
    request.onloadend = () => clearTimeout(watch);
    request.open('POST', baseURL + path);
    request.withCredentials = true;
    moved();
    request.send(form);
  });
}

function sendBlind(path: string, form: FormData, { mayArrive }: Watcher): Promise<UploadReply> {
  mayArrive();
  return awaitChange(async () => {
    const sent = fetch(baseURL + path, { method: 'POST', credentials: 'include', body: form });
    const reply = await within(longPatience, sent);
    return { status: reply.status, body: await reply.text() };
  });
}
