// What the document list shows of the current project: one folder level, of one type if the user wants so, in the
// order that was chosen.
import { LiveState } from '../../common/LiveState.ts';
import { type Document, DocumentType, rootCode } from '../../workspace/session/documents/Document.ts';
import { documentController } from '../../workspace/session/documents/documentController.ts';
import { loadProject } from '../../workspace/session/documents/openDocument.ts';
import { joinRuns } from '../joinRuns.ts';
import type { Sought } from '../list/useWindow.ts';
import { type Order, OrderHelper } from '../records/OrderHelper.ts';

type State = {
  /** The opened folders, the outermost first. */
  readonly path: readonly Document[];
  readonly shown: readonly Document[];
  /** The first list is there. */
  readonly loaded: boolean;
  /** There is no list because it could not be loaded. */
  readonly failed: boolean;
  /** The order that the user has chosen; without one the documents stand as the service sends them. */
  readonly order?: Order;
  readonly sought?: Sought;
  /** An assembly that has come in without some of its parts since the last time. */
  readonly lacking?: Document;
};

const kinds = { part: DocumentType.PartDocument, assembly: DocumentType.AssemblyDocument };
type Kind = keyof typeof kinds;

/** The sort menu's names for what documents call otherwise. */
const keys: Record<string, (document: Document) => unknown> = {
  projectName: document => document.getName(),
  lastEditTime: document => document.lastEditTime,
  owner: document => document.createUserName,
};

const isLacking = ({ losePartMessage }: Document) => Boolean(losePartMessage);

export class ProjectDocuments extends LiveState<State> {
  private readonly projectId: string;
  private documents: readonly Document[] = [];
  private folderId = rootCode;
  private kind?: Kind;

  constructor(projectId: string) {
    super({ path: [], shown: [], loaded: false, failed: false });
    this.projectId = projectId;
  }

  /** The code of the open level. */
  get folderCode(): string {
    return this.state.path.at(-1)?.id ?? rootCode;
  }

  /** Fails when the service doesn't answer; what is shown stays. */
  readonly reload = joinRuns(async () => {
    const { projectId } = this;
    const { loaded } = this.state;
    this.set({ failed: false });
    try {
      await (loaded ? documentController.getAllDocumentsOfProject(projectId) : loadProject(projectId));
      const known = new Set(this.documents.filter(isLacking).map(({ id }) => id));
      this.documents = [...documentController.documentList];
      const lacking = this.documents.find(document => isLacking(document) && !known.has(document.id));
      this.show({ loaded: true, lacking: loaded ? lacking : undefined });
    } catch (error) {
      this.set({ failed: !loaded });
      throw error;
    }
  });

  /** Without a folder the top level opens. */
  open(folder?: Document): void {
    this.folderId = folder?.id ?? rootCode;
    this.show();
  }

  /** Says whether there was a level to go up to. */
  up(): boolean {
    const { path } = this.state;
    if (path.length === 0) return false;
    this.open(path.at(-2));
    return true;
  }

  /** A second call for the same kind shows everything again. */
  classify(kind: Kind): void {
    this.kind = this.kind === kind ? undefined : kind;
    this.show();
  }

  sort(field: string, ascending: boolean): void {
    this.show({ order: { field, ascending }, sought: { place: 0 } });
  }

  /** After a document was made here: loads anew and shows it. */
  async showNew(id: string): Promise<void> {
    await this.reload();
    const place = this.state.shown.findIndex(document => document.id === id);
    if (place >= 0) this.set({ sought: { place } });
  }

  private show(changed: Partial<State> = {}): void {
    // A folder that somebody deleted has no path any more: the top level opens in its place.
    const path = documentController.getFolderPathByFolderCode(this.folderId);
    const level = path.at(-1)?.id ?? rootCode;
    const type = this.kind && kinds[this.kind];
    const shown = this.documents.filter(
      document => document.folderCode === level && (!type || document.type === type),
    );
    const { order } = { ...this.state, ...changed };
    this.set({ ...changed, path, shown: sorted(shown, order) });
  }
}

function sorted(documents: readonly Document[], order?: Order): readonly Document[] {
  const key = order && keys[order.field];
  if (!key) return documents;
  const rows = documents.map(document => ({ document, key: key(document) }));
  const [ordered] = OrderHelper.sortList(rows, [], 'key', order.ascending);
  return ordered.map(({ document }) => document);
}
