// Who else works in the project, and who follows whom.
import { Vector3 } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { FollowerPointer } from './FollowerPointer.ts';

export const FollowingStatus = { FOLLOWEE: 0, FOLLOWER: 1, NORMAL: 2 } as const;
export type FollowingStatus = (typeof FollowingStatus)[keyof typeof FollowingStatus];

/** A session as the hub names it. */
export type CoeditorRecord = {
  connectionId: string;
  name: string;
  /** The document that he has open. */
  documentId: string;
};

export class Coeditor {
  userName = '';
  connectionId = '';
  readonly representColor = `#${Math.floor(Math.random() * 0x1000000)
    .toString(16)
    .padStart(6, '0')}`;
  documentId = '';

  static of({ connectionId, name, documentId }: CoeditorRecord): Coeditor {
    return Object.assign(new Coeditor(), { connectionId, userName: name, documentId });
  }
}

type State = {
  /** This user's own session is in it too once the hub has announced it. */
  coeditorList: readonly Coeditor[];
  /** Those who follow this user. */
  followers: readonly Coeditor[];
  /** Whom this user follows. */
  following: Coeditor | null;
  /** The panel that shows them is open. */
  isListed: boolean;
};
const alone: State = { coeditorList: [], followers: [], following: null, isListed: false };

export class CoeditorManager extends LiveState<State> {
  /** This user's own session. */
  connectionId = '';
  followerPointer: FollowerPointer | null = null;
  /** The sessions that have left. None of them comes back. */
  private readonly gone = new Set<string>();
  /** The documents that somebody else has left. */
  private readonly left = new Set<string>();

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

  /**
   * Tells whether somebody follows this user or is followed by him and, for this user himself, whether he follows or
   * is followed.
   */
  statusOf(coeditor: Coeditor): FollowingStatus {
    const isUser = coeditor.connectionId === this.connectionId;
    if (isUser ? this.isFollower() : this.followers.includes(coeditor)) return FollowingStatus.FOLLOWER;
    if (isUser ? this.isFollowee() : this.following === coeditor) return FollowingStatus.FOLLOWEE;
    return FollowingStatus.NORMAL;
  }

  isFollowee(): boolean {
    return this.followers.length > 0;
  }

  isFollower(): boolean {
    return this.following !== null;
  }

  /** Whether somebody else has the document open. */
  hasCompany(documentId: string): boolean {
    return this.coeditorList.some(
      other => other.documentId === documentId && other.connectionId !== this.connectionId,
    );
  }

  /** Whether somebody else has the document open, or had while this user was here. */
  hasHadCompany(documentId: string): boolean {
    return this.hasCompany(documentId) || this.left.has(documentId);
  }

  initCoeditors(records: readonly CoeditorRecord[], ownConnectionId: string): void {
    this.enter(records.filter(({ connectionId }) => connectionId !== ownConnectionId));
  }

  addCoeditor(record: CoeditorRecord): void {
    this.enter([record]);
  }

  /** The list and the notices of who comes and goes cross on their way, so either may tell of somebody first. */
  private enter(records: readonly CoeditorRecord[]): void {
    const isNew = ({ connectionId }: CoeditorRecord) =>
      !this.getCoeditor(connectionId) && !this.gone.has(connectionId);
    this.set({ coeditorList: [...this.coeditorList, ...records.filter(isNew).map(Coeditor.of)] });
  }

  removeCoeditor(connectionId: string): void {
    this.gone.add(connectionId);
    const gone = this.getCoeditor(connectionId);
    if (gone) this.left.add(gone.documentId);
    this.set({ coeditorList: this.coeditorList.filter(coeditor => coeditor !== gone) });
    this.removeFollower(connectionId);
  }

  getCoeditor(connectionId: string): Coeditor | undefined {
    return this.coeditorList.find(coeditor => coeditor.connectionId === connectionId);
  }

  /** A co-editor has gone on to another document. */
  locate(connectionId: string, documentId: string): void {
    const coeditor = this.getCoeditor(connectionId);
    if (!coeditor) return;
    this.left.add(coeditor.documentId);
    coeditor.documentId = documentId;
    this.set({});
  }

  list(isListed: boolean): void {
    this.set({ isListed });
  }

  dispose(): void {
    this.disposeFollowerPointer();
    this.gone.clear();
    this.left.clear();
    this.set(alone);
  }

  setFollowing(coeditor: Coeditor | null): void {
    if (!coeditor) this.disposeFollowerPointer();
    this.set({ following: coeditor });
  }

  /** A repeated request changes nothing. Listed twice, the follower would stay after he has stopped. */
  addFollower(connectionId: string): void {
    const follower = this.getCoeditor(connectionId);
    if (!follower || this.followers.includes(follower)) return;
    this.set({ followers: [...this.followers, follower] });
    eventBus.emit('startFollowing', follower);
  }

  removeFollower(connectionId: string): void {
    const follower = this.followers.find(coeditor => coeditor.connectionId === connectionId);
    if (!follower) return;
    this.set({ followers: this.followers.filter(other => other !== follower) });
    eventBus.emit('stopFollowing', follower);
  }

  removeAllFollowers(): void {
    this.set({ followers: [] });
  }

  /** Shows where the followed user points. The origin means that he points nowhere: a phone has no pointer. */
  showPointer(x: number, y: number, z: number): void {
    const place = new Vector3(x, y, z);
    if (!this.following || place.lengthSq() === 0) {
      this.disposeFollowerPointer();
      return;
    }
    const { userName, representColor } = this.following;
    this.followerPointer ??= new FollowerPointer('follower-pointer', userName, representColor);
    this.followerPointer.updatePointerPos(place);
  }

  disposeFollowerPointer(): void {
    this.followerPointer?.dispose();
    this.followerPointer = null;
  }
}

export const coeditorManager = new CoeditorManager();
