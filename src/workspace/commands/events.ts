declare module '../../common/eventBus.ts' {
  interface BusEvents {
    /** Asks the user, and runs the action if he agrees. */
    confirm: [title: string, text: string, action: () => void];
  }
}

export {};
