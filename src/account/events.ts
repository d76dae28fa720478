declare module '../common/eventBus.ts' {
  interface BusEvents {
    /** A legal page was left. */
    goBack: [];
  }
}

export {};
