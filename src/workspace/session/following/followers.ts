// Those who follow this user: they see what he shows, until either side ends it.
import { Lifetime } from '../../scene/workspaceLife.ts';
import { type Coeditor, coeditorManager } from '../coeditors/coeditorManager.ts';
import { openPlace } from '../documents/openPlace.ts';
import type { Hub } from '../hub/Hub.ts';
import { projectAccessController } from '../projectAccessController.ts';
import { versionController } from '../versions/versionController.ts';
import { tellFollowers } from './tellFollowers.ts';

class Followers {
  private hub?: Hub;
  private readonly telling = new Lifetime();

  /** Once on each connection. */
  connect(hub: Hub): void {
    this.hub = hub;
    hub.client?.subscribe('/user/startFollowing', body => this.answer(new TextDecoder().decode(body)));
  }

  /** This user has opened another document or version. Followers are told, and see whether they can come along. */
  versionLoaded(): void {
    if (!coeditorManager.isFollowee()) return;
    if (versionController.nodeEditable()) this.tell('/syncSwitchDoc', openPlace());
    else this.leave('已离开主分支');
  }

  remove({ connectionId }: Coeditor): void {
    this.hub?.client?.send('/removeFollower', {}, connectionId);
    coeditorManager.removeFollower(connectionId);
  }

  leave(reason: string): void {
    this.tell('/followeeLeave', { message: reason });
    coeditorManager.removeAllFollowers();
  }

  /**
   * A user who follows somebody has nothing of his own to show. One who may only read gets no notices of co-editors,
   * so he refuses at once instead of letting the other wait.
   */
  private async answer(connectionId: string): Promise<void> {
    const { hub } = this;
    const client = hub?.client;
    // Until his rights are known, no co-editors are listed.
    await projectAccessController.answered;
    if (client !== hub?.client) return;
    const follower = coeditorManager.getCoeditor(connectionId);
    const followable = follower !== undefined && !coeditorManager.isFollower();
    if (followable) this.take(follower);
    const place = followable && { username: follower.userName, ...openPlace() };
    const answer = { ...place, followable, connectionId: coeditorManager.connectionId };
    hub?.client?.send('/startFollowingAck', answer, connectionId);
    if (!followable) return;
    // Tells everything from the start, for the one who has just come.
    this.telling.end();
    this.telling.add(tellFollowers((destination, headers) => this.tell(destination, headers)));
    this.telling.add(coeditorManager.subscribe(() => coeditorManager.isFollowee() || this.telling.end()));
  }

  /** Adds a follower and listens until he has stopped following, however that happens. */
  private take(follower: Coeditor): void {
    const { connectionId } = follower;
    if (coeditorManager.followers.includes(follower)) return;
    coeditorManager.addFollower(connectionId);
    const ending = this.hub?.client?.subscribe(`/user/stopFollowing/${connectionId}`, () =>
      coeditorManager.removeFollower(connectionId),
    );
    const stop = coeditorManager.subscribe(() => {
      if (coeditorManager.followers.includes(follower)) return;
      stop();
      ending?.unsubscribe();
    });
  }

  /** What happens on the pages of a drawing. */
  tellOfPages(destination: string, headers: Record<string, string | number>): void {
    if (coeditorManager.isFollowee()) this.tell(destination, headers);
  }

  private tell(destination: string, headers: Record<string, string | number | boolean>): void {
    this.hub?.client?.send(destination, headers, coeditorManager.connectionId);
  }
}

export const followers = new Followers();
