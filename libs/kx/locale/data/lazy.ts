export function once<Value>(make: () => Value): () => Value {
  let made: { readonly value: Value } | undefined;
  return () => {
    made ??= { value: make() };
    return made.value;
  };
}

/** Returns a record whose members are created when they are first read. */
export function lazyTable<Value>(
  keys: Iterable<string>,
  make: (key: string) => Value,
): Readonly<Record<string, Value>> {
  const table: Record<string, Value> = {};
  for (const key of keys) {
    Object.defineProperty(table, key, { configurable: true, enumerable: true, get: once(() => make(key)) });
  }
  return table;
}
