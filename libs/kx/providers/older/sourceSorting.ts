export type SourceComparator<Row> = string | ((row: Row) => unknown) | ((one: Row, other: Row) => number) | null;
export type Direction = 'ascending' | 'descending';

const isNumeric = (value: unknown) => typeof value === 'number' || typeof value === 'boolean' || value instanceof Date;

/** What is missing comes first. */
export function compareKeys(one: unknown, other: unknown, direction: Direction): number {
  const [left, right] = [one ?? '', other ?? ''];
  const isBoth = isNumeric(left) && isNumeric(right);
  const order = isBoth
    ? Number(left) - Number(right)
    : String(left) < String(right)
      ? -1
      : Number(String(left) > String(right));
  return direction === 'descending' ? -order || 0 : order;
}

const partsOf = (key: unknown) => (typeof key === 'string' ? key.split(',') : [key]);

/** Puts rows in order by attributes, by a key that is computed once a row, or by a function that compares two. */
export function sortRowsBy<Row>(
  rows: readonly Row[],
  comparator: SourceComparator<Row>,
  direction: Direction,
  read: (row: Row, name: string) => unknown,
  source?: unknown,
): Row[] {
  if (typeof comparator === 'function' && comparator.length > 1) {
    return rows.toSorted((one, other) => Number(Reflect.apply(comparator, source, [one, other])) || 0);
  }
  const names = typeof comparator === 'string' ? comparator.split(',').map((name) => name.trim()) : [];
  const keysOf = (row: Row): readonly unknown[] =>
    typeof comparator === 'function'
      ? partsOf(Reflect.apply(comparator, source, [row]))
      : names.map((name) => read(row, name));
  return rows
    .map((row) => ({ row, keys: keysOf(row) }))
    .sort((one, other) => {
      for (const [index, key] of one.keys.entries()) {
        const order = compareKeys(key, other.keys[index], direction);
        if (order !== 0) return order;
      }
      return 0;
    })
    .map(({ row }) => row);
}

const toNumber = (value: unknown) =>
  value === null || typeof value === 'object' ? (value === null ? 0 : Number.NaN) : Number(value);

/** Numbers, and texts that read as one, come before all other texts. */
export function compareNaturally(one: unknown, other: unknown, direction: Direction): number {
  const [left, right] = [one, other].map((value) => (value instanceof Date ? value.toISOString() : value));
  const [first, second] = [toNumber(left), toNumber(right)];
  const [isFirst, isSecond] = [!Number.isNaN(first), !Number.isNaN(second)];
  let order = first - second;
  if (isFirst !== isSecond) order = isFirst ? -1 : 1;
  else if (!isFirst) order = String(left) < String(right) ? -1 : Number(String(left) > String(right));
  return direction === 'descending' ? -order || 0 : order;
}
