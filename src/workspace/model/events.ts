declare module '../../common/eventBus.ts' {
  interface BusEvents {
    /** A whole document has been loaded. */
    loadFinishDoc: [];
    /** A message has changed the model. */
    parseFinish: [];
  }
}

export {};
