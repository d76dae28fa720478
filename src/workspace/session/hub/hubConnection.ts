// The open workspace's one connection to the service: it loads the document, carries commands and their replies, and
// tells who else is there. What belongs to an opening dies with it: `stop` and the next `init` drop every late answer.
import { AesCipher } from '../../../common/aesCipher.ts';
import { eventBus } from '../../../common/eventBus.ts';
import { ws_baseURL } from '../../../common/settings.ts';
import { holdDataMode } from '../../../modeldata/reader/dataMode.ts';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { ModelDataParser } from '../../model/ModelDataParser.ts';
import { enableChunkedStreaming, enableLightMode } from '../../scene/displayToggles.ts';
import { appManager } from '../appManager.ts';
import { type CoeditorRecord, coeditorManager } from '../coeditors/coeditorManager.ts';
import { DocumentType } from '../documents/Document.ts';
import { documentController } from '../documents/documentController.ts';
import { projectAccessController } from '../projectAccessController.ts';
import { versionController } from '../versions/versionController.ts';
import type { KernelCommand } from './KernelCommand.ts';
import { ReplyQueue } from './ReplyQueue.ts';
import { StompClient, type Subscription } from './StompClient.ts';
import { showLoadedModel } from './showLoadedModel.ts';

export type MicroversionOperation = {
  OperationType: string;
  /** Shown in the version history. */
  OperationTarget: string;
  Commands: readonly KernelCommand[];
};
type Body = Uint8Array<ArrayBuffer>;

/** The service takes up a connection and names its session at once; without that there is nothing to wait for. */
const sessionPatience = 15_000;

export class HubConnection {
  client?: StompClient;
  sessionId = '';
  projectId = '';
  /** Whether the reply topics are subscribed on this connection. */
  isGenericSubcribed = false;
  /** They belong to the loaded version and are made anew with each load. */
  specificSubscriptions: Subscription[] = [];
  loadDocSubscription?: Subscription;
  private coeditorsSubscribed = false;
  private loaded = false;
  private readonly commandReplies = new ReplyQueue<Message>();
  private readonly broadcastReplies = new ReplyQueue<Message>();
  private readonly queryReplies = new ReplyQueue<Message>();
  private readonly savedReplies = new ReplyQueue<void>();
  private readonly replies = [
    this.commandReplies,
    this.broadcastReplies,
    this.queryReplies,
    this.savedReplies,
  ];
  private timer?: ReturnType<typeof setTimeout>;
  private releaseDataMode = () => {};
  private accessListener = 0;

  /** A fresh connection for one opening of the workspace. */
  init(): void {
    this.stop();
    this.client = new StompClient(`${ws_baseURL}/workspaceHub`, reason => {
      console.warn('the hub was lost:', reason);
      clearTimeout(this.timer);
      eventBus.emit('showRefreshTip');
    });
    this.accessListener = eventBus.on('getAccess', () => this.subscribeAsWriter());
  }

  connect(onReady: () => void): void {
    const client = this.client;
    this.projectId = appManager.projectId;
    // The id of the last connection would pass for this one's when the rights arrive first.
    this.sessionId = '';
    if (!client) return;
    const giveUp = () => eventBus.emit('showRefreshTip');
    this.timer = setTimeout(giveUp, sessionPatience);
    client.connect(() => {
      clearTimeout(this.timer);
      client.subscribe('/user/session', body => {
        clearTimeout(this.timer);
        this.sessionId = text(body);
        this.enterProject(client).then(() => client === this.client && onReady());
      });
      this.timer = setTimeout(() => {
        client.send('/getSession');
        this.timer = setTimeout(giveUp, sessionPatience);
      }, 50);
    });
  }

  /** Harmless when there is nothing to stop. */
  stop(): void {
    clearTimeout(this.timer);
    eventBus.off('getAccess', this.accessListener || -1);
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
    this.isGenericSubcribed = false;
    this.coeditorsSubscribed = false;
    this.loaded = false;
    this.specificSubscriptions = [];
    this.loadDocSubscription = undefined;
    for (const replies of this.replies) replies.clear();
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
    enableChunkedStreaming(false);
    this.leaveVersion();
    if (documentController.activeDocument?.type === DocumentType.DrawingDocument) {
      documentController.loadingInProgress = false;
      eventBus.emit('loadFinish');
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

  executeCommands(commands: readonly KernelCommand[], callback?: (reply: Message) => void): void {
    if (documentController.loadingInProgress || !canEdit()) return;
    this.commandReplies.expect(callback);
    this.sendCommands('/executeCommands', commands);
  }

  executeCommandsAndBroadcast(commands: readonly KernelCommand[], callback?: (reply: Message) => void): void {
    if (!canEdit()) return;
    this.broadcastReplies.expect(callback);
    this.sendCommands('/executeCommandsAndBroadcast', commands);
    eventBus.emit('cmdExecuting');
  }

  queryCommands(commands: readonly KernelCommand[], callback?: (reply: Message) => void): void {
    if (documentController.loadingInProgress) return;
    this.queryReplies.expect(callback);
    this.sendCommands('/queryCommands', commands);
  }

  saveMicroversion(operation: MicroversionOperation, callback?: () => void): void {
    if (!canEdit()) return;
    this.savedReplies.expect(callback);
    const headers = {
      projectId: this.projectId,
      documentId: documentController.activeDocument?.id ?? '',
      activeNodeId: versionController.activeNode?.id ?? '',
    };
    this.client?.send('/saveMicroversion', headers, JSON.stringify(operation));
  }

  /** From here on the registries belong to the next version: what co-editors still change in this one stays out. */
  private leaveVersion(): void {
    this.loaded = false;
    this.loadDocSubscription?.unsubscribe();
    for (const subscription of this.specificSubscriptions) subscription.unsubscribe();
    this.specificSubscriptions = [];
  }

  /** Announces this user. The list of co-editors comes as the answer, so whoever may see it subscribes before. */
  private async enterProject(client: StompClient): Promise<void> {
    await projectAccessController.known();
    if (client !== this.client) return;
    this.subscribeAsWriter();
    client.send('/connectProject', {
      projectId: this.projectId,
      documentId: documentController.activeDocument?.id ?? '',
      projectName: appManager.projectInfo?.projectName ?? '',
    });
  }

  /** Makes the subscriptions that only a writer has and that are still missing: rights and version may arrive late. */
  subscribeAsWriter(): void {
    if (!this.sessionId || !this.client?.connected || !projectAccessController.isWritable()) return;
    if (!this.coeditorsSubscribed) this.subscribeCoeditors(this.client);
    if (!this.loaded) return;
    if (!this.isGenericSubcribed) this.subscribeReplies(this.client);
    if (this.specificSubscriptions.length === 0) this.subscribeVersion(this.client);
  }

  private subscribeCoeditors(client: StompClient): void {
    this.coeditorsSubscribed = true;
    coeditorManager.connectionId = this.sessionId;
    const located = (coeditor: CoeditorRecord): CoeditorRecord => ({
      ...coeditor,
      documentLocation: documentController.getDocumentNameById(coeditor.documentId),
    });
    client.subscribe('/user/getCoeditors', body => {
      const coeditors: CoeditorRecord[] = JSON.parse(text(body));
      coeditorManager.initCoeditors(coeditors.map(located), this.sessionId);
    });
    client.subscribe(`/addCoeditor/${this.projectId}`, body => {
      const coeditor: CoeditorRecord | null = JSON.parse(text(body));
      if (coeditor) coeditorManager.addCoeditor(located(coeditor));
    });
    client.subscribe(`/removeCoeditor/${this.projectId}`, body => removeCoeditor(text(body)));
  }

  private subscribeReplies(client: StompClient): void {
    this.isGenericSubcribed = true;
    for (const replies of this.replies) replies.giveUpWaiting();
    const answer = (replies: ReplyQueue<Message>) => (body: Body) => {
      // Taken now: deciphering takes its time, and the next reply may be there before it ends.
      const callback = replies.take();
      this.read(body)
        .then(message => message && callback?.(message))
        .catch(reportReply);
    };
    const answerCommand = (replies: ReplyQueue<Message>) => (body: Body) => {
      eventBus.emit('cmdFinish');
      answer(replies)(body);
    };
    client.subscribe('/user/commandResult', answerCommand(this.commandReplies));
    client.subscribe('/user/commandResultBroadcast', answerCommand(this.broadcastReplies));
    client.subscribe(`/onSaveMicroversion/${this.sessionId}`, () => this.savedReplies.take()?.());
    client.subscribe('/user/queryCommandResult', answer(this.queryReplies));
  }

  private subscribeVersion(client: StompClient): void {
    if (!versionController.nodeEditable()) return;
    const { activeNode } = versionController;
    const topic = `/syncCommands/${activeNode?.id}/${documentController.activeDocument?.id}/${this.sessionId}`;
    const changes = client.subscribe(topic, body => {
      this.read(body)
        .then(message => {
          if (message && this.specificSubscriptions.includes(changes))
            ModelDataParser.parseModelData(message);
        })
        .catch(reportReply);
    });
    this.specificSubscriptions.push(changes);
  }

  private async receiveModel(body: Body, loading: Subscription): Promise<void> {
    const current = () => loading === this.loadDocSubscription;
    documentController.loadingInProgress = false;
    if (documentController.activeDocument?.type === DocumentType.PdfDocument) {
      eventBus.emit('loadFinish');
      return;
    }
    try {
      const message = await this.read(body);
      if (!current()) return;
      showLoadedModel(message);
    } catch (error) {
      if (!current()) return;
      console.error('the document could not be loaded', error);
      eventBus.emit('showRefreshTip');
      return;
    }
    eventBus.emit('loadFinish');
    this.loaded = true;
    this.subscribeAsWriter();
  }

  /** Nothing when the reply is empty or the connection that brought it has ended meanwhile. */
  private async read(body: Body): Promise<Message | undefined> {
    const client = this.client;
    const content = await AesCipher.decrypt(body);
    return client === this.client ? ModelDataReader.parse(content) : undefined;
  }

  private sendCommands(destination: string, commands: readonly KernelCommand[]): void {
    const headers = {
      projectId: this.projectId,
      mvId: versionController.activeNode?.id ?? '',
      documentId: documentController.activeDocument?.id ?? '',
    };
    this.client?.send(destination, headers, JSON.stringify(commands));
  }
}

const text = (body: Body) => new TextDecoder().decode(body);
const canEdit = () => projectAccessController.isWritable() && versionController.nodeEditable();
const reportReply = (error: unknown) => console.error('hub reply', error);

function removeCoeditor(connectionId: string): void {
  if (!connectionId) return;
  const { following } = coeditorManager;
  if (following?.connectionId === connectionId) {
    eventBus.emit('leaveWorkspace', following);
    coeditorManager.restoreNormalFromFollower();
  }
  coeditorManager.removeCoeditor(connectionId);
}

export const hubConnection = new HubConnection();
