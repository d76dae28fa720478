// The version graph of the open document, and the place in it that the workspace shows.
import { type ApiReply, httpClient } from '../../../common/httpClient.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { userSession } from '../../../common/userSession.ts';
import {
  type MicroVersionNode,
  type MicroVersionRecord,
  VersionNode,
  type VersionRecord,
} from './VersionNode.ts';
import { branchColorsOf, orderVersionNodes } from './versionGraph.ts';

type Shown = { activeNode: VersionNode | null; activeMvn: MicroVersionNode | null };
const nothing: Shown = { activeNode: null, activeMvn: null };

class VersionController extends LiveState<Shown> {
  branchHeadNodes: VersionNode[] = [];
  /** In the order of display. */
  versionNodes: VersionNode[] = [];
  /** The node for which a menu is open. */
  ctxSelectedNode: VersionNode | null = null;
  ctxSelectedMvn: MicroVersionNode | null = null;
  tagVersionFromNode: VersionNode | null = null;
  branchColors: ReadonlyMap<string, string> = new Map();
  /** The document whose versions are listed. Late lists of other documents are dropped. */
  private documentId = '';

  constructor() {
    super(nothing);
  }

  get activeNode(): VersionNode | null {
    return this.state.activeNode;
  }

  /** The saved change that the user looks at. */
  get activeMvn(): MicroVersionNode | null {
    return this.state.activeMvn;
  }

  getActiveNode(): VersionNode | MicroVersionNode | null {
    return this.activeMvn ?? this.activeNode;
  }

  setActiveNode(node: VersionNode | MicroVersionNode): void {
    this.set(node instanceof VersionNode ? { activeNode: node } : { activeMvn: node });
  }

  leaveNode(): void {
    this.set(nothing);
  }

  /** Only a branch's working state itself can be changed. */
  nodeEditable(): boolean {
    return this.activeNode?.isVirtual === true && this.activeMvn === null;
  }

  getActiveVersionOfDocument(documentId: string): Promise<VersionRecord | null> {
    return httpClient.insist(`/activeVersionOfDoc/${documentId}`);
  }
  getVersionNode(nodeId: string): Promise<ApiReply<VersionRecord | null>> {
    return httpClient.get(`/versionNode/${nodeId}`);
  }
  /** Not called yet. */
  getMicroVersionNode(mvId: string): Promise<MicroVersionRecord | null> {
    return httpClient.get(`/mvNode/${mvId}`);
  }
  /** Not called yet. */
  getBranchVirtualNode(first: string, second: string): Promise<VersionRecord | null> {
    return httpClient.get(`/branchVirtualNode/${first}/${second}`);
  }

  /** Sets both lists at once, because the order depends on both. Not called yet. */
  async getVersionNodes(documentId: string): Promise<void> {
    this.documentId = documentId;
    this.branchHeadNodes = [];
    this.versionNodes = [];
    const [heads, nodes] = await Promise.all([
      httpClient.get<VersionRecord[]>(`/branchHeads/${documentId}`),
      httpClient.get<VersionRecord[]>(`/versionNodes/${documentId}`),
    ]);
    if (documentId !== this.documentId) return;
    this.branchHeadNodes = heads.map(VersionNode.build);
    this.branchColors = branchColorsOf(this.branchHeadNodes);
    this.versionNodes = orderVersionNodes(nodes.map(VersionNode.build), this.branchHeadNodes);
  }

  addBranch(head: VersionNode): void {
    this.branchHeadNodes.push(head);
    this.branchColors = branchColorsOf(this.branchHeadNodes);
  }

  async reloadVersionNodes(documentId: string): Promise<void> {
    this.documentId = documentId;
    const nodes = await httpClient.get<VersionRecord[]>(`/versionNodes/${documentId}`);
    if (documentId !== this.documentId) return;
    this.versionNodes = orderVersionNodes(nodes.map(VersionNode.build), this.branchHeadNodes);
  }

  reset(): void {
    this.documentId = '';
    this.branchHeadNodes = [];
    this.versionNodes = [];
    this.ctxSelectedNode = null;
    this.ctxSelectedMvn = null;
    this.branchColors = new Map();
  }

  dispose(): void {
    this.reset();
    this.leaveNode();
  }
}

export const versionController = new VersionController();

userSession.onEnd(() => versionController.dispose());
