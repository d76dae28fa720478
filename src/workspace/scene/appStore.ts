// What the workspace is doing: the running command, the sketch that is edited, the panel under the 3D view. It
// tells nobody of changes but through the two events.
import { eventBus } from '../../common/eventBus.ts';

export class AppStore {
  readonly state = {
    /** The command mode that runs, "" while none does. */
    cmdMode: '',
    subCmdMode: '',
    sketchSubCmdCode: '',
    drawSubCmdCode: '',
    optionalCmdMode: '',
    underPanel: '',
    rightTab: 'document-tab',
    sketchActive: false,
    drawingActive: false,
    attributeDialog: false,
    showShortcut: false,
    useGlobalHighlight: true,
    curPageNeedGuide: false,
  };

  constructor() {
    // Not on `disposeWorkspace`: the toolbar closes open tools on that, and reads here which are open.
    eventBus.on('disposeScene', () => this.forgetDocument());
  }

  private forgetDocument(): void {
    Object.assign(this.state, {
      cmdMode: '',
      subCmdMode: '',
      sketchSubCmdCode: '',
      sketchActive: false,
      attributeDialog: false,
      underPanel: '',
    });
  }

  /** Announces itself even when the mode stays the same: the measure panel closes on it. */
  setCmdMode(mode: string): void {
    this.state.cmdMode = mode;
    eventBus.emit('closeUnderPanel');
  }

  clearCmdMode(): void {
    this.state.cmdMode = '';
    eventBus.emit('closeCmdMode');
  }

  setSubCmdMode(value: string): void {
    this.state.subCmdMode = value;
  }

  clearSubCmdMode(): void {
    this.state.subCmdMode = '';
  }

  setSketchSubCmdCode(value: string): void {
    this.state.sketchSubCmdCode = value;
  }

  clearSketchSubCmdCode(): void {
    this.state.sketchSubCmdCode = '';
  }

  setSketchActive(flag: boolean): void {
    this.state.sketchActive = flag;
  }

  setDrawSubCmdCode(value: string): void {
    this.state.drawSubCmdCode = value;
  }

  clearDrawSubCmdCode(): void {
    this.state.drawSubCmdCode = '';
  }

  setOptionalCmdMode(value: string): void {
    this.state.optionalCmdMode = value;
  }

  clearOptionalCmdMode(): void {
    this.state.optionalCmdMode = '';
  }

  setAttributeDialog(flag: boolean): void {
    this.state.attributeDialog = flag;
  }

  setUseGlobalHighlight(flag: boolean): void {
    this.state.useGlobalHighlight = flag;
  }

  setShowShortcut(flag: boolean): void {
    this.state.showShortcut = flag;
  }

  setUnderPanel(value: string): void {
    this.state.underPanel = value;
  }

  setRightTab(value: string): void {
    this.state.rightTab = value;
  }

  setDrawingActive(flag: boolean): void {
    this.state.drawingActive = flag;
  }

  setCurPageNeedGuide(flag: boolean): void {
    this.state.curPageNeedGuide = flag;
  }
}

export const appStore = new AppStore();
