declare module '../common/eventBus.ts' {
  interface BusEvents {
    /** The workspace no longer shows what the service holds: the user reads why, and reloads or leaves. */
    showRefreshTip: [reason?: string];
  }
}

export {};
