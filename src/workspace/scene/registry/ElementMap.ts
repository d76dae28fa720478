import type { ElementId } from '../types.ts';
import type { Element } from './Element.ts';

const blockSize = 1024;

/**
 * Elements by id, in small maps for ids that follow one another. A single one for tens of thousands would take ten times
 * as long to fill: it moves into a new place of twice the size again and again.
 */
export class ElementMap {
  private readonly blocks = new Map<number, Map<ElementId, Element>>();

  get(id: ElementId): Element | undefined {
    return this.blocks.get(blockOf(id))?.get(id);
  }

  set(id: ElementId, element: Element): void {
    const block = this.blocks.get(blockOf(id));
    if (block) block.set(id, element);
    else this.blocks.set(blockOf(id), new Map([[id, element]]));
  }

  delete(id: ElementId): void {
    this.blocks.get(blockOf(id))?.delete(id);
  }

  clear(): void {
    this.blocks.clear();
  }

  /** In order of registration. */
  list(): Element[] {
    const elements: Element[] = [];
    for (const block of this.blocks.values()) for (const element of block.values()) elements.push(element);
    return elements.sort((a, b) => a.order - b.order);
  }
}

const blockOf = (id: ElementId) => Math.floor(Number(id) / blockSize);
