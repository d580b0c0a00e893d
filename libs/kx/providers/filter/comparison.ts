import { isPresent } from '../values.ts';
import type { CollationOptions } from './definition.ts';
import type { ComparisonOperator } from './operators.ts';

/** Returns whether the value of a field satisfies a filter. */
export type Comparison = (value: unknown) => boolean;

type Order = (value: unknown, other: unknown) => number;

/** Returns NaN if the values can't be compared. */
function plainOrder(value: unknown, other: unknown): number {
  if (typeof value !== 'string' || typeof other !== 'string') return Number(value) - Number(other);
  if (value === other) return 0;
  return value < other ? -1 : 1;
}

function collatedOrder(collation: CollationOptions | undefined): Order {
  if (!collation) return plainOrder;
  const collator = new Intl.Collator(undefined, collation);
  return (value, other) =>
    typeof value === 'string' && typeof other === 'string' ? collator.compare(value, other) : plainOrder(value, other);
}

/** When compared with text, a missing value counts as empty text. */
function ordered(wanted: unknown, collation: CollationOptions | undefined, isWanted: (order: number) => boolean) {
  const order = collatedOrder(collation);
  return (value: unknown) => {
    if (typeof value === 'string' && !isPresent(wanted)) return isWanted(order(value, ''));
    return isWanted(order(typeof wanted === 'string' && !isPresent(value) ? '' : value, wanted));
  };
}

function equalTo(wanted: unknown, collation: CollationOptions | undefined): Comparison {
  if (!collation || typeof wanted !== 'string') return (value) => value === wanted;
  const order = collatedOrder(collation);
  return (value) => typeof value === 'string' && order(value, wanted) === 0;
}

/** Returns the text to search in. Undefined for missing values, zero and records. */
function searchableText(value: unknown): string | undefined {
  if (!value) return undefined;
  if (typeof value === 'string') return value;
  return typeof value !== 'object' || Array.isArray(value) || value instanceof Date ? String(value) : undefined;
}

function withoutAccents(text: string): string {
  return text.normalize('NFD').replace(/[\u0300-\u036f]/g, '');
}

export function escapePattern(text: string): string {
  return text.replace(/[.*+\-?^${}()|[\]\\]/g, '\\$&');
}

/** Returns a comparison with a regular expression, or with text that contains one. */
export function matching(pattern: unknown, collation?: CollationOptions, anyCase = false): Comparison {
  const sensitivity = collation?.sensitivity;
  const anyAccent = sensitivity === 'base' || sensitivity === 'case';
  const [source, flags] =
    pattern instanceof RegExp
      ? [pattern.source, pattern.flags]
      : [anyAccent ? withoutAccents(String(pattern)) : String(pattern), ''];
  const ignoresCase = anyCase || sensitivity === 'base' || sensitivity === 'accent';
  const expression = new RegExp(source, ignoresCase && !flags.includes('i') ? `${flags}i` : flags);
  return (value) => {
    const text = searchableText(value);
    return text !== undefined && (anyAccent ? withoutAccents(text) : text).search(expression) >= 0;
  };
}

/** Text is searched for literally, at the given position. */
function containing(wanted: string | RegExp, collation: CollationOptions | undefined, before = '', after = '') {
  return matching(typeof wanted === 'string' ? `${before}${escapePattern(wanted)}${after}` : wanted, collation);
}

function isSearchable(wanted: unknown): wanted is string | RegExp {
  return typeof wanted === 'string' || wanted instanceof RegExp;
}

const searches = {
  $sw: (wanted, collation) => containing(wanted, collation, '^'),
  $ew: (wanted, collation) => containing(wanted, collation, '', '$'),
  $co: (wanted, collation) => containing(wanted, collation),
} satisfies Record<string, (wanted: string | RegExp, collation: CollationOptions | undefined) => Comparison>;

function presence(wanted: unknown): Comparison {
  return (value) => isPresent(value) === Boolean(wanted);
}

const comparisons = {
  $eq: equalTo,
  $ne: (wanted, collation) => {
    const isEqual = equalTo(wanted, collation);
    return (value) => !isEqual(value);
  },
  $lt: (wanted, collation) => ordered(wanted, collation, (order) => order < 0),
  $le: (wanted, collation) => ordered(wanted, collation, (order) => order <= 0),
  $gt: (wanted, collation) => ordered(wanted, collation, (order) => order > 0),
  $ge: (wanted, collation) => ordered(wanted, collation, (order) => order >= 0),
  $exists: presence,
  $pr: presence,
  $regex: (wanted, collation) => matching(wanted, collation),
} satisfies Record<string, (wanted: unknown, collation: CollationOptions | undefined) => Comparison>;

function isOneOf<Names extends object>(names: Names, operator: PropertyKey): operator is keyof Names {
  return Object.hasOwn(names, operator);
}

const sensitivities: readonly unknown[] = ['base', 'accent', 'case', 'variant'];

export function comparisonOf(
  operator: ComparisonOperator,
  wanted: unknown,
  collation: CollationOptions | undefined,
): Comparison {
  if (collation && !sensitivities.includes(collation.sensitivity)) {
    throw new Error(`not a valid sensitivity! ${collation.sensitivity}`);
  }
  if (isOneOf(comparisons, operator)) return comparisons[operator](wanted, collation);
  if (isOneOf(searches, operator) && isSearchable(wanted)) return searches[operator](wanted, collation);
  throw new Error(`parsing error ${JSON.stringify({ [operator]: wanted })}`);
}
