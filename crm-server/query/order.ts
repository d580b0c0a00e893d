/*
 * Builds one comparator per criterion and chains them, so that a later criterion decides only
 * between records that are equal in the earlier ones. The result can be passed to a sort.
 */
import { memberOf } from '../memberOf.ts';
import { type JsonObject, Refusal } from '../route.ts';

const criterionPattern = /^(?:lower\((\w+)\)|(\w+))(?::(asc|desc))?$/i;

/**
 * Reads orders such as "lower(Name):asc,Amount:desc". Missing values come first, or last in descending order. With
 * "lower", values are compared as texts, so 9 comes after 10.
 */
export function parseOrder(text: string): (one: JsonObject, other: JsonObject) => number {
  // Ignores case but not accents: "a" equals "A" and differs from "á".
  const collator = new Intl.Collator('en', { sensitivity: 'accent' });
  const comparators = text.split(',').map((part) => {
    const [, lower, plain, direction] = criterionPattern.exec(part.trim()) ?? [];
    const name = lower ?? plain;
    if (name === undefined) throw new Refusal(400, `The order "${part}" cannot be read`);
    const sign = direction?.toLowerCase() === 'desc' ? -1 : 1;
    return (one: JsonObject, other: JsonObject) => {
      const [a, b] = [memberOf(one, name) ?? null, memberOf(other, name) ?? null];
      // Two missing values are equal, so the next criterion decides.
      if (a === null || b === null) return a === b ? 0 : sign * (a === null ? -1 : 1);
      if (lower === undefined && typeof a === 'number' && typeof b === 'number') return sign * (a - b);
      return sign * collator.compare(String(a), String(b));
    };
  });
  return (one, other) => {
    for (const compare of comparators) {
      const order = compare(one, other);
      if (order !== 0) return order;
    }
    // A stable sort then keeps the records in their given order.
    return 0;
  };
}
