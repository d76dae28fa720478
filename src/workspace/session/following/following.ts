// Follow mode: this user sees what a co-editor does. Either side can end it.
import { eventBus } from '../../../common/eventBus.ts';
import { say } from '../../../common/notice.ts';
import { scene } from '../../scene/currentScene.ts';
import { RenderMode } from '../../scene/enums.ts';
import { showRenderMode } from '../../scene/showRenderMode.ts';
import { Lifetime, whileOpen } from '../../scene/workspaceLife.ts';
import { type Coeditor, coeditorManager } from '../coeditors/coeditorManager.ts';
import { type Notice, readNotice, SyncOperationType } from '../coeditors/notices.ts';
import { openPlace } from '../documents/openPlace.ts';
import type { Hub } from '../hub/Hub.ts';
import { readMessage } from '../hub/readMessage.ts';
import { opening } from '../opening.ts';
import { readHidden, showHidden } from '../view/hiddenInside.ts';
import { showMovement } from '../view/sharedView.ts';
import {
  leaveFollowedEdit,
  leaveFollowedPreview,
  leaveFollowedSketch,
  setInstanceTransparent,
  showFollowedCommand,
} from './followedCommands.ts';
import { followers } from './followers.ts';
import { showPick } from './pickSync.ts';

/** How long a co-editor's device may take to answer. */
const patience = 10_000;
const forbidden = '该用户暂时不允许被跟随';

const isTrue = (value?: string) => value === 'true';
const showPointer = ({ x, y, z }: Notice) =>
  coeditorManager.showPointer(Number(x) || 0, Number(y) || 0, Number(z) || 0);

class Following {
  private hub?: Hub;
  private readonly life = new Lifetime();
  private waiting?: ReturnType<typeof setTimeout>;
  /** The connection of the co-editor who was asked last. */
  private asked = '';
  /** He has answered that he is in this document, too. */
  private hasMet = false;

  /** Once on each connection. */
  connect(hub: Hub): void {
    this.hub = hub;
    hub.client?.subscribe('/user/startFollowingAck', body => this.takeAnswer(readNotice(body)));
  }

  follow(coeditor: Coeditor): void {
    const client = this.hub?.client;
    if (!client?.connected) return;
    if (coeditorManager.isFollowee()) followers.leave('正在跟随其他用户');
    this.stop();
    this.hasMet = false;
    coeditorManager.setFollowing(coeditor);
    this.life.add(whileOpen(() => this.stop()));
    this.life.add(opening.subscribe(() => opening.state.lost && this.stop()));
    if (scene) this.life.add(scene.cameraControl.hold());
    const hidden = readHidden();
    this.life.add(() => showHidden(hidden));
    this.lookOn(coeditor.connectionId);
    client.send('/startFollowing', { username: coeditor.userName }, coeditor.connectionId);
    this.asked = coeditor.connectionId;
    this.waiting = setTimeout(() => this.stop(forbidden), patience);
    this.life.add(() => clearTimeout(this.waiting));
  }

  stop(reason = ''): void {
    const { following } = coeditorManager;
    if (!following) return;
    this.tellEnd(following);
    this.end(reason);
  }

  /** Ends it on this side. The other side knows already. */
  end(reason = ''): void {
    coeditorManager.setFollowing(null);
    this.life.end();
    if (reason) say(reason);
  }

  private tellEnd({ userName: username, connectionId }: Coeditor): void {
    this.hub?.client?.send('/stopFollowing', { username }, connectionId);
  }

  /** Whoever is slow may answer when this user follows somebody else, or nobody. Some clients don't say who they are. */
  private takeAnswer({ followable, connectionId = this.asked, ...place }: Notice): void {
    const sender = coeditorManager.getCoeditor(connectionId);
    const isFollowed = connectionId === coeditorManager.following?.connectionId;
    if (isFollowed) clearTimeout(this.waiting);
    if (isFollowed && isTrue(followable)) this.compare(place);
    else if (isFollowed) this.end(forbidden);
    else if (sender && isTrue(followable)) this.tellEnd(sender);
  }

  private compare({ documentId, nodeId }: Notice): void {
    const own = openPlace();
    if (documentId !== own.documentId) this.stop('被跟随者与当前文档不一致，暂不支持跟随');
    else if (nodeId !== own.nodeId) this.stop('被跟随者与当前分支不一致，暂不支持跟随');
    else this.hasMet = true;
  }

  /** What he does in another document must not show in this one. Until he answers, the list tells where he is. */
  private isHere(): boolean {
    return this.hasMet || coeditorManager.following?.documentId === openPlace().documentId;
  }

  private endedBecause(reason: string): void {
    const name = coeditorManager.following?.userName;
    this.end(`${name}${reason}, ${name} 已停止被跟随`);
  }

  private lookOn(followee: string): void {
    const hub = this.hub as Hub;
    const hear: Record<string, (told: Notice) => void> = {
      syncRenderMode: ({ renderMode }) => {
        const mode = Object.values(RenderMode).find(known => String(known) === renderMode);
        if (mode !== undefined) showRenderMode(mode);
      },
      syncSetInstanceTransparent: ({ instanceId = '', transparent }) =>
        setInstanceTransparent(instanceId, isTrue(transparent)),
      syncPick: ({ topoIdString = '', ctrl }) => showPick(topoIdString, isTrue(ctrl)),
      syncMovement: told => {
        showMovement(told);
        showPointer(told);
      },
      // Some clients tell of the camera or of the mouse alone.
      syncCamera: showMovement,
      syncMouse: showPointer,
    };
    for (const [name, take] of Object.entries(hear))
      this.subscribe(`/${name}/${followee}`, told => this.isHere() && take(told));
    this.subscribe(`/syncSwitchDoc/${followee}`, place => this.compare(place));
    this.subscribe(`/followeeLeave/${followee}`, ({ message = '' }) => this.endedBecause(message));
    this.subscribe(`/removeFollower/${coeditorManager.connectionId}`, () =>
      this.endedBecause('已结束您的跟随'),
    );
    this.lookAtCommands(hub, followee);
  }

  private subscribe(topic: string, take: (told: Notice) => void): void {
    const subscription = this.hub?.client?.subscribe(topic, body => take(readNotice(body)));
    this.life.add(() => subscription?.unsubscribe());
  }

  private lookAtCommands({ client }: Hub, followee: string): void {
    let isWanted = true;
    // Answers are deciphered while the notice of their command's end is already here, and would show for ever after it.
    let shown: Promise<unknown> = Promise.resolve();
    const goOn = (next: Promise<unknown>) => {
      shown = next.catch(error => console.error("a followed user's command", error));
    };
    const commands = client?.subscribe(`/syncFollowedCommands/${followee}`, (body, { cmd }) => {
      const reading = readMessage(body, () => isWanted && this.isHere());
      goOn(
        Promise.all([reading, shown]).then(([reply]) => reply && isWanted && showFollowedCommand(reply, cmd)),
      );
    });
    const whenHeEnds =
      <Ended>(end: (ended: Ended) => void) =>
      (_: unknown, id: string, ended: Ended, type: SyncOperationType) => {
        if (id === followee && type === SyncOperationType.STOP)
          goOn(shown.then(() => isWanted && end(ended)));
      };
    const leaveCommand = (cmdMode: string) => {
      leaveFollowedPreview();
      if (cmdMode === 'CmdSketch') leaveFollowedSketch();
    };
    const leaveEdit = () => {
      leaveFollowedEdit();
      leaveFollowedSketch();
    };
    this.life.add(eventBus.on('coeditorSyncCommand', whenHeEnds(leaveCommand)));
    this.life.add(eventBus.on('coeditorSyncFeature', whenHeEnds(leaveEdit)));
    this.life.add(() => {
      isWanted = false;
      commands?.unsubscribe();
      leaveEdit();
    });
  }
}

export const following = new Following();
