// The documents of a project as its list shows them: one folder level at a time, filtered by type and in the order
// that the user has chosen.
import { LoadedState, whyNotLoaded } from '../../common/LoadedState.ts';
import type { Sought } from '../../common/useWindow.ts';
import { watch } from '../../common/watch.ts';
import {
  type Document,
  DocumentType,
  linkFolders,
  pathTo,
  rootCode,
} from '../../workspace/session/documents/Document.ts';
import { documentController } from '../../workspace/session/documents/documentController.ts';
import { loadProject } from '../../workspace/session/documents/openDocument.ts';
import { joinRuns } from '../joinRuns.ts';
import { copyWith } from '../records/copyWith.ts';
import { type Order, OrderHelper } from '../records/OrderHelper.ts';

type State = {
  /** The opened folders, the outermost first. */
  readonly path: readonly Document[];
  readonly shown: readonly Document[];
  /** What lies beside the open folder. It shows while a finger pulls the open level aside. */
  readonly around?: readonly Document[];
  /** The documents have been loaded at least once. */
  readonly loaded: boolean;
  /** The documents could not be loaded, so there is nothing to show. */
  readonly failed: boolean;
  /** Why the last reload brought nothing. */
  readonly reason: string;
  /** The order that the user has chosen; without one the documents stand as the service sends them. */
  readonly order?: Order;
  /** Nothing else is shown. */
  readonly kind?: Kind | undefined;
  readonly sought?: Sought;
  /** The last assembly that came in without some of its parts. */
  readonly lacking?: Document;
};

const kinds = { part: DocumentType.PartDocument, assembly: DocumentType.AssemblyDocument };
type Kind = keyof typeof kinds;

/** What each entry of the sort menu compares. Documents have other field names than projects. */
const keys: Record<string, (document: Document) => unknown> = {
  projectName: document => document.getName(),
  lastEditTime: document => document.lastEditTime,
  owner: document => document.createUserName,
};

const isLacking = ({ losePartMessage }: Document) => Boolean(losePartMessage);

export class ProjectDocuments extends LoadedState<State> {
  private readonly projectId: string;
  private documents: readonly Document[] = [];
  private folderId = rootCode;
  /** A new document to which the list scrolls with the next reload. */
  private expected = '';

  constructor(projectId: string) {
    super({ path: [], shown: [], loaded: false, failed: false, reason: '' });
    this.projectId = projectId;
  }

  /** The code of the open level. */
  get folderCode(): string {
    return this.state.path.at(-1)?.id ?? rootCode;
  }

  /** Throws when the service doesn't answer. The documents that are shown stay. */
  readonly reload = joinRuns(async () => {
    const { projectId } = this;
    const { loaded } = this.state;
    const holds = watch(() => this.documents);
    try {
      const load = loaded ? documentController.getAllDocumentsOfProject(projectId) : loadProject(projectId);
      const documents = await load;
      this.settle();
      // Somebody has deleted one of them since, and asked for the list again.
      if (!holds()) return;
      const known = new Set(this.documents.filter(isLacking).map(({ id }) => id));
      this.documents = documents;
      const lacking = this.documents.find(document => isLacking(document) && !known.has(document.id));
      this.show({ loaded: true, failed: false });
      if (loaded && lacking) this.set({ lacking });
      this.seekNew();
      this.expected = '';
    } catch (error) {
      this.set({ failed: !loaded, reason: whyNotLoaded(error) });
      // Somebody who sees no documents at all is asked to try again himself.
      if (loaded) this.loadLater(error, () => this.reload().catch(() => {}));
      throw error;
    }
  });

  /** Takes it out of the list at once. The caller then loads the list again. */
  remove(deleted: { id: unknown }): void {
    this.documents = this.documents.filter(({ id }) => id !== deleted.id);
    this.show();
  }

  rename(renamed: { id: unknown }, name: string): void {
    const change = (document: Document) =>
      document.id === renamed.id ? copyWith(document, 'aliasName', name) : document;
    this.documents = this.documents.map(change);
    linkFolders(this.documents);
    this.show();
  }

  /** Without a folder the top level opens. */
  open(folder?: Document): void {
    this.folderId = folder?.id ?? rootCode;
    // What was sought on another level moves nothing here.
    this.show({ sought: undefined });
  }

  /** Returns false at the top level, where there is no level to go up to. */
  up(): boolean {
    const { path } = this.state;
    if (path.length === 0) return false;
    this.open(path.at(-2));
    return true;
  }

  /** A second call for the same kind shows everything again. */
  classify(kind: Kind): void {
    this.show({ kind: this.state.kind === kind ? undefined : kind });
  }

  sort(field: string, ascending: boolean): void {
    this.show({ order: { field, ascending }, sought: { place: 0 } });
  }

  /** What the service has just made is in the list at once, which scrolls to it, also when the next reload moves it. */
  add(document: Document): void {
    this.documents = [...this.documents, document];
    linkFolders(this.documents);
    const { kind } = this.state;
    this.show({ kind: kind && kinds[kind] === document.type ? kind : undefined });
    this.expected = document.id;
    this.seekNew();
  }

  private seekNew(): void {
    const place = this.state.shown.findIndex(({ id }) => id === this.expected);
    if (place >= 0) this.set({ sought: { place } });
  }

  private show(changed: Partial<State> = {}): void {
    // When somebody has deleted the open folder, it has no path and the top level opens.
    const path = pathTo(this.documents.find(({ id }) => id === this.folderId));
    const { order, kind } = { ...this.state, ...changed };
    const type = kind && kinds[kind];
    const inside = (folder?: Document) => {
      const level = folder?.id ?? rootCode;
      const fits = (document: Document) => document.folderCode === level && (!type || document.type === type);
      return sorted(this.documents.filter(fits), order);
    };
    const around = path.length > 0 ? inside(path.at(-2)) : undefined;
    this.set({ ...changed, path, shown: inside(path.at(-1)), around });
  }
}

function sorted(documents: readonly Document[], order?: Order): readonly Document[] {
  const key = order && keys[order.field];
  if (!key) return documents;
  const rows = documents.map(document => ({ document, key: key(document) }));
  const [ordered] = OrderHelper.sortList(rows, [], 'key', order.ascending);
  return ordered.map(({ document }) => document);
}
