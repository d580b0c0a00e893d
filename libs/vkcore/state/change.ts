/** Records by a key that screens or services choose. */
export type Keyed<T> = Readonly<Record<string, T>>;

/**
 * A copy with these values, or the very same record when it has them all. An object always counts as new: rows are
 * edited in place and given again.
 */
export function change<T extends object>(record: T, values: Partial<T>): T {
  for (const name in values) {
    const value = values[name];
    if (typeof value === 'object' || !Object.is(value, record[name])) return { ...record, ...values };
  }
  return record;
}

/** Changes the entry under a key; one that is missing begins empty. */
export function changeAt<T>(entries: Keyed<Partial<T>>, key: string, values: Partial<T>): Keyed<Partial<T>> {
  const held = entries[key];
  const entry = held ? change(held, values) : values;
  return entry === held ? entries : { ...entries, [key]: entry };
}
