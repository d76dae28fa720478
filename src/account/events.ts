declare module '../common/eventBus.ts' {
  interface BusEvents {
    /** A legal page was left. */
    goBack: [];
    /** By hand. Who was only asked to sign in again is back where he was, and this isn't told. */
    signedIn: [];
  }
}

export {};
