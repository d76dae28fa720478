declare module '../../common/eventBus.ts' {
  interface BusEvents {
    /** A whole document has been loaded. */
    loadFinishDoc: [];
    /** The model shows what has changed in it: a command, an undo, a co-editor's work. A preview changes nothing. */
    modelChanged: [];
    /** Every message that brings something has been applied, previews too. Nobody listens yet. */
    parseFinish: [];
  }
}

export {};
