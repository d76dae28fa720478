// Who else works in the project, and who follows whom. Every change is told on the event bus.
import { eventBus } from '../../../common/eventBus.ts';
import { FollowerPointer } from './FollowerPointer.ts';

export const FollowingStatus = { FOLLOWEE: 0, FOLLOWER: 1, NORMAL: 2 } as const;
export type FollowingStatus = (typeof FollowingStatus)[keyof typeof FollowingStatus];

/** A session as the hub names it. */
export type CoeditorRecord = {
  connectionId: string;
  name: string;
  documentId: string;
  documentLocation?: string;
};

export class Coeditor {
  userId = '';
  userName = '';
  connectionId = '';
  followingStatus: FollowingStatus = FollowingStatus.NORMAL;
  /** What the co-editor is doing now, in words. */
  workingStatus = '';
  documentLocation = '';
  readonly representColor = `#${Math.floor(Math.random() * 0x1000000)
    .toString(16)
    .padStart(6, '0')}`;
  documentId = '';
  currentDocument?: Partial<Record<'id' | 'name' | 'aliasName' | 'type', string>>;

  static of({ connectionId, name, documentId, documentLocation = '' }: CoeditorRecord): Coeditor {
    return Object.assign(new Coeditor(), { connectionId, userName: name, documentId, documentLocation });
  }
}

export class CoeditorManager {
  /** This user's own session is in it too once the hub has announced it. */
  coeditorList: Coeditor[] = [];
  followingStatus: FollowingStatus = FollowingStatus.NORMAL;
  followers: Coeditor[] = [];
  following: Coeditor | null = null;
  /** This user's own session. */
  connectionId = '';
  followerPointer: FollowerPointer | null = null;

  initCoeditors(records: readonly CoeditorRecord[], ownConnectionId: string): void {
    const others = records.filter(({ connectionId }) => connectionId !== ownConnectionId);
    this.coeditorList.push(...others.map(Coeditor.of));
    eventBus.emit('updateCoeditors');
  }

  addCoeditor(record: CoeditorRecord): void {
    this.coeditorList.push(Coeditor.of(record));
    eventBus.emit('updateCoeditors');
  }

  removeCoeditor(connectionId: string): void {
    const place = this.coeditorList.findIndex(coeditor => coeditor.connectionId === connectionId);
    if (place >= 0) this.coeditorList.splice(place, 1);
    if (this.removeFollower(connectionId) && this.followers.length === 0) this.restoreNormal();
    eventBus.emit('updateCoeditors');
  }

  getCoeditor(connectionId: string): Coeditor | undefined {
    return this.coeditorList.find(coeditor => coeditor.connectionId === connectionId);
  }

  dispose(): void {
    this.coeditorList = [];
    this.followers = [];
    this.following = null;
    this.followingStatus = FollowingStatus.NORMAL;
  }

  becomeFollower(): void {
    this.setStatus(FollowingStatus.FOLLOWER);
  }

  setFollowing(coeditor: Coeditor): void {
    this.following = coeditor;
    coeditor.followingStatus = FollowingStatus.FOLLOWEE;
  }

  becomeFollowee(): void {
    this.setStatus(FollowingStatus.FOLLOWEE);
  }

  isFollowee(): boolean {
    return this.followingStatus === FollowingStatus.FOLLOWEE;
  }

  isFollower(): boolean {
    return this.followingStatus === FollowingStatus.FOLLOWER;
  }

  /** A request that comes again changes nothing: the follower would stay after it has stopped. */
  addFollower(connectionId: string): void {
    const follower = this.getCoeditor(connectionId);
    if (!follower || this.followers.includes(follower)) return;
    follower.followingStatus = FollowingStatus.FOLLOWER;
    this.followers.push(follower);
    eventBus.emit('updateCoeditors');
    eventBus.emit('startFollowing', follower);
  }

  /** Tells whether that session was following. */
  removeFollower(connectionId: string): boolean {
    const follower = this.followers.find(coeditor => coeditor.connectionId === connectionId);
    if (!follower) return false;
    follower.followingStatus = FollowingStatus.NORMAL;
    eventBus.emit('stopFollowing', follower);
    this.followers = this.followers.filter(other => other !== follower);
    return true;
  }

  removeAllFollowers(): void {
    for (const follower of this.followers) follower.followingStatus = FollowingStatus.NORMAL;
    this.followers = [];
  }

  restoreNormal(): void {
    if (this.following) this.following.followingStatus = FollowingStatus.NORMAL;
    this.following = null;
    this.setStatus(FollowingStatus.NORMAL);
  }

  restoreNormalFromFollower(): void {
    this.restoreNormal();
    this.disposeFollowerPointer();
  }

  buildFollowerPointer(): void {
    this.disposeFollowerPointer();
    if (!this.following) return;
    const { userName, representColor } = this.following;
    this.followerPointer = new FollowerPointer('follower-pointer', userName, representColor);
  }

  disposeFollowerPointer(): void {
    this.followerPointer?.dispose();
    this.followerPointer = null;
  }

  private setStatus(status: FollowingStatus): void {
    this.followingStatus = status;
    const own = this.getCoeditor(this.connectionId);
    if (own) own.followingStatus = status;
    eventBus.emit('updateFollowingStatus');
  }
}

export const coeditorManager = new CoeditorManager();
