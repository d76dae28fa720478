// What the tools do when they are clicked. Few differ from each other: `toolTable.ts` says which does what.
import { eventBus } from '../../common/eventBus.ts';
import { featureManager } from '../model/features/featureManager.ts';
import { appStore } from '../scene/appStore.ts';
import { scene } from '../scene/currentScene.ts';
import { sketchManager } from '../scene/registry/sketchManager.ts';
import { changeHistory } from './changeHistory.ts';
import { commandServices } from './commandServices.ts';
import { runningCommand } from './runningCommand.ts';

/** Runs a command with a panel of its own. */
export class ToolUnit {
  readonly name: string;
  readonly cmdMode: string;
  /** Where the text dictionary holds what users call the tool, or that text itself. */
  readonly label: string;

  constructor(name: string, cmdMode: string, label: string) {
    this.name = name;
    this.cmdMode = cmdMode;
    this.label = label;
  }

  get active(): boolean {
    return runningCommand.state.tool === this.name;
  }

  handleClick(): void {
    runningCommand.begin(this.name, this.cmdMode);
  }

  close(): void {
    runningCommand.end();
  }
}

/** Draws, edits or constrains in the open sketch. A second click ends it. */
export class SketchSubCmdToolUnit extends ToolUnit {
  override handleClick(): void {
    if (this.active) {
      this.close();
      return;
    }
    super.handleClick();
  }
}

/** Lets the user select with a drawn box. A second click ends it. */
export class SelectToolUnit extends ToolUnit {
  override handleClick(): void {
    if (this.active) {
      this.close();
      return;
    }
    runningCommand.begin(this.name);
    scene?.setDragSelectHelperEnable(true);
    runningCommand.whileRunning(() => scene?.setDragSelectHelperEnable(false));
  }
}

export class UndoToolUnit extends ToolUnit {
  override handleClick(): void {
    changeHistory('undo');
  }
}

export class RedoToolUnit extends ToolUnit {
  override handleClick(): void {
    changeHistory('redo');
  }
}

/** Opens a sketch, and leaves it when it is closed. */
export class SketchToolUnit extends ToolUnit {
  override get active(): boolean {
    return super.active || appStore.state.sketchActive;
  }

  override handleClick(): void {
    if (this.active) return;
    runningCommand.begin(this.name, 'CmdSketch');
  }

  override close(): void {
    const leave = () => commandServices.sketchService.sketchOK();
    const feature = featureManager.getFeature(sketchManager.sketchFeature?.id ?? 0);
    if (!appStore.state.sketchActive) super.close();
    else if (feature?.normal === false)
      eventBus.emit('confirm', '警告', '草图含有过约束，是否继续退出？', leave);
    else leave();
  }
}
