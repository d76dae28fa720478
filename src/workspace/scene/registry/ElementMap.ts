import type { ElementId } from '../types.ts';
import type { Element } from './Element.ts';

const blockSize = 1024;

/**
 * Elements by id. The kernel counts its ids up, so a model's elements are kept in a few lists by their number. A map
 * of hundreds of thousands would take ten times as long to fill. Ids that this device makes up are texts.
 */
export class ElementMap {
  private readonly blocks = new Map<number, (Element | undefined)[]>();
  private readonly others = new Map<ElementId, Element>();
  /** The block that was used last, because neighbouring ids are mostly asked for together. */
  private last: (Element | undefined)[] | undefined;
  private lastNumber = -1;

  get(id: ElementId): Element | undefined {
    return isCounted(id) ? this.blockOf(id)?.[id % blockSize] : this.others.get(id);
  }

  set(id: ElementId, element: Element): void {
    if (!isCounted(id)) {
      this.others.set(id, element);
      return;
    }
    let block = this.blockOf(id);
    if (!block) {
      block = [];
      this.blocks.set(this.lastNumber, block);
      this.last = block;
    }
    block[id % blockSize] = element;
  }

  delete(id: ElementId): void {
    const block = isCounted(id) ? this.blockOf(id) : undefined;
    if (block && isCounted(id)) block[id % blockSize] = undefined;
    else this.others.delete(id);
  }

  clear(): void {
    this.blocks.clear();
    this.others.clear();
    this.last = undefined;
    this.lastNumber = -1;
  }

  /** In order of registration. */
  list(): Element[] {
    const elements: Element[] = [];
    let [last, sorted] = [0, true];
    const add = (element: Element | undefined) => {
      if (!element) return;
      elements.push(element);
      if (element.order < last) sorted = false;
      last = element.order;
    };
    for (const block of this.blocks.values()) for (const element of block) add(element);
    for (const element of this.others.values()) add(element);
    return sorted ? elements : elements.sort((a, b) => a.order - b.order);
  }

  private blockOf(id: number): (Element | undefined)[] | undefined {
    const number = Math.floor(id / blockSize);
    if (number !== this.lastNumber) {
      this.lastNumber = number;
      this.last = this.blocks.get(number);
    }
    return this.last;
  }
}

const isCounted = (id: ElementId): id is number => typeof id === 'number' && id >= 0 && Number.isInteger(id);
