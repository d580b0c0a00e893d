import { Logger } from './logger.ts';

/** Objects visited by one comparison, to detect cycles. */
interface Visited {
  readonly records: Set<object>;
  /** Contains only the arrays that are currently being compared, since the same array may occur twice. */
  readonly openLists: Set<object>;
}

function isObject(value: unknown): value is object {
  return typeof value === 'object' && value !== null;
}

function isPlainRecord(value: object): boolean {
  const prototype = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

function warnOfCycle(first: object, second: object): false {
  Logger.warn('cyclic dependency detected', first, second);
  return false;
}

function compareLists(first: readonly unknown[], second: readonly unknown[], visited: Visited): boolean {
  if (first.length !== second.length) return false;
  if (visited.openLists.has(first) || visited.openLists.has(second)) return warnOfCycle(first, second);
  visited.openLists.add(first).add(second);
  // `every` would skip the gaps of a sparse array.
  let index = 0;
  while (index < first.length && compare(first[index], second[index], visited)) index += 1;
  visited.openLists.delete(first);
  visited.openLists.delete(second);
  return index === first.length;
}

function compareRecords(first: object, second: object, visited: Visited): boolean {
  if (visited.records.has(first) || visited.records.has(second)) return warnOfCycle(first, second);
  visited.records.add(first).add(second);
  const keys = Object.keys(first);
  return (
    keys.length === Object.keys(second).length &&
    keys.every(
      (key) => Object.hasOwn(second, key) && compare(Reflect.get(first, key), Reflect.get(second, key), visited),
    )
  );
}

function compare(first: unknown, second: unknown, visited: Visited): boolean {
  if (first === second) return true;
  if (!isObject(first) || !isObject(second) || first.constructor !== second.constructor) return false;
  if (Array.isArray(first) && Array.isArray(second)) return compareLists(first, second, visited);
  if (isPlainRecord(first) && isPlainRecord(second)) return compareRecords(first, second, visited);
  const [firstValue, secondValue] = [first.valueOf(), second.valueOf()];
  return !isObject(firstValue) && firstValue === secondValue;
}

/**
 * Whether two values are equal by content. NaN isn't equal to anything. If a record occurs twice in one of the values,
 * they are only equal if both values contain the same object there.
 */
export function compareValues(first: unknown, second: unknown): boolean {
  return compare(first, second, { records: new Set(), openLists: new Set() });
}

export function isEmpty(record: object): boolean {
  return Object.keys(record).length === 0;
}
