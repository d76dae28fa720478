// Puts into words what co-editors do. That one of them ends his command ends nothing of this user's own: only a sketch may
// have been open to both, so the kernel is asked.
import { eventBus } from '../../common/eventBus.ts';
import { say } from '../../common/notice.ts';
import { featureManager } from '../model/features/featureManager.ts';
import { sketchMode } from '../scene/sketchMode.ts';
import type { FeatureId } from '../scene/types.ts';
import { coeditorManager } from '../session/coeditors/coeditorManager.ts';
import { SyncOperationType } from '../session/coeditors/notices.ts';
import { following } from '../session/following/following.ts';
import { commandServices } from './commandServices.ts';
import { runningCommand } from './runningCommand.ts';
import { textOf } from './texts/textOf.ts';
import { toolbarController } from './toolbarController.ts';

const { START } = SyncOperationType;

/** What happens between this user and those who follow him, or whom he follows. */
const followingTips = {
  startFollowing: '开始跟随您的操作',
  stopFollowing: '停止跟随您的操作',
  leaveWorkspace: '已离开工作空间',
} as const;

/** Listens until the result is called. */
export function listenToCoeditors(): () => void {
  const ends = [
    ...Object.entries(followingTips).map(([name, text]) =>
      eventBus.on(name as keyof typeof followingTips, ({ userName }) =>
        eventBus.emit('setCoeditorTip', `${userName} ${text}`),
      ),
    ),
    coeditorManager.subscribe(endOwnCommand()),
    eventBus.on('coeditorSyncCommand', async (user, _, cmdMode, type) => {
      if (type !== START && cmdMode === 'CmdSketch') commandServices.sketchService.leaveIfLost();
      const tool = toolbarController.getToolUnit(cmdMode);
      const label = await textOf(tool?.label);
      const text = `${user}${type === START ? '正在创建' : '退出'}${label}`;
      if (coeditorManager.following && (tool?.name === 'Insert' || tool?.name === 'Replace'))
        following.stop('手机装配插入、替换暂不支持协同');
      else eventBus.emit('setCoeditorTip', text);
    }),
    eventBus.on('coeditorSyncFeature', (user, _, featureId, type) => {
      if (type !== START) commandServices.sketchService.leaveIfLost();
      const feature = featureManager.getFeature(featureId);
      if (feature)
        eventBus.emit('setCoeditorTip', `${user}${type === START ? '正在编辑' : '退出编辑'}${feature.name}`);
    }),
    eventBus.on('coeditorChangedFeature', endEditOf),
  ];
  return () => {
    for (const end of ends) end();
  };
}

/** What this user has typed was meant for the feature as it was before. */
function endEditOf(featureId: FeatureId): void {
  if (sketchMode.active || featureManager.featureInEdit?.id !== featureId) return;
  runningCommand.end();
  say('正在编辑的特征已被协同人员修改');
}

/**
 * A user who begins to follow leaves what he was doing. The notice of that would end the same command of the followed
 * user, so none is sent.
 */
function endOwnCommand(): () => void {
  let { following: followee } = coeditorManager;
  return () => {
    if (followee === coeditorManager.following) return;
    followee = coeditorManager.following;
    if (followee) runningCommand.end({ quiet: true });
  };
}
