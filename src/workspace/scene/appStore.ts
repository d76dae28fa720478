// What the workspace is doing: the running command, the sketch that is edited, the panel under the 3D view.
import { LiveState } from '../../common/LiveState.ts';
import { RenderMode } from './enums.ts';

const ofDocument = {
  /** The command mode that runs, "" while none does. */
  cmdMode: '',
  subCmdMode: '',
  sketchSubCmdCode: '',
  sketchActive: false,
  attributeDialog: false,
  underPanel: '',
  renderMode: RenderMode.Shaded as RenderMode,
};

const atStart = {
  ...ofDocument,
  drawSubCmdCode: '',
  optionalCmdMode: '',
  rightTab: 'document-tab',
  drawingActive: false,
  showShortcut: false,
  useGlobalHighlight: true,
  curPageNeedGuide: false,
};

export class AppStore extends LiveState<typeof atStart> {
  constructor() {
    super(atStart);
  }

  forgetDocument(): void {
    this.set(ofDocument);
  }

  setCmdMode(mode: string): void {
    this.set({ cmdMode: mode });
  }

  clearCmdMode(): void {
    this.set({ cmdMode: '' });
  }

  setSubCmdMode(value: string): void {
    this.set({ subCmdMode: value });
  }

  clearSubCmdMode(): void {
    this.set({ subCmdMode: '' });
  }

  setSketchSubCmdCode(value: string): void {
    this.set({ sketchSubCmdCode: value });
  }

  clearSketchSubCmdCode(): void {
    this.set({ sketchSubCmdCode: '' });
  }

  setSketchActive(flag: boolean): void {
    this.set({ sketchActive: flag });
  }

  setDrawSubCmdCode(value: string): void {
    this.set({ drawSubCmdCode: value });
  }

  clearDrawSubCmdCode(): void {
    this.set({ drawSubCmdCode: '' });
  }

  setOptionalCmdMode(value: string): void {
    this.set({ optionalCmdMode: value });
  }

  clearOptionalCmdMode(): void {
    this.set({ optionalCmdMode: '' });
  }

  setRenderMode(mode: RenderMode): void {
    this.set({ renderMode: mode });
  }

  setAttributeDialog(flag: boolean): void {
    this.set({ attributeDialog: flag });
  }

  setUseGlobalHighlight(flag: boolean): void {
    this.set({ useGlobalHighlight: flag });
  }

  setShowShortcut(flag: boolean): void {
    this.set({ showShortcut: flag });
  }

  setUnderPanel(value: string): void {
    this.set({ underPanel: value });
  }

  setRightTab(value: string): void {
    this.set({ rightTab: value });
  }

  setDrawingActive(flag: boolean): void {
    this.set({ drawingActive: flag });
  }

  setCurPageNeedGuide(flag: boolean): void {
    this.set({ curPageNeedGuide: flag });
  }
}

export const appStore = new AppStore();
