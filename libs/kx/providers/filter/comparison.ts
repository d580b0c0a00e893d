/*
 * Turns an operator, a filter value and an optional collation into a function that tests a single
 * field value. `comparisonOf` checks the collation and looks the operator up in two tables, one
 * that accepts filter values of any type and one for text searches. Orderings go through a
 * function that returns a number like a sort callback, while searches and `$regex` end up in one
 * regular expression. Collators and expressions are built once, when the comparison is created,
 * and then reused for each value. Invalid input throws at that moment, not while values are
 * tested.
 */
import { isPresent } from '../values.ts';
import type { CollationOptions } from './definition.ts';
import type { ComparisonOperator } from './operators.ts';

/** Returns whether the value of a field satisfies a filter. */
export type Comparison = (value: unknown) => boolean;

/**
 * Negative if `value` comes first, zero if both are equal, positive if it comes last.
 */
type Order = (value: unknown, other: unknown) => number;

/** Returns NaN if the values can't be compared, for example if a row has no number. */
function plainOrder(value: unknown, other: unknown): number {
  // NaN is neither less than, equal to nor greater than zero, so a row without a number fails
  // `$lt` and `$ge` alike.
  if (!isPresent(value)) return Number.NaN;
  // Dates become their time in milliseconds here, so two date objects for the same moment are
  // equal in order.
  if (typeof value !== 'string' || typeof other !== 'string') return Number(value) - Number(other);
  if (value === other) return 0;
  return value < other ? -1 : 1;
}

function collatedOrder(collation: CollationOptions | undefined): Order {
  // Without a collation, text is ordered by character code, so "B" comes before "b".
  if (!collation) return plainOrder;
  const collator = new Intl.Collator(undefined, collation);
  return (value, other) =>
    typeof value === 'string' && typeof other === 'string' ? collator.compare(value, other) : plainOrder(value, other);
}

/** When compared with text, a missing value counts as empty text. */
function ordered(filterValue: unknown, collation: CollationOptions | undefined, isMatch: (order: number) => boolean) {
  const order = collatedOrder(collation);
  return (value: unknown) => {
    // With null as the filter value, "a" is compared with "" and satisfies `$ge`.
    if (typeof value === 'string' && !isPresent(filterValue)) return isMatch(order(value, ''));
    return isMatch(order(typeof filterValue === 'string' && !isPresent(value) ? '' : value, filterValue));
  };
}

function equalTo(filterValue: unknown, collation: CollationOptions | undefined): Comparison {
  // Strict equality: 5 doesn't equal "5", null doesn't equal undefined, and a date only equals the
  // same object.
  if (!collation || typeof filterValue !== 'string') return (value) => value === filterValue;
  const order = collatedOrder(collation);
  return (value) => typeof value === 'string' && order(value, filterValue) === 0;
}

/** Returns the text to search in. Undefined for missing values, zero and records. */
function searchableText(value: unknown): string | undefined {
  if (!value) return undefined;
  if (typeof value === 'string') return value;
  // A list becomes its items joined by commas, so ['x', 'a.c'] is searched as "x,a.c".
  return typeof value !== 'object' || Array.isArray(value) || value instanceof Date ? String(value) : undefined;
}

function withoutAccents(text: string): string {
  // NFD splits "é" into "e" and a combining accent, which the expression then removes.
  return text.normalize('NFD').replace(/[\u0300-\u036f]/g, '');
}

export function escapePattern(text: string): string {
  return text.replace(/[.*+\-?^${}()|[\]\\]/g, '\\$&');
}

/** Returns a comparison with a regular expression, or with text that contains one. */
export function matching(pattern: unknown, collation?: CollationOptions, anyCase = false): Comparison {
  const sensitivity = collation?.sensitivity;
  // These two sensitivities ignore accents. Both the pattern and the searched text have to lose
  // them, or "sumé" would not be found in "resumes".
  const anyAccent = sensitivity === 'base' || sensitivity === 'case';
  const [source, flags] =
    pattern instanceof RegExp
      ? [pattern.source, pattern.flags]
      : [anyAccent ? withoutAccents(String(pattern)) : String(pattern), ''];
  const ignoresCase = anyCase || sensitivity === 'base' || sensitivity === 'accent';
  // Adding "i" to flags that already contain it would throw a syntax error.
  const expression = new RegExp(source, ignoresCase && !flags.includes('i') ? `${flags}i` : flags);
  return (value) => {
    const text = searchableText(value);
    // `search` starts at the beginning each time. With `test`, an expression with the "g" flag
    // would remember its last position and skip matches in later rows.
    return text !== undefined && (anyAccent ? withoutAccents(text) : text).search(expression) >= 0;
  };
}

/** Searches for text literally. `before` and `after` can contain anchors, such as "^". */
function containing(searchText: string | RegExp, collation: CollationOptions | undefined, before = '', after = '') {
  return matching(
    typeof searchText === 'string' ? `${before}${escapePattern(searchText)}${after}` : searchText,
    collation,
  );
}

function isSearchable(filterValue: unknown): filterValue is string | RegExp {
  return typeof filterValue === 'string' || filterValue instanceof RegExp;
}

/**
 * Kept apart from `comparisons` because these need text or a regular expression. Other filter
 * values, such as 5 for `$sw`, end in the parsing error.
 */
const searches = {
  $sw: (filterValue, collation) => containing(filterValue, collation, '^'),
  $ew: (filterValue, collation) => containing(filterValue, collation, '', '$'),
  $co: (filterValue, collation) => containing(filterValue, collation),
} satisfies Record<string, (filterValue: string | RegExp, collation: CollationOptions | undefined) => Comparison>;

function presence(filterValue: unknown): Comparison {
  return (value) => isPresent(value) === Boolean(filterValue);
}

const comparisons = {
  $eq: equalTo,
  $ne: (filterValue, collation) => {
    // The exact opposite of `$eq`, so a missing value counts as different from 5.
    const isEqual = equalTo(filterValue, collation);
    return (value) => !isEqual(value);
  },
  $lt: (filterValue, collation) => ordered(filterValue, collation, (order) => order < 0),
  $le: (filterValue, collation) => ordered(filterValue, collation, (order) => order <= 0),
  $gt: (filterValue, collation) => ordered(filterValue, collation, (order) => order > 0),
  $ge: (filterValue, collation) => ordered(filterValue, collation, (order) => order >= 0),
  $exists: presence,
  $pr: presence,
  $regex: (filterValue, collation) => matching(filterValue, collation),
} satisfies Record<string, (filterValue: unknown, collation: CollationOptions | undefined) => Comparison>;

function isOneOf<Names extends object>(names: Names, operator: PropertyKey): operator is keyof Names {
  // Own properties only, so that an inherited name such as "toString" doesn't pass for an
  // operator.
  return Object.hasOwn(names, operator);
}

const sensitivities: readonly unknown[] = ['base', 'accent', 'case', 'variant'];

export function comparisonOf(
  operator: ComparisonOperator,
  filterValue: unknown,
  collation: CollationOptions | undefined,
): Comparison {
  if (collation && !sensitivities.includes(collation.sensitivity)) {
    throw new Error(`not a valid sensitivity! ${collation.sensitivity}`);
  }
  if (isOneOf(comparisons, operator)) return comparisons[operator](filterValue, collation);
  if (isOneOf(searches, operator) && isSearchable(filterValue)) return searches[operator](filterValue, collation);
  throw new Error(`parsing error ${JSON.stringify({ [operator]: filterValue })}`);
}
