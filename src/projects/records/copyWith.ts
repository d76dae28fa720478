/** Changes a field in a copy of the item. Lists draw a row again only when its record is another object. */
export function copyWith<Item extends object, Field extends keyof Item>(
  item: Item,
  field: Field,
  value: Item[Field],
): Item {
  return Object.assign(Object.create(Object.getPrototypeOf(item)), item, { [field]: value });
}
