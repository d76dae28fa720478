// Who else works in the project, and who follows whom.
import { eventBus } from '../../../common/eventBus.ts';
import { LiveState } from '../../../common/LiveState.ts';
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

type State = {
  /** This user's own session is in it too once the hub has announced it. */
  coeditorList: readonly Coeditor[];
  followingStatus: FollowingStatus;
  followers: readonly Coeditor[];
  following: Coeditor | null;
};
const alone: State = {
  coeditorList: [],
  followingStatus: FollowingStatus.NORMAL,
  followers: [],
  following: null,
};

export class CoeditorManager extends LiveState<State> {
  /** This user's own session. */
  connectionId = '';
  followerPointer: FollowerPointer | null = null;

  constructor() {
    super(alone);
  }

  get coeditorList(): readonly Coeditor[] {
    return this.state.coeditorList;
  }

  get followers(): readonly Coeditor[] {
    return this.state.followers;
  }

  get following(): Coeditor | null {
    return this.state.following;
  }

  initCoeditors(records: readonly CoeditorRecord[], ownConnectionId: string): void {
    const others = records.filter(({ connectionId }) => connectionId !== ownConnectionId);
    this.set({ coeditorList: [...this.coeditorList, ...others.map(Coeditor.of)] });
  }

  addCoeditor(record: CoeditorRecord): void {
    this.set({ coeditorList: [...this.coeditorList, Coeditor.of(record)] });
  }

  removeCoeditor(connectionId: string): void {
    const gone = this.getCoeditor(connectionId);
    this.set({ coeditorList: this.coeditorList.filter(coeditor => coeditor !== gone) });
    if (this.removeFollower(connectionId) && this.followers.length === 0) this.restoreNormal();
  }

  getCoeditor(connectionId: string): Coeditor | undefined {
    return this.coeditorList.find(coeditor => coeditor.connectionId === connectionId);
  }

  dispose(): void {
    this.disposeFollowerPointer();
    this.set(alone);
  }

  becomeFollower(): void {
    this.setStatus(FollowingStatus.FOLLOWER);
  }

  setFollowing(coeditor: Coeditor): void {
    coeditor.followingStatus = FollowingStatus.FOLLOWEE;
    this.set({ following: coeditor });
  }

  becomeFollowee(): void {
    this.setStatus(FollowingStatus.FOLLOWEE);
  }

  isFollowee(): boolean {
    return this.state.followingStatus === FollowingStatus.FOLLOWEE;
  }

  isFollower(): boolean {
    return this.state.followingStatus === FollowingStatus.FOLLOWER;
  }

  /** A request that comes again changes nothing: the follower would stay after it has stopped. */
  addFollower(connectionId: string): void {
    const follower = this.getCoeditor(connectionId);
    if (!follower || this.followers.includes(follower)) return;
    follower.followingStatus = FollowingStatus.FOLLOWER;
    this.set({ followers: [...this.followers, follower] });
    eventBus.emit('startFollowing', follower);
  }

  /** Tells whether that session was following. */
  removeFollower(connectionId: string): boolean {
    const follower = this.followers.find(coeditor => coeditor.connectionId === connectionId);
    if (!follower) return false;
    follower.followingStatus = FollowingStatus.NORMAL;
    this.set({ followers: this.followers.filter(other => other !== follower) });
    eventBus.emit('stopFollowing', follower);
    return true;
  }

  removeAllFollowers(): void {
    for (const follower of this.followers) follower.followingStatus = FollowingStatus.NORMAL;
    this.set({ followers: [] });
  }

  restoreNormal(): void {
    if (this.following) this.following.followingStatus = FollowingStatus.NORMAL;
    this.set({ following: null });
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

  private setStatus(followingStatus: FollowingStatus): void {
    const own = this.getCoeditor(this.connectionId);
    if (own) own.followingStatus = followingStatus;
    this.set({ followingStatus });
  }
}

export const coeditorManager = new CoeditorManager();
