import { sketchManager } from '../scene/registry/sketchManager.ts';
import { sketchMode } from '../scene/sketchMode.ts';
import { type End, watchDocument, whileOpen } from '../scene/workspaceLife.ts';
import { commandServices } from './commandServices.ts';
import { runningCommand } from './runningCommand.ts';
import { cmdModes, type ToolName, toolTable } from './toolTable.ts';
import { ModelToolUnit, SketchSubCmdToolUnit, ToggleToolUnit, type ToolUnit } from './toolUnits.ts';

/** The tools of the workspace by their names. */
class ToolbarController {
  readonly toolUnitMap = new Map<string, ToolUnit>();
  /** A drawing tool that was clicked outside a sketch. */
  private preTool: ToolUnit | null = null;
  /** Goes on with the tool that ended with the last sketch, and with what was under way in it. */
  private goOn: End = () => {};
  private forget: End = () => {};
  /** A tool of the finished model that was clicked in a sketch. */
  private preCmd: ToolUnit | null = null;

  constructor() {
    for (const [Unit, tools] of toolTable)
      for (const [name, label] of Object.entries(tools))
        this.toolUnitMap.set(name, new Unit(name, cmdModeOf(Unit, name), label));
  }

  get activeTool(): ToolUnit | undefined {
    return this.toolUnitMap.get(runningCommand.state.tool);
  }

  getTool(name: ToolName): ToolUnit {
    return this.toolUnitMap.get(name) as ToolUnit;
  }

  /** The tool that runs in a command mode, as co-editors name it. */
  getToolUnit(cmdMode: string): ToolUnit | undefined {
    return [...this.toolUnitMap.values()].find(tool => tool.cmdMode === cmdMode);
  }

  handleClick(tool: ToolUnit): void {
    if (tool instanceof SketchSubCmdToolUnit && !sketchMode.active) {
      this.getTool('Sketch').handleClick();
      this.preTool = tool;
      runningCommand.whileRunning(() => {
        this.preTool = null;
      });
    } else if (tool instanceof ModelToolUnit && sketchMode.active) {
      const { exit } = commandServices.sketchService;
      const isOpen = watchDocument();
      // The user had ended the sketch when he pressed the tool: he means the finished model, whatever became of the sketch.
      if (exit) exit.then(() => isOpen() && this.handleClick(tool));
      else this.leaveSketch(tool);
    } else tool.handleClick();
  }

  /** Leaving may fail: the user can be asked first, and the kernel can refuse. */
  leaveSketch(goOnWith: ToolUnit | null = null): void {
    this.preCmd = goOnWith;
    this.getTool('Sketch').close();
  }

  /** What the user has left the sketch for. */
  takePreCmd(): ToolUnit | null {
    const { preCmd } = this;
    this.preCmd = null;
    return preCmd;
  }

  /** The sketch that the user wanted is open: the tool that was clicked for it begins. */
  sketchOpened(): void {
    const { preTool } = this;
    runningCommand.end();
    if (preTool) this.handleClick(preTool);
  }

  /** Ends the sketch's own tool. The user may have begun to measure meanwhile, and goes on. */
  sketchClosed(): void {
    this.forget();
    const tool = this.activeTool;
    if (!(tool instanceof SketchSubCmdToolUnit)) return;
    const { moment } = runningCommand;
    const { sketchId } = sketchManager;
    runningCommand.end();
    const isIdle = runningCommand.watch();
    this.goOn = () => {
      if (sketchManager.sketchId !== sketchId || !isIdle()) return;
      tool.handleClick();
      moment?.restore();
    };
    this.forget = whileOpen(() => {
      this.goOn = () => {};
    });
  }

  /** The user goes on where he was, if it is the same sketch and he has done nothing else since. */
  sketchReopened(): void {
    this.goOn();
  }
}

/** In a sketch, tools run in the sketch's own mode. */
function cmdModeOf(Unit: typeof ToolUnit, name: string): string {
  const inSketch = Unit === SketchSubCmdToolUnit || Unit === ToggleToolUnit;
  return inSketch ? '' : (cmdModes[name as ToolName] ?? `Cmd${name}`);
}

export const toolbarController = new ToolbarController();
