// The service is asked once which form it uses. A document that is being opened waits for the answer. The form then
// stays as long as the document is open, because the request names it and the reply has to be read in the same one.
import { DataModeType, dataMode, setDataMode } from '../../common/dataMode.ts';
import { within } from '../../common/within.ts';
import { webHost } from '../../settings.ts';

/** In milliseconds. Without an answer the app must still open documents. */
const defaultPatience = 3000;

export class DataModeQuery {
  private query: Promise<void> | undefined;
  private answer: DataModeType = dataMode;
  private holders = 0;
  private waitedEnough = false;

  /** Asks the service when the app starts; later calls wait for the same answer. */
  readonly getDataMode = (): Promise<void> => {
    this.query ??= this.ask();
    return this.query;
  };

  /** The data mode for a document that is about to be loaded. It stays until `release` is called. */
  readonly holdDataMode = async (
    patience = defaultPatience,
  ): Promise<{ mode: DataModeType; release: () => void }> => {
    if (!this.waitedEnough) await this.wait(patience);
    this.holders += 1;
    let held = true;
    const release = () => {
      if (held) this.holders -= 1;
      held = false;
      this.settle();
    };
    return { mode: dataMode, release };
  };

  /** Only the first document waits. A slow answer must not delay each of them. */
  private async wait(patience: number): Promise<void> {
    await within(patience, this.getDataMode()).catch(() => {});
    this.waitedEnough = true;
  }

  private async ask(): Promise<void> {
    try {
      const reply: { dataMode?: unknown } | null = await (
        await fetch(`${webHost}/appversion/getDataMode`)
      ).json();
      const mode = reply?.dataMode;
      if (mode !== DataModeType.JSON && mode !== DataModeType.FlatBuffer)
        throw new Error(`The service names the data mode ${JSON.stringify(mode)}`);
      this.answer = mode;
      this.settle();
    } catch (error) {
      console.error(error);
    }
  }

  private settle(): void {
    if (this.holders === 0) setDataMode(this.answer);
  }
}

export const { getDataMode, holdDataMode } = new DataModeQuery();
