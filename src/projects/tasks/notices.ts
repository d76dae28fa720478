import { eventBus } from '../../common/eventBus.ts';

export type NoticeKind = 'loading' | 'success' | 'error';

/** Tells every import banner how an import goes. `share` is how much of the upload has been sent. */
export function announce(text: string, kind: NoticeKind, share?: number): void {
  eventBus.emit('changeLoadingMessage', text, kind, share);
}
