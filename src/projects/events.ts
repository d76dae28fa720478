import type { Row } from './list/RowList.ts';
import type { ProjectType } from './records/enums.ts';
import type { NameField } from './records/namedItem.ts';
import type { Order } from './records/OrderHelper.ts';
import type { NoticeKind } from './tasks/notices.ts';

declare module '../common/eventBus.ts' {
  interface BusEvents {
    /**
     * A project or a document was added, removed or renamed. A document that was `deleted` leaves its list at once.
     * `since` is when the service was asked to delete.
     */
    updateList: [deleted?: Row, since?: number];
    /** Lists show the new name at once, because loading them anew may take long. */
    renamed: [item: Row, field: NameField, name: string];
    /** The list of this tab loads again. With "arrival" it then scrolls to what has come into it. */
    refresh: [tab: ProjectType, change?: 'arrival'];
    /** The folders of the open level load anew. */
    refreshFolder: [deleted?: Row];
    /** Rows that were swiped open close. */
    slideHome: [];
    changeSelectedItem: [item: Row];
    /** The user has changed the order inside a folder of this tab. */
    orderChosen: [tab: string, order: Order];
    /** What goes on with an import; `share` says how much of an upload has gone out. */
    changeLoadingMessage: [text: string, kind: NoticeKind, share?: number];
  }
}
