/** Rows are drawn again only when their record is another one: a changed record is a copy. */
export function copyWith<Item extends object, Field extends keyof Item>(
  item: Item,
  field: Field,
  value: Item[Field],
): Item {
  return Object.assign(Object.create(Object.getPrototypeOf(item)), item, { [field]: value });
}
