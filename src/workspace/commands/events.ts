import type { EntityId } from '../scene/types.ts';

declare module '../../common/eventBus.ts' {
  interface BusEvents {
    /** Asks the user, and runs the action if he agrees. */
    confirm: [title: string, text: string, action: () => void];
    /** A body or an instance was picked in the list beside the model, for a command that collects them. */
    itemSelected: [item: { entityId?: EntityId; instanceId?: string }];
  }
}
