// The open workspace's one connection to the service: it announces the user, and loads the document.
// What belongs to an opening dies with it: `stop` and the next `init` drop every late answer.
import { eventBus } from '../../../common/eventBus.ts';
import { Refusal } from '../../../common/httpClient.ts';
import { newestOnly } from '../../../common/watch.ts';
import { holdDataMode } from '../../../modeldata/reader/dataMode.ts';
import { ws_baseURL } from '../../../settings.ts';
import { enableLightMode } from '../../scene/displayToggles.ts';
import { appManager } from '../appManager.ts';
import { coeditorManager } from '../coeditors/coeditorManager.ts';
import { syncHub } from '../coeditors/syncHub.ts';
import { connectComments } from '../comments/projectComments.ts';
import { DocumentType } from '../documents/Document.ts';
import { documentController } from '../documents/documentController.ts';
import { openPlace } from '../documents/openPlace.ts';
import { requestBackendRender } from '../documents/requestBackendRender.ts';
import { followers } from '../following/followers.ts';
import { following } from '../following/following.ts';
import { HeldTopics } from '../hub/HeldTopics.ts';
import { kernel } from '../hub/kernel.ts';
import { readMessage } from '../hub/readMessage.ts';
import { StompClient, type Subscription } from '../hub/StompClient.ts';
import { opening } from '../opening.ts';
import { projectAccessController } from '../projectAccessController.ts';
import { thumbnailService } from '../thumbnails/thumbnailService.ts';
import { versionController } from '../versions/versionController.ts';
import { documentCache, type Key } from './documentCache.ts';
import { isReading } from './isReading.ts';
import { refusalOf, showLoadedModel, unreadable } from './showLoadedModel.ts';
import { subscribeChanges } from './subscribeChanges.ts';
import { subscribeCoeditors } from './subscribeCoeditors.ts';
import { subscribeComments } from './subscribeComments.ts';
import { subscribeNames, subscribeNotices, subscribeProjectNotices } from './subscribeNotices.ts';

/** A model that was asked for. */
type Load = {
  loading: Subscription;
  /** Where this device keeps it, and what it has kept there. */
  key: Key | undefined;
  kept: Uint8Array<ArrayBuffer> | undefined;
  /** The service draws it, and its thumbnail too. */
  backendRender: boolean;
};

/** The hub names a session at once, in milliseconds. */
const answerPatience = 5000;

export class HubConnection {
  client?: StompClient;
  sessionId = '';
  projectId = '';
  private loadDocSubscription?: Subscription;
  /** Notices about the project, for users who may write. */
  private project?: HeldTopics;
  /** Notices about the loaded version, for users who may write. Each load makes a new one. */
  private version?: HeldTopics;
  private model: 'none' | 'awaited' | 'shown' = 'none';
  private readonly begin = newestOnly();
  private releaseDataMode = () => {};
  private endListening = () => {};

  /** A fresh connection for one opening of the workspace. `tryAgain` is asked when the service doesn't take it. */
  init(tryAgain = async () => false): void {
    this.stop();
    const client = new StompClient(`${ws_baseURL}/workspaceHub`, {
      lost: async reason => {
        console.warn('the hub was lost:', reason);
        if (!this.sessionId && (await tryAgain())) return;
        if (client !== this.client) return;
        if (reason instanceof Refusal) eventBus.emit('rightsChanged', reason.message);
        else eventBus.emit('showRefreshTip');
        kernel.close();
      },
      silent: missed => {
        const isHeard = missed <= this.mayMiss();
        // It may be dead for ever, and what the user writes about a scan would go nowhere.
        if (!isHeard && isReading()) eventBus.emit('showRefreshTip');
        else opening.hear(isHeard);
      },
    });
    this.client = client;
    this.endListening = projectAccessController.subscribe(() => this.listenAsWriter());
  }

  connect(onReady: () => void): void {
    const client = this.client;
    this.projectId = appManager.projectId;
    // If the rights arrived first, the id of the last connection would be taken for this one's.
    this.sessionId = '';
    if (!client) return;
    client.connect(() => {
      client.subscribe('/user/session', body => {
        // Later answers only show that the connection works.
        if (this.sessionId) return;
        this.sessionId = new TextDecoder().decode(body);
        this.enterProject(client);
        onReady();
      });
      setTimeout(() => this.knock(), 50);
    });
  }

  /** Does nothing when no workspace is open. */
  stop(): void {
    this.endListening();
    kernel.leaveVersion();
    this.client?.disconnect();
    this.client = undefined;
    this.clearSubscriptions();
    this.releaseDataMode();
    documentController.loadingInProgress = false;
  }

  /** Finds out soon whether the connection still works. A device that has slept or changed networks can't know. */
  knock(): void {
    if (this.clientAvailable()) this.client?.knock('/getSession', answerPatience);
  }

  /** How many beats may fail to come. A model holds them up for minutes, and a change of co-editors for some time. */
  private mayMiss(): number {
    if (this.model === 'awaited') return Number.POSITIVE_INFINITY;
    return kernel.isChanging || coeditorManager.hasCompany(openPlace().documentId) ? 6 : 3;
  }

  /** Whether notices can be sent. */
  clientAvailable(): boolean {
    return this.client?.connected ?? false;
  }

  clearSubscriptions(): void {
    this.project = undefined;
    this.version = undefined;
    this.model = 'none';
    this.loadDocSubscription = undefined;
    kernel.close();
  }

  /** Without `needSerialization` it may take a saved version's model from this device. */
  async loadDocument(
    nodeId: string,
    documentId = '',
    oldDocId = '',
    oldMvId = '',
    needSerialization = true,
    backendRender = false,
  ): Promise<void> {
    enableLightMode(false);
    this.leaveVersion();
    if (documentController.activeDocument?.type === DocumentType.DrawingDocument) {
      documentController.loadingInProgress = false;
      opening.finish();
      this.tellPlace();
      return;
    }
    const { client } = this;
    const isNewest = this.begin();
    if (backendRender) await requestBackendRender(documentId, nodeId);
    const { mode, release } = await holdDataMode();
    const mayBeKept = !needSerialization && !backendRender;
    const key = mayBeKept ? await documentCache.keyOf(documentId, nodeId, mode) : undefined;
    const kept = key && (await documentCache.getDocFromCache(key));
    if (!client || client !== this.client || !isNewest()) return release();
    this.releaseDataMode();
    this.releaseDataMode = release;
    const topic = `/loadDocument/${documentId}/${nodeId}/${this.sessionId}`;
    const loading = client.subscribe(topic, body =>
      this.receiveModel(body, { loading, key, kept, backendRender }),
    );
    this.loadDocSubscription = loading;
    this.listenToVersion(client);
    this.model = 'awaited';
    client.send('/loadDocument', {
      projectId: this.projectId,
      nodeId,
      documentId,
      oldDocId,
      oldMvId,
      needSerialization: !kept,
      backendRender,
      dataMode: mode,
    });
    eventBus.emit('modelAsked');
  }

  /** The registries now belong to the next version, so further changes of this one must not reach them. */
  private leaveVersion(): void {
    this.model = 'none';
    kernel.leaveVersion();
    this.loadDocSubscription?.unsubscribe();
    this.version?.close();
    this.version = undefined;
  }

  /** Announces this user. The list of co-editors comes as the answer. */
  private enterProject(client: StompClient): void {
    following.connect(this);
    followers.connect(this);
    syncHub.connect(this);
    connectComments(this);
    this.project = new HeldTopics(client);
    subscribeCoeditors(this.project, this.projectId, this.sessionId);
    subscribeProjectNotices(this.project, `${this.projectId}/${this.sessionId}`);
    subscribeNames(client, `${this.projectId}/${this.sessionId}`);
    subscribeComments(this.project, this.projectId);
    this.listenAsWriter();
    client.send('/connectProject', {
      projectId: this.projectId,
      documentId: openPlace().documentId,
      projectName: appManager.projectInfo?.projectName ?? '',
    });
  }

  /** Listens before the model is asked for, because later changes of co-editors aren't in that. */
  private listenToVersion(client: StompClient): void {
    if (documentController.activeDocument?.type === DocumentType.PdfDocument) return;
    const place = openPlace();
    const version = new HeldTopics(client);
    this.version = version;
    if (versionController.nodeEditable())
      subscribeChanges(version, place, this.sessionId, () => this.version === version);
    subscribeNotices(version, place, this.sessionId);
    this.listenAsWriter();
  }

  /** Hands on the notices if the user may write. Rights and model can arrive in either order. */
  private listenAsWriter(): void {
    if (!projectAccessController.isKnown) return;
    if (!projectAccessController.isWritable()) {
      this.project?.close();
      this.version?.close();
      return;
    }
    this.project?.open();
    if (this.model !== 'shown' || !this.client) return;
    kernel.connect(this.client, this.sessionId);
    this.version?.open();
  }

  private async receiveModel(body: Uint8Array<ArrayBuffer>, load: Load): Promise<void> {
    const { loading, key, kept, backendRender } = load;
    const current = () => loading === this.loadDocSubscription;
    documentController.loadingInProgress = false;
    this.model = 'none';
    this.tellPlace();
    if (documentController.activeDocument?.type === DocumentType.PdfDocument) {
      opening.finish();
      return;
    }
    try {
      const message = await readMessage(kept ?? body, current);
      if (!current()) return;
      const refusal = refusalOf(message);
      if (refusal) return opening.fail(refusal);
      showLoadedModel(message);
      if (key && message && !kept) documentCache.putDocToCache(key, body);
    } catch (error) {
      // The next attempt would find the same.
      if (kept) documentCache.clear();
      if (current()) opening.breakOff(error, unreadable);
      return;
    }
    opening.finish();
    this.model = 'shown';
    if (!backendRender) thumbnailService.documentShown();
    this.listenAsWriter();
  }

  /** Tells co-editors where this user has gone, and followers whether they can come along. */
  private tellPlace(): void {
    followers.versionLoaded();
    if (!projectAccessController.isWritable()) return;
    const { documentId } = openPlace();
    this.client?.send('/syncDocumentLocation', { projectId: this.projectId, documentId });
  }
}

export const hubConnection = new HubConnection();
