import { attempt } from '../../../common/attempt.ts';
import { useLive } from '../../../common/LiveState.ts';
import { say } from '../../../common/notice.ts';
import { watch } from '../../../common/watch.ts';
import { actionSheet, showActions } from '../../../common/widgets/actionSheet.ts';
import { viewManager } from '../../model/annotations/viewManager.ts';
import { scene } from '../../scene/currentScene.ts';
import { SceneBoundingBox } from '../../scene/registry/sceneBoundingBox.ts';
import { useCanEdit } from '../../session/documents/canEdit.ts';
import { DocumentType } from '../../session/documents/Document.ts';
import { opening } from '../../session/opening.ts';
import { loadViews, saveNextView } from '../../session/view/customViews.ts';
import { runningCommand } from '../runningCommand.ts';
import { QuickButton } from './QuickButton.tsx';
import { RenderModeButton } from './RenderModeButton.tsx';

const views = [
  { name: '上视图', img: 'topView.png', direction: [0, 1, 0] },
  { name: '左视图', img: 'leftView.png', direction: [-1, 0, 0] },
  { name: '前视图', img: 'frontView.png', direction: [0, 0, 1] },
  { name: '右视图', img: 'rightView.png', direction: [1, 0, 0] },
  { name: '后视图', img: 'backView.png', direction: [0, 0, -1] },
  { name: '下视图', img: 'bottomView.png', direction: [0, -1, 0] },
  { name: '等轴测', img: 'isometric.png', direction: [1, 1, 1] },
] as const;

async function saveView(): Promise<void> {
  say(`${await saveNextView()}保存成功`);
}

async function chooseView(canSave: boolean): Promise<void> {
  listViews(canSave);
  const isOpen = watch(() => actionSheet.state.list);
  await loadViews();
  // Co-editors may have saved some meanwhile.
  if (isOpen()) listViews(canSave);
}

function listViews(canSave: boolean): void {
  const standard = views.map(({ direction, ...row }) => ({
    ...row,
    handle: () => scene?.viewCube.setViewDirection(direction),
  }));
  const custom = viewManager.listed.map(view => ({
    name: view.viewName,
    id: view.id,
    img: 'view.png',
    chosen: view === viewManager.chosen,
    handle: () => viewManager.setActive(view),
  }));
  const save = { name: '保存当前视图', handle: () => attempt(saveView) };
  showActions([...standard, ...custom, ...(canSave ? [save] : [])]);
}

/** The box that a document opens with holds hidden bodies, too. */
function fitShown(): void {
  SceneBoundingBox.calcSceneBoundingBox();
  scene?.cameraTransition.zoomToFit();
}

/** While a section is set up they would turn the view away from it, so they are hidden. */
export function ViewButtons() {
  const { tool } = useLive(runningCommand);
  const { type } = useLive(opening);
  const canEdit = useCanEdit();
  return (
    tool !== 'SectionalView' && (
      <>
        {/* A scan has no edges and looks the same in all modes. */}
        {type !== DocumentType.MeshDocument && <RenderModeButton />}
        <QuickButton name="视图" icon="view.png" onPress={() => chooseView(canEdit)} />
        <QuickButton name="全部显示" icon="resetView.png" onPress={fitShown} />
      </>
    )
  );
}
