// What the tools do when they are clicked. Few differ from each other: `toolTable.ts` says which does what.
import { eventBus } from '../../common/eventBus.ts';
import { featureManager } from '../model/features/featureManager.ts';
import { appStore } from '../scene/appStore.ts';
import { scene } from '../scene/currentScene.ts';
import { sketchManager } from '../scene/registry/sketchManager.ts';
import { changeHistory } from './changeHistory.ts';
import { commandServices } from './commandServices.ts';
import { recentTools } from './recentTools.ts';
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

/** Works on the finished model. In a sketch it waits until the user has left that, and begins with it selected. */
export class ModelToolUnit extends ToolUnit {}

/** Named like the tool, with a small first letter. */
const subCommandOf = ({ name }: ToolUnit) => name.charAt(0).toLowerCase() + name.slice(1);

/** Draws, edits or constrains in the open sketch. A second click ends it, and what it shows by then is made. */
export class SketchSubCmdToolUnit extends ToolUnit {
  override handleClick(): void {
    if (this.active) {
      runningCommand.settle();
      this.close();
      return;
    }
    super.handleClick();
    recentTools.add(this.name);
    appStore.setSketchSubCmdCode(subCommandOf(this));
    runningCommand.whileRunning(() => appStore.clearSketchSubCmdCode());
  }
}

/** Brings a drawing file into the open sketch. */
export class SubCmdToolUnit extends ToolUnit {
  override handleClick(): void {
    super.handleClick();
    appStore.setUseGlobalHighlight(false);
    appStore.setSketchSubCmdCode(subCommandOf(this));
    runningCommand.whileRunning(() => appStore.clearSketchSubCmdCode());
  }
}

/** Flips what the open sketch shows, whatever else runs. */
export class ToggleToolUnit extends ToolUnit {
  override handleClick(): void {
    commandServices.sketchService.toggleCmd(subCommandOf(this));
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
    appStore.setUseGlobalHighlight(false);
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
    appStore.clearSubCmdMode();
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

/** Runs beside other commands. A second click ends it. */
export class OptionalToolUnit extends ToolUnit {
  override get active(): boolean {
    return appStore.state.optionalCmdMode === this.cmdMode;
  }

  override handleClick(): void {
    if (this.active) this.close();
    else appStore.setOptionalCmdMode(this.cmdMode);
  }

  override close(): void {
    appStore.clearOptionalCmdMode();
  }
}
