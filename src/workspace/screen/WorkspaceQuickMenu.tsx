import { ToolButton } from '../commands/quickMenu/ToolButton.tsx';
import { ViewButtons } from '../commands/quickMenu/ViewButtons.tsx';
import styles from './WorkspaceQuickMenu.module.css';

/** The row of buttons over the 3D view. Each shows only while there is something for it to do. */
export function WorkspaceQuickMenu() {
  return (
    <nav className={styles.menu}>
      <ToolButton tool="Undo" name="撤销" icon="undo.svg" />
      <ToolButton tool="Redo" name="重做" icon="redo.svg" />
      <div className={styles.tools}>
        <ViewButtons />
      </div>
    </nav>
  );
}
