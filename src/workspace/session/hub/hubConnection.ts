// The open workspace's one connection to the service: it announces the user, loads the document and sends commands.
// What belongs to an opening dies with it: `stop` and the next `init` drop every late answer.
import { eventBus } from '../../../common/eventBus.ts';
import { ws_baseURL } from '../../../common/settings.ts';
import { holdDataMode } from '../../../modeldata/reader/dataMode.ts';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { ModelDataParser } from '../../model/ModelDataParser.ts';
import { enableLightMode } from '../../scene/displayToggles.ts';
import { appManager } from '../appManager.ts';
import { canEdit } from '../canEdit.ts';
import { DocumentType } from '../documents/Document.ts';
import { documentController } from '../documents/documentController.ts';
import { followers } from '../following/followers.ts';
import { following } from '../following/following.ts';
import { opening } from '../opening.ts';
import { openPlace } from '../openPlace.ts';
import { projectAccessController } from '../projectAccessController.ts';
import { thumbnailService } from '../thumbnails/thumbnailService.ts';
import { versionController } from '../versions/versionController.ts';
import type { KernelCommand } from './KernelCommand.ts';
import { KernelRequests } from './KernelRequests.ts';
import type { ReplyQueue } from './ReplyQueue.ts';
import { readMessage } from './readMessage.ts';
import { StompClient, type Subscription } from './StompClient.ts';
import { showLoadedModel } from './showLoadedModel.ts';
import { subscribeCoeditors } from './subscribeCoeditors.ts';
import { subscribeComments } from './subscribeComments.ts';
import { subscribeNotices, subscribeProjectNotices } from './subscribeNotices.ts';

type MicroversionOperation = {
  OperationType: string;
  /** Shown in the version history. */
  OperationTarget: string;
  Commands: readonly KernelCommand[];
};

/** The service takes up a connection and names its session at once; without that there is nothing to wait for. */
const sessionPatience = 15_000;

export class HubConnection {
  client?: StompClient;
  sessionId = '';
  projectId = '';
  /** They belong to the loaded version and are made anew with each load. */
  specificSubscriptions: Subscription[] = [];
  loadDocSubscription?: Subscription;
  private coeditorsSubscribed = false;
  /** The document where co-editors see this user. */
  private location = '';
  private loaded = false;
  private readonly kernel = new KernelRequests();
  private releaseDataMode = () => {};
  private endListening = () => {};

  /** A fresh connection for one opening of the workspace. */
  init(): void {
    this.stop();
    this.client = new StompClient(`${ws_baseURL}/workspaceHub`, reason => {
      console.warn('the hub was lost:', reason);
      eventBus.emit('showRefreshTip');
    });
    this.endListening = projectAccessController.subscribe(() => this.subscribeAsWriter());
  }

  connect(onReady: () => void): void {
    const client = this.client;
    this.projectId = appManager.projectId;
    // The id of the last connection would pass for this one's when the rights arrive first.
    this.sessionId = '';
    if (!client) return;
    const patience = setTimeout(() => client.lose('no session'), sessionPatience);
    client.connect(() => {
      client.subscribe('/user/session', body => {
        clearTimeout(patience);
        this.sessionId = new TextDecoder().decode(body);
        this.enterProject(client);
        onReady();
      });
      setTimeout(() => client.send('/getSession'), 50);
    });
  }

  /** Harmless when there is nothing to stop. */
  stop(): void {
    this.endListening();
    this.client?.disconnect();
    this.client = undefined;
    this.clearSubscriptions();
    this.releaseDataMode();
    documentController.loadingInProgress = false;
  }

  /** Whether notices can be sent. */
  clientAvailable(): boolean {
    return this.client?.connected ?? false;
  }

  clearSubscriptions(): void {
    this.coeditorsSubscribed = false;
    this.location = '';
    this.loaded = false;
    this.specificSubscriptions = [];
    this.loadDocSubscription = undefined;
    this.kernel.clear();
  }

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
      this.tellLocation();
      return;
    }
    const client = this.client;
    const { mode, release } = await holdDataMode();
    if (client !== this.client || !client) return release();
    // Another load may have begun meanwhile.
    this.leaveVersion();
    this.releaseDataMode();
    this.releaseDataMode = release;
    const topic = `/loadDocument/${documentId}/${nodeId}/${this.sessionId}`;
    const loading = client.subscribe(topic, body => this.receiveModel(body, loading));
    this.loadDocSubscription = loading;
    client.awaitModel();
    client.send('/loadDocument', {
      projectId: this.projectId,
      nodeId,
      documentId,
      oldDocId,
      oldMvId,
      needSerialization: needSerialization || backendRender,
      backendRender,
      dataMode: mode,
    });
  }

  /** `lost` is called when there is no reply for a while, or can't be one. */
  executeCommands(
    commands: readonly KernelCommand[],
    callback?: (reply: Message) => void,
    lost?: () => void,
  ): void {
    if (documentController.loadingInProgress || !canEdit()) lost?.();
    else this.sendCommands(this.kernel.command, '/executeCommands', commands, callback, lost);
  }

  executeCommandsAndBroadcast(commands: readonly KernelCommand[], callback?: (reply: Message) => void): void {
    if (!canEdit()) return;
    this.sendCommands(this.kernel.broadcast, '/executeCommandsAndBroadcast', commands, callback);
  }

  queryCommands(commands: readonly KernelCommand[], callback?: (reply: Message) => void): void {
    if (documentController.loadingInProgress) return;
    this.sendCommands(this.kernel.query, '/queryCommands', commands, callback);
  }

  saveMicroversion(operation: MicroversionOperation, callback?: () => void): void {
    if (!canEdit()) return;
    const { documentId, nodeId: activeNodeId } = openPlace();
    const headers = { projectId: this.projectId, documentId, activeNodeId };
    this.kernel.ask(this.kernel.saved, '/saveMicroversion', headers, operation, callback);
  }

  /** From here on the registries belong to the next version: what co-editors still change in this one stays out. */
  private leaveVersion(): void {
    this.loaded = false;
    this.kernel.leaveVersion();
    this.loadDocSubscription?.unsubscribe();
    for (const subscription of this.specificSubscriptions) subscription.unsubscribe();
    this.specificSubscriptions = [];
  }

  /** Announces this user. The list of co-editors comes as the answer, so whoever may see it subscribes before. */
  private async enterProject(client: StompClient): Promise<void> {
    await projectAccessController.answered;
    if (client !== this.client) return;
    following.connect(this);
    followers.connect(this);
    this.subscribeAsWriter();
    this.location = openPlace().documentId;
    client.send('/connectProject', {
      projectId: this.projectId,
      documentId: this.location,
      projectName: appManager.projectInfo?.projectName ?? '',
    });
  }

  /** Makes the subscriptions that only a writer has and that are still missing: rights and version may arrive late. */
  subscribeAsWriter(): void {
    if (!this.sessionId || !this.client?.connected || !projectAccessController.isWritable()) return;
    if (!this.coeditorsSubscribed) {
      subscribeCoeditors(this.client, this.projectId, this.sessionId);
      subscribeProjectNotices(this.client, `${this.projectId}/${this.sessionId}`);
      subscribeComments(this.client, this.projectId);
    }
    this.coeditorsSubscribed = true;
    if (!this.loaded) return;
    this.kernel.subscribe(this.client, this.sessionId);
    if (this.specificSubscriptions.length === 0) this.subscribeVersion(this.client);
  }

  private subscribeVersion(client: StompClient): void {
    if (!versionController.nodeEditable()) return;
    const { documentId, nodeId } = openPlace();
    const changes = client.subscribe(`/syncCommands/${nodeId}/${documentId}/${this.sessionId}`, body => {
      readMessage(body, () => this.specificSubscriptions.includes(changes))
        .then(message => message && ModelDataParser.parseModelData(message))
        .catch(error => {
          console.error("a co-editor's change", error);
          eventBus.emit('showRefreshTip');
        });
    });
    const notices = subscribeNotices(client, `${documentId}/${nodeId}/${this.sessionId}`);
    this.specificSubscriptions.push(changes, ...notices);
  }

  private async receiveModel(body: Uint8Array<ArrayBuffer>, loading: Subscription): Promise<void> {
    const current = () => loading === this.loadDocSubscription;
    documentController.loadingInProgress = false;
    this.client?.stopAwaitingModel();
    if (documentController.activeDocument?.type === DocumentType.PdfDocument) {
      opening.finish();
      return;
    }
    try {
      const message = await readMessage(body, current);
      if (!current()) return;
      const refusal = refusalOf(message);
      if (refusal) return opening.fail(refusal);
      showLoadedModel(message);
    } catch (error) {
      if (current()) opening.breakOff(error, unreadable);
      return;
    }
    opening.finish();
    this.loaded = true;
    thumbnailService.documentShown();
    this.subscribeAsWriter();
    this.tellLocation();
  }

  /** Co-editors see where this user has gone, followers whether they can come along. */
  private tellLocation(): void {
    followers.versionLoaded();
    const { documentId } = openPlace();
    if (!projectAccessController.isWritable() || !this.location || documentId === this.location) return;
    this.location = documentId;
    this.client?.send('/syncDocumentLocation', { projectId: this.projectId, documentId });
  }

  private sendCommands(
    queue: ReplyQueue<Message>,
    destination: string,
    commands: readonly KernelCommand[],
    callback?: (reply: Message) => void,
    lost?: () => void,
  ): void {
    const { documentId, nodeId: mvId } = openPlace();
    const headers = { projectId: this.projectId, mvId, documentId };
    this.kernel.ask(queue, destination, headers, commands, callback, lost);
  }
}

const unreadable = '加载失败，请稍后再试！';

/** Why the service sends no model; nothing when it sends one. */
function refusalOf(message: Message | undefined): string | undefined {
  if (!message || ModelDataReader.getData(message) || ModelDataReader.getStatus(message) === 0)
    return undefined;
  return ModelDataReader.getDescription(ModelDataReader.getError(message)) || unreadable;
}

export const hubConnection = new HubConnection();
