declare module '../common/eventBus.ts' {
  interface BusEvents {
    /** A legal page was left. */
    goBack: [];
    /** Somebody begins to use the app. Whoever signs in again after a lapse goes on where he was, so nobody hears of it. */
    signedIn: [];
  }
}

export {};
