import { Refusal } from '../../common/httpClient.ts';
import { LiveState } from '../../common/LiveState.ts';
import { reasonOf } from '../../common/notice.ts';
import type { Document, DocumentType } from './documents/Document.ts';

/** `tooLarge`: this device has too little memory for the document. */
type Phase = 'loading' | 'shown' | 'failed' | 'tooLarge';

type State = {
  /** What the user has asked for. Its name and type are there once the project's documents are known. */
  documentId: string;
  documentName: string;
  type?: DocumentType | undefined;
  phase: Phase;
  /** Why it has failed. */
  failure: string;
  /** Why what is shown may no longer be true. */
  lost: string;
  /** Nothing has arrived for so long that the connection may be dead. Whatever arrives after all ends this. */
  silent: boolean;
};

const begun: State = {
  documentId: '',
  documentName: '',
  type: undefined,
  phase: 'loading',
  failure: '',
  lost: '',
  silent: false,
};

export const disconnected = '连接已断开';

/** How far the workspace is with the document that it opens. */
class Opening extends LiveState<State> {
  begin(documentId: string, document?: Document): void {
    this.set({ ...begun, documentId, documentName: document?.getName() ?? '', type: document?.type });
  }

  rename(documentId: string, documentName: string): void {
    if (documentId === this.state.documentId) this.set({ documentName });
  }

  takeType(type: DocumentType): void {
    this.set({ type });
  }

  finish(): void {
    this.set({ phase: 'shown' });
  }

  fail(failure: string): void {
    this.set({ phase: 'failed', failure });
  }

  /**
   * The load has ended in an error: that of a broken connection, unless the service has refused or `failure` says
   * otherwise. A buffer that is too large to be made is a RangeError.
   */
  breakOff(error: unknown, failure?: string): void {
    console.error('opening the document', error);
    if (error instanceof RangeError) this.set({ phase: 'tooLarge' });
    else if (failure || error instanceof Refusal) this.fail(reasonOf(error, failure));
    else this.lose();
  }

  /** Tells the user that the model may be out of date, and lets him load it anew or leave. */
  lose(lost = disconnected): void {
    this.set({ lost });
  }

  /** A reply that seemed lost has come after all. If there is another reason to load anew, that stays. */
  regain(lost: string): void {
    if (this.state.lost === lost) this.set({ lost: '' });
  }

  hear(isHeard: boolean): void {
    if (isHeard === this.state.silent) this.set({ silent: !isHeard });
  }

  dispose(): void {
    this.set(begun);
  }
}

export const opening = new Opening(begun);
