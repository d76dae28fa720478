import type { Element, ElementKeys } from './Element.ts';

/**
 * Elements by one of their keys; a look-up gives them in the order of registration. It is built at the first look-up
 * and kept in step from then on, so that a model can load without it.
 */
export class KeyIndex {
  private readonly key: keyof ElementKeys;
  private readonly registry: { readonly elementList: readonly Element[] };
  private sets: Map<unknown, Set<Element>> | null = null;

  constructor(key: keyof ElementKeys, registry: KeyIndex['registry']) {
    this.key = key;
    this.registry = registry;
  }

  add(element: Element): void {
    if (!this.sets) return;
    const key = element[this.key];
    if (key === undefined || key === '') return;
    const set = this.sets.get(key);
    if (set) set.add(element);
    else this.sets.set(key, new Set([element]));
  }

  delete(element: Element, key: ElementKeys[keyof ElementKeys]): void {
    const set = this.sets?.get(key);
    if (set?.delete(element) && set.size === 0) this.sets?.delete(key);
  }

  get(key: ElementKeys[keyof ElementKeys]): Element[] {
    if (!this.sets) {
      this.sets = new Map();
      for (const element of this.registry.elementList) this.add(element);
    }
    return [...(this.sets.get(key) ?? [])].sort((a, b) => a.order - b.order);
  }

  clear(): void {
    this.sets = null;
  }
}
