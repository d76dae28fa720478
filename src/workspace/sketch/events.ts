import type { ElementId } from '../scene/types.ts';

declare module '../../common/eventBus.ts' {
  interface BusEvents {
    /** A polygon has come. It is known by the circle that its corners or edges lie on. Nobody listens yet. */
    updatePolygonParams: [polygon: { id: ElementId; created: boolean }];
    /** What the user has drawn shows before the kernel has made it, or the kernel's own has taken its place. */
    draftsChange: [];
  }
}
