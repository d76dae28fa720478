import type { Coeditor } from './coeditors/coeditorManager.ts';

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
  }
}
