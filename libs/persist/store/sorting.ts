import { getValue, isObject } from './paths.ts';

/** A path, or a path with "asc" or "desc". */
export type SortCriterion = string | Readonly<Record<string, string>>;

interface Order {
  readonly path: string;
  readonly sign: 1 | -1;
}

function readCriterion(criterion: unknown): Order {
  if (typeof criterion === 'string') return { path: criterion, sign: 1 };
  if (!isObject(criterion)) throw new Error('invalid sort criteria.');
  const [entry, ...more] = Object.entries(criterion);
  if (!entry || more.length > 0) throw new Error('invalid sort criteria');
  return { path: entry[0], sign: String(entry[1]).toLowerCase() === 'asc' ? 1 : -1 };
}

/** Rows without a value come first. A number and its text are equal. */
function compare(one: unknown, other: unknown): number {
  const [left, right] = [one ?? '', other ?? ''];
  if (typeof left === 'string' && typeof right === 'string') return left < right ? -1 : Number(left > right);
  return Number(left) - Number(right) || 0;
}

/** Sorts the list in place. */
export function sortRows<Row>(rows: Row[], criteria?: readonly SortCriterion[]): Row[] {
  const orders = (criteria ?? []).map(readCriterion);
  if (orders.length === 0) return rows;
  return rows.sort((one, other) => {
    for (const { path, sign } of orders) {
      const difference = compare(getValue(path, one), getValue(path, other));
      if (difference !== 0) return sign * difference;
    }
    return 0;
  });
}
