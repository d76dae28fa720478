// Which form the service uses is asked once. A document that is being opened waits for the answer, and the form then
// stays as long as the document is open: it is sent with the request, and the reply has to be read in the same one.
import { DataModeType, dataMode, setDataMode } from '../../common/dataMode.ts';
import { webHost } from '../../common/settings.ts';

/** An app that can't learn the form must still open documents. */
const PATIENCE = 3000;

let query: Promise<void> | undefined;
let holders = 0;
let answer: DataModeType = dataMode;

async function ask(): Promise<void> {
  try {
    const reply: { dataMode?: unknown } | null = await (
      await fetch(`${webHost}/appversion/getDataMode`)
    ).json();
    const mode = reply?.dataMode;
    if (mode !== DataModeType.JSON && mode !== DataModeType.FlatBuffer)
      throw new Error(`The service names the data mode ${JSON.stringify(mode)}`);
    answer = mode;
    if (holders === 0) setDataMode(mode);
  } catch (error) {
    console.error(error);
  }
}

/** Asks the service when the app starts. */
export function getDataMode(): Promise<void> {
  query ??= ask();
  return query;
}

/** The data mode for a document that is about to be loaded. It stays until the returned function is called. */
export async function holdDataMode(
  patience = PATIENCE,
): Promise<{ mode: DataModeType; release: () => void }> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  await Promise.race([getDataMode(), new Promise(resolve => (timer = setTimeout(resolve, patience)))]);
  clearTimeout(timer);
  holders += 1;
  let held = true;
  const release = () => {
    if (!held) return;
    held = false;
    holders -= 1;
    if (holders === 0) setDataMode(answer);
  };
  return { mode: dataMode, release };
}
