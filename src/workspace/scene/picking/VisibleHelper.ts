// Not called yet: for a menu that shows just the sketches of a part, or just its bodies.
import { EntityType } from '../enums.ts';
import type { EntityId } from '../types.ts';

interface Shown {
  id: EntityId;
  type: EntityType;
  setVisible(visible: boolean): void;
}

const kinds = {
  sketch: [EntityType.SKETCH],
  solid: [EntityType.SOLID, EntityType.SHELL, EntityType.SURFACE, EntityType.MESH],
  datumPlane: [EntityType.DATUMPLANE],
} satisfies Record<string, EntityType[]>;
type Kind = keyof typeof kinds;

/** Shows only some kinds of entities. Without `enable` it just keeps their list. */
export class VisibleHelper {
  private objects: readonly Shown[] = [];
  private readonly shown: Record<Kind, boolean> = { sketch: true, solid: true, datumPlane: true };
  private enabled = false;

  enable(flag: boolean): void {
    this.enabled = flag;
  }

  setObjects(objects: readonly Shown[]): void {
    this.objects = objects;
    this.update();
  }

  addObject(object: Shown): void {
    this.addObjects([object]);
  }

  addObjects(objects: readonly Shown[]): void {
    this.objects = [...this.objects, ...objects];
  }

  removeObjects(objects: readonly Shown[]): void {
    const ids = new Set(objects.map(({ id }) => id));
    this.objects = this.objects.filter(({ id }) => !ids.has(id));
  }

  clearObjects(): void {
    this.objects = [];
  }

  setDisplayTypes(names: readonly Kind[], flag: boolean): void {
    for (const name of names) this.shown[name] = flag;
    this.update();
  }

  displayAll(): void {
    this.setDisplayTypes(['sketch', 'solid', 'datumPlane'], true);
  }

  clearDisplayTypes(): void {
    Object.assign(this.shown, { sketch: false, solid: false, datumPlane: false });
  }

  update(): void {
    if (!this.enabled) return;
    const names = (Object.keys(kinds) as Kind[]).filter(name => this.shown[name]);
    const types: EntityType[] = names.flatMap(name => kinds[name]);
    const all = names.length === Object.keys(kinds).length;
    for (const object of this.objects) object.setVisible(all || types.includes(object.type));
  }
}
