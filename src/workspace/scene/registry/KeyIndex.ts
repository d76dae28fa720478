import type { ElementId } from '../types.ts';
import type { Element } from './Element.ts';

/** Elements by one of their keys; a look-up gives them in the order of registration. */
export class KeyIndex {
  private readonly sets = new Map<unknown, Set<Element>>();

  add(key: unknown, element: Element): void {
    if (key === undefined || key === '') return;
    const set = this.sets.get(key);
    if (set) set.add(element);
    else this.sets.set(key, new Set([element]));
  }

  delete(key: unknown, element: Element): void {
    const set = this.sets.get(key);
    if (set?.delete(element) && set.size === 0) this.sets.delete(key);
  }

  get(key: unknown, order: Map<ElementId, number>): Element[] {
    const place = (element: Element) => order.get(element.id) ?? 0;
    return [...(this.sets.get(key) ?? [])].sort((a, b) => place(a) - place(b));
  }

  clear(): void {
    this.sets.clear();
  }
}
