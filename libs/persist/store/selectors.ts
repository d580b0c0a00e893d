import { getValue, isObject } from './paths.ts';

/**
 * Conditions for a record, all of which must be true. Each is a path with its required value, or with one comparison
 * such as `{ $gt: 5 }`. "$and" and "$or" contain lists of selectors.
 */
export type Selector = Readonly<Record<string, unknown>>;

export type Test = (record: unknown) => boolean;

/**
 * Returns a negative number if the left value is smaller, and NaN for values without an order. A missing value counts
 * as "" when it's compared with text.
 */
function compare(left: unknown, right: unknown): number {
  const leftValue = typeof right === 'string' ? (left ?? '') : left;
  const rightValue = typeof left === 'string' ? (right ?? '') : right;
  if (typeof leftValue === 'string' && typeof rightValue === 'string')
    return leftValue < rightValue ? -1 : Number(leftValue > rightValue);
  return Number(leftValue) - Number(rightValue);
}

function toSet(operand: unknown): Set<unknown> {
  return new Set(Array.isArray(operand) ? operand : []);
}

const comparisons: Readonly<Record<string, (operand: unknown) => (value: unknown) => boolean>> = {
  $lt: (operand) => (value) => compare(value, operand) < 0,
  $gt: (operand) => (value) => compare(value, operand) > 0,
  $lte: (operand) => (value) => compare(value, operand) <= 0,
  $gte: (operand) => (value) => compare(value, operand) >= 0,
  $eq: (operand) => (value) => value === operand,
  $ne: (operand) => (value) => value !== operand,
  $regex: (operand) => {
    const pattern = operand instanceof RegExp ? operand : new RegExp(String(operand));
    return (value) => typeof value === 'string' && value.search(pattern) >= 0;
  },
  $exists: (operand) => (value) => ((value ?? null) !== null) === Boolean(operand),
  $in: (operand) => {
    const values = toSet(operand);
    return (value) => values.has(value);
  },
  $nin: (operand) => {
    const values = toSet(operand);
    return (value) => !values.has(value);
  },
};

/** Converts numbers to text, because stores treat 7 and "7" as the same key. */
function asKey(operand: unknown): unknown {
  if (Array.isArray(operand)) return operand.map(asKey);
  return typeof operand === 'number' ? String(operand) : operand;
}

function compileField(path: string, condition: unknown): Test {
  const [entry, ...more] = isObject(condition) ? Object.entries(condition) : [['$eq', condition] as const];
  const comparison = entry && Object.hasOwn(comparisons, entry[0]) ? comparisons[entry[0]] : undefined;
  if (!entry || !comparison || more.length > 0) throw new Error(`parsing error ${JSON.stringify(condition)}`);
  if (path !== 'key') {
    const holds = comparison(entry[1]);
    return (record) => holds(getValue(path, record));
  }
  const holds = comparison(asKey(entry[1]));
  return (record) => holds(asKey(getValue(path, record)));
}

function compileList(operator: string, selectors: readonly Selector[]): Test {
  const tests = selectors.map(compileSelector);
  if (tests.length === 0) return () => false;
  return operator === '$and'
    ? (record) => tests.every((test) => test(record))
    : (record) => tests.some((test) => test(record));
}

/** Throws if the selector is invalid. The returned function can test any number of records. */
export function compileSelector(selector: Selector | undefined): Test {
  const tests: Test[] = [];
  for (const [name, condition] of Object.entries(selector ?? {})) {
    if (name === '$and' || name === '$or') {
      if (!Array.isArray(condition)) throw new Error(`not a valid expression: ${JSON.stringify(selector)}`);
      tests.push(compileList(name, condition));
    } else if (Object.hasOwn(comparisons, name)) {
      throw new Error(`not a valid expression: ${JSON.stringify(selector)}`);
    } else if (!name.startsWith('$')) {
      tests.push(compileField(name, condition));
    }
  }
  return (record) => tests.every((test) => test(record));
}

export const satisfy = (selector: Selector | undefined, record: unknown): boolean => compileSelector(selector)(record);
