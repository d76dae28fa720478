/** Fills an item field by field: `setId(...)` stores `id` and gives the builder back. */
export type Builder<Item> = {
  [Field in Exclude<keyof Item, 'type'> as `set${Capitalize<Field & string>}`]-?: (
    value: Item[Field],
  ) => Builder<Item>;
} & { build(): Item };

export function builderOf<Item extends object>(item: Item): Builder<Item> {
  return new Proxy({} as Builder<Item>, {
    get(_, name: string, builder) {
      if (name === 'build') return () => item;
      const field = name.charAt(3).toLowerCase() + name.slice(4);
      return (value: unknown) => {
        Reflect.set(item, field, value);
        return builder;
      };
    },
  });
}
