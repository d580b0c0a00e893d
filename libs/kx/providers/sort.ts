import { isObservable } from '../observable/index.ts';
import type { Item, SortCriterion } from './contract.ts';
import { isPresent, isRecord } from './values.ts';

type Comparator<Value = unknown> = (first: Value, second: Value) => number;

let collator: Intl.Collator | undefined;

/** Value in the form in which it is compared. */
type SortKey = string | number | undefined;

/** Dates become text that sorts by time. */
function sortKeyOf(value: unknown): SortKey {
  if (!isPresent(value)) return undefined;
  if (typeof value === 'number' && !Number.isNaN(value)) return value;
  return value instanceof Date ? (value.toJSON() ?? '') : String(value);
}

/** Missing values come last. */
function compareKeys(first: SortKey, second: SortKey): number {
  if (first === undefined) return second === undefined ? 0 : 1;
  if (second === undefined) return -1;
  // Compared as text, 1.5 would come before 1.25, and -3 before -5.
  if (typeof first === 'number' && typeof second === 'number') return Number(first > second) - Number(first < second);
  collator ??= new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });
  return collator.compare(String(first), String(second));
}

/**
 * Reads a path such as "owner.name". Names of fields can contain dots too: if a part of the path isn't a record, the
 * remaining text is treated as one name.
 */
function sortValueOf(row: unknown, attribute: string): unknown {
  let record = row;
  let name = attribute;
  for (let dot = name.indexOf('.'); dot > 0; dot = name.indexOf('.')) {
    const next = isRecord(record) ? record[name.slice(0, dot)] : undefined;
    if (!isRecord(next)) break;
    record = next;
    name = name.slice(dot + 1);
  }
  const value = isRecord(record) ? record[name] : undefined;
  if (typeof value === 'function') return Reflect.apply(value, record, []);
  return isObservable(value) ? value.peek() : value;
}

export const SortUtils = {
  getNaturalSortComparator(): Comparator {
    return (first, second) => compareKeys(sortKeyOf(first), sortKeyOf(second));
  },

  getNaturalSortCriterionComparator({ attribute, direction }: SortCriterion): Comparator {
    const compare = SortUtils.getNaturalSortComparator();
    const compareAscending: Comparator = (first, second) =>
      compare(sortValueOf(first, attribute), sortValueOf(second, attribute));
    return direction === 'ascending' ? compareAscending : (first, second) => compareAscending(second, first);
  },

  getNaturalSortCriteriaComparator(criteria: readonly SortCriterion[]): Comparator {
    const comparators = criteria.map((criterion) => SortUtils.getNaturalSortCriterionComparator(criterion));
    return (first, second) => {
      for (const compare of comparators) {
        const order = compare(first, second);
        if (order !== 0) return order;
      }
      return 0;
    };
  },
} as const;

/** Sorts like the natural comparator of the criteria, but reads each row only once. */
export function sortItems<Key, Row>(
  items: readonly Item<Key, Row>[],
  criteria: readonly SortCriterion[],
): readonly Item<Key, Row>[] {
  const columns = criteria.map(({ attribute, direction }) => ({
    keys: items.map(({ data }) => sortKeyOf(sortValueOf(data, attribute))),
    sign: direction === 'ascending' ? 1 : -1,
  }));
  const indexes = [...items.keys()];
  indexes.sort((first, second) => {
    for (const { keys, sign } of columns) {
      const order = compareKeys(keys[first], keys[second]);
      if (order !== 0) return order * sign;
    }
    return 0;
  });
  return indexes.flatMap((index) => items[index] ?? []);
}
