declare module '../../common/eventBus.ts' {
  interface BusEvents {
    /** A tool has started its command: the panel of that mode opens. */
    openCmdMode: [cmdMode: string];
    /** Asks the user, and runs the action if he agrees. */
    confirm: [title: string, text: string, action: () => void];
  }
}

export {};
