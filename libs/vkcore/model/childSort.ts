import { toInstant } from '../util/dates.ts';
import type { RecordValues } from '../util/values.ts';
import type { Attribute } from './attribute.ts';

export interface ChildSortCriterion {
  readonly attribute: string;
  readonly direction?: string;
}

type CompareItems = (a: RecordValues, b: RecordValues) => number;

/**
 * Sorts items in place. Missing values come first, or last in descending order. Does nothing if the first criterion
 * isn't an attribute. Skips other unknown criteria.
 */
export function sortItems(
  items: RecordValues[],
  criteria: readonly ChildSortCriterion[],
  attributes: ReadonlyMap<string, Attribute>,
): void {
  const compareItems = createComparison(criteria, attributes, (sign) => -sign);
  if (compareItems) items.sort(compareItems);
}

/**
 * Returns a comparison of records. Undefined if the first criterion isn't an attribute. Like the server's search, lists
 * records without a value last, unless `placeMissing` returns a negative number for the sign of the direction.
 */
export function createComparison(
  criteria: readonly ChildSortCriterion[],
  attributes: ReadonlyMap<string, Attribute>,
  placeMissing = (_sign: number) => 1,
): CompareItems | undefined {
  if (!attributes.has(criteria[0]?.attribute ?? '')) return undefined;
  const comparisons = criteria.flatMap(({ attribute, direction }) => {
    const type = attributes.get(attribute)?.type;
    const sign = direction === 'descending' ? -1 : 1;
    return type ? [compareBy(attribute, type, sign, placeMissing(sign))] : [];
  });
  return (a, b) => {
    for (const compareItems of comparisons) {
      const result = compareItems(a, b);
      if (result !== 0) return result;
    }
    return 0;
  };
}

function compareBy(name: string, type: string, sign: number, missingPlace: number): CompareItems {
  const compareTexts = new Intl.Collator().compare;
  const isNumber = type === 'integer' || type === 'number';
  return (itemA, itemB) => {
    const a = itemA[name] ?? undefined;
    const b = itemB[name] ?? undefined;
    if (a === undefined || b === undefined) return a === b ? 0 : missingPlace * (a === undefined ? 1 : -1);
    if (type === 'string') return sign * compareTexts(String(a), String(b));
    if (type === 'datetime') return sign * compare(toInstant(a), toInstant(b));
    return sign * (isNumber ? compare(Number(a), Number(b)) : compare(String(a), String(b)));
  };
}

function compare<T extends number | string>(a: T, b: T): number {
  return a === b ? 0 : a > b ? 1 : -1;
}
