import { type RowComparator, sortRows } from '../../model/sorting.ts';

export type SourceComparator<Row> = RowComparator<Row> | null;
export type Direction = 'ascending' | 'descending';

const signOf = (direction: Direction) => (direction === 'descending' ? -1 : 1);

/** Sorts rows by attributes, by a key that is computed once per row, or by a function that compares two rows. */
export const sortRowsBy = <Row>(
  rows: readonly Row[],
  comparator: SourceComparator<Row>,
  direction: Direction,
  read: (row: Row, name: string) => unknown,
  source?: unknown,
): Row[] => sortRows(rows, comparator, signOf(direction), read, source);

/** Returns a value in the form in which it is compared. */
const toNaturalKey = (value: unknown): string | number => {
  if (value === null || value === undefined) return 0;
  const plain = value instanceof Date ? value.toISOString() : value;
  const number = typeof plain === 'object' ? Number.NaN : Number(plain);
  return Number.isNaN(number) ? String(plain) : number;
};

/** Numbers, and text that can be read as a number, come before all other text. */
function compareNaturalKeys(one: string | number, other: string | number): number {
  if (typeof one === 'number') return typeof other === 'number' ? one - other : -1;
  if (typeof other === 'number') return 1;
  return one < other ? -1 : Number(one > other);
}

export const compareNaturally = (one: unknown, other: unknown, direction: Direction): number =>
  signOf(direction) * compareNaturalKeys(toNaturalKey(one), toNaturalKey(other)) || 0;

/** Sorts rows by a single value, which is read once per row. */
export function sortNaturally<Row>(rows: readonly Row[], read: (row: Row) => unknown, direction: Direction): Row[] {
  const sign = signOf(direction);
  return rows
    .map((row) => ({ row, key: toNaturalKey(read(row)) }))
    .sort((one, other) => sign * compareNaturalKeys(one.key, other.key))
    .map(({ row }) => row);
}
