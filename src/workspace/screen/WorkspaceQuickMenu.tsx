import { useLive } from '../../common/LiveState.ts';
import { pressedStaysInSight } from '../../common/widgets/pressedStaysInSight.ts';
import { featureIcon } from '../commands/featureIcon.ts';
import { CommentsButton } from '../commands/quickMenu/CommentsButton.tsx';
import { ToolButton } from '../commands/quickMenu/ToolButton.tsx';
import { ViewButtons } from '../commands/quickMenu/ViewButtons.tsx';
import { sketchMode } from '../scene/sketchMode.ts';
import { DocumentType } from '../session/documents/Document.ts';
import { opening } from '../session/opening.ts';
import { SketchViewButtons } from '../sketch/bar/SketchViewButtons.tsx';
import { MassButton } from '../tools/mass/MassButton.tsx';
import { MeasureButton } from '../tools/measure/MeasureButton.tsx';
import { SectionButton } from '../tools/section/SectionButton.tsx';
import { TreeButton } from '../tools/trees/TreeButton.tsx';
import styles from './WorkspaceQuickMenu.module.css';

const moveFace = <ToolButton tool="MoveFace" name="移动面" icon="moveFace.png" />;

/** The row of buttons over the 3D view. Each shows only while there is something for it to do. */
export function WorkspaceQuickMenu() {
  const { active: sketching } = useLive(sketchMode);
  const { type } = useLive(opening);
  const isPart = type === DocumentType.PartDocument;
  // A scan can only be looked at and talked about.
  const isScan = type === DocumentType.MeshDocument;
  return (
    <nav className={styles.menu}>
      {!isScan && <ToolButton tool="Undo" name="撤销" icon="undo.svg" />}
      {!isScan && <ToolButton tool="Redo" name="重做" icon="redo.svg" />}
      <div ref={pressedStaysInSight} className={styles.tools}>
        {sketching && <SketchViewButtons />}
        {!isScan && !sketching && <TreeButton />}
        {!sketching && <CommentsButton />}
        {isPart && !sketching && <ToolButton tool="Sketch" name="草图" icon={featureIcon('Sketch')} />}
        {!isScan && !sketching && <MeasureButton />}
        {!sketching && <MassButton />}
        {!isScan && <SectionButton />}
        {sketching && <MeasureButton />}
        {isPart && !sketching && moveFace}
        <ViewButtons />
        {isPart && sketching && moveFace}
      </div>
    </nav>
  );
}
