declare module '../../common/eventBus.ts' {
  interface BusEvents {
    /** A whole document has been loaded. */
    loadFinishDoc: [];
    /** A message with a preview or a change of the model shows. */
    parseFinish: [];
    /** A preview changes nothing, so tools can ask for theirs again now. */
    modelChanged: [];
  }
}

export {};
