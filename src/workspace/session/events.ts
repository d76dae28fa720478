import type { Coeditor } from './coeditors/coeditorManager.ts';
import type { SyncOperationType } from './coeditors/notices.ts';

declare module '../../common/eventBus.ts' {
  interface BusEvents {
    /** Another document or version takes the place of the one that is shown. */
    loadStart: [];
    /** There is something to show. */
    loadFinish: [];
    /** The document is too large for this device. */
    contOpen: [];

    startFollowing: [follower: Coeditor];
    stopFollowing: [follower: Coeditor];
    /** The followed co-editor has left the project. */
    leaveWorkspace: [following: Coeditor];

    /** What a co-editor does, in words. */
    setCoeditorTip: [text: string];
    /** A co-editor of the same version has started a command, or has ended it. */
    coeditorSyncCommand: [user: string, connectionId: string, cmdMode: string, type: SyncOperationType];
    /** The same for the edit of a feature. */
    coeditorSyncFeature: [user: string, connectionId: string, featureId: number, type: SyncOperationType];
  }
}
