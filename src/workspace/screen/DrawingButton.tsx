import { useRef } from 'react';
import type { PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import { runningCommand } from '../commands/runningCommand.ts';
import { sketchMode } from '../scene/sketchMode.ts';
import { useCanEdit } from '../session/documents/canEdit.ts';
import { GenerateDrawingDialog } from '../session/drawings/GenerateDrawingDialog.tsx';
import { FootButton } from '../tools/trees/TreePanel.tsx';
import { leave } from './leave.ts';

/** The user may have begun something else while the drawing was made. */
const isIdle = () => !runningCommand.state.tool && !sketchMode.active;

/** Makes a drawing of the open part. The user then finds it among the project's documents. */
export function DrawingButton() {
  const dialog = useRef<PopupModalHandle>(null);
  return (
    useCanEdit() && (
      <>
        <FootButton name="工程图" icon="drawing.png" onPress={() => dialog.current?.isShowModal(true)} />
        <GenerateDrawingDialog ref={dialog} onDone={() => isIdle() && leave()} />
      </>
    )
  );
}
