declare module '../common/eventBus.ts' {
  interface BusEvents {
    /** The workspace no longer shows what the service holds: the user reloads or leaves. */
    showRefreshTip: [];
  }
}

export {};
