// What the tools do when they are clicked. `toolTable.ts` says which tool is of which kind.
import { eventBus } from '../../common/eventBus.ts';
import { featureManager } from '../model/features/featureManager.ts';
import { scene } from '../scene/currentScene.ts';
import { sketchManager } from '../scene/registry/sketchManager.ts';
import { sketchMode } from '../scene/sketchMode.ts';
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

/** The tool's name with a small first letter. */
const subCommandOf = ({ name }: ToolUnit) => name.charAt(0).toLowerCase() + name.slice(1);

/** Draws, edits or constrains in the open sketch. A second click ends it and makes what it shows by then. */
export class SketchSubCmdToolUnit extends ToolUnit {
  override handleClick(): void {
    if (this.active) {
      runningCommand.conclude();
      return;
    }
    super.handleClick();
    recentTools.add(this.name);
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
    return super.active || sketchMode.active;
  }

  override handleClick(): void {
    if (this.active) return;
    runningCommand.begin(this.name, 'CmdSketch');
  }

  override close(): void {
    const { sketchService } = commandServices;
    // Asked when all that the user has drawn is answered: the last constraint may be the one too many.
    const isSure = () => {
      const feature = featureManager.getFeature(sketchManager.sketchFeature?.id ?? 0);
      if (feature?.normal !== false) return true;
      eventBus.emit('confirm', '警告', '草图含有过约束，是否继续退出？', () => sketchService.sketchOK());
      return false;
    };
    if (sketchMode.active) sketchService.sketchOK(isSure);
    else super.close();
  }
}

/** Runs beside other commands of the sketch. A second click ends it, and so does leaving the sketch. */
export class OptionalToolUnit extends ToolUnit {
  private end?: (() => void) | undefined;

  override get active(): boolean {
    return this.end !== undefined;
  }

  override handleClick(): void {
    if (this.active) this.close();
    else this.end = sketchMode.subscribe(() => this.close());
  }

  override close(): void {
    this.end?.();
    this.end = undefined;
  }
}
