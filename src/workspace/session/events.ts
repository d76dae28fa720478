import type { FeatureId } from '../scene/types.ts';
import type { Coeditor } from './coeditors/coeditorManager.ts';
import type { SyncOperationType } from './coeditors/notices.ts';
import type { CommentChange } from './comments/comments.ts';

declare module '../../common/eventBus.ts' {
  interface BusEvents {
    /** The service has been asked for a model, which takes its time. */
    modelAsked: [];
    /** The user may no longer do all that he could when he opened the document. The service says so in words. */
    rightsChanged: [text: string];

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
    /** A co-editor has made a feature or changed one, and the model shows it. */
    coeditorChangedFeature: [featureId: FeatureId];

    /** The user himself has selected something, or has let go of it. */
    piecePicked: [];

    /** The hub has told of a comment, this user's own too. */
    commentChanged: [change: CommentChange];
    /** The hub doesn't make a change of a comment. The text is for the user. */
    commentRefused: [reason: string];
  }
}
