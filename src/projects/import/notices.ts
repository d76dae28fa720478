import { eventBus } from '../../common/eventBus.ts';

export type NoticeKind = 'loading' | 'success' | 'error';

/** What goes on with an import, for every banner on screen. `share` says how much of an upload has gone out. */
export function announce(text: string, kind: NoticeKind, share?: number): void {
  eventBus.emit('changeLoadingMessage', text, kind, share);
}
