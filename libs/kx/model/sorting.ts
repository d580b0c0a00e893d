/*
 * Orders rows by a list of keys, read from named attributes or returned by a function, or leaves
 * the decision to a function that compares two rows. Single comparisons and whole-list sorts share
 * the same steps: a row becomes a list of keys, and two lists are compared position by position
 * until one pair differs. A function counts as comparing when it declares more than one parameter.
 * Its result is used as it is, so the direction has no effect on it.
 */
import type { Model } from './model.ts';

/**
 * Attribute names separated by commas, a function that returns the key of a row, or a function that compares two rows.
 */
export type RowComparator<Row> = string | ((row: Row) => unknown) | ((one: Row, other: Row) => number);

export type ModelComparator = RowComparator<Model>;

/** 1 is ascending, -1 descending. */
export type SortDirection = 1 | -1;

type ReadAttribute<Row> = (row: Row, name: string) => unknown;

export const getSortNames = (comparator: unknown): readonly string[] =>
  typeof comparator === 'string' ? comparator.split(',').map((name) => name.trim()) : [];

const isNumeric = (value: unknown) => typeof value === 'number' || typeof value === 'boolean' || value instanceof Date;

/** In ascending order, missing values come first. */
export function _compareKeys(one: unknown, other: unknown, direction: SortDirection): number {
  // A missing value becomes empty text, which isn't numeric. Against 5 the pair is therefore
  // compared as text, and the missing value sorts first.
  const [left, right] = [one ?? '', other ?? ''];
  const difference =
    isNumeric(left) && isNumeric(right)
      ? Number(left) - Number(right)
      : String(left) < String(right)
        ? -1
        : Number(String(left) > String(right));
  // The fallback turns NaN, for example from an invalid date, into 0, and also the -0 that equal
  // keys give in descending order.
  return direction * Math.sign(difference) || 0;
}

function compareLists(ones: readonly unknown[], others: readonly unknown[], direction: SortDirection): number {
  for (const [index, one] of ones.entries()) {
    const order = _compareKeys(one, others[index], direction);
    if (order !== 0) return order;
  }
  return 0;
}

function keysOf<Row>(
  row: Row,
  comparator: RowComparator<Row> | null | undefined,
  read: ReadAttribute<Row>,
  receiver?: unknown,
): readonly unknown[] {
  if (typeof comparator !== 'function') return getSortNames(comparator).map((name) => read(row, name));
  const key: unknown = Reflect.apply(comparator, receiver, [row]);
  // Text returned by a key function is split but not trimmed: "Cork,7" gives the keys "Cork" and
  // "7".
  return typeof key === 'string' ? key.split(',') : [key];
}

const readModel = (model: Model, name: string) => model.get(name);

/** Compares two models for sorting. */
export function SortFunc(
  one: Model,
  other: Model,
  comparator: ModelComparator | null | undefined,
  direction: SortDirection,
  receiver?: unknown,
): number {
  if (typeof comparator === 'function' && comparator.length > 1) {
    return Number(Reflect.apply(comparator, receiver, [one, other])) || 0;
  }
  const read = (model: Model) => keysOf(model, comparator, readModel, receiver);
  return compareLists(read(one), read(other), direction);
}

/** Returns the rows in order. Computes the keys of each row only once. */
export function sortRows<Row>(
  rows: readonly Row[],
  comparator: RowComparator<Row> | null | undefined,
  direction: SortDirection,
  read: ReadAttribute<Row>,
  receiver?: unknown,
): Row[] {
  if (typeof comparator === 'function' && comparator.length > 1) {
    return rows.toSorted((one, other) => Number(Reflect.apply(comparator, receiver, [one, other])) || 0);
  }
  return rows
    .map((row) => ({ row, keys: keysOf(row, comparator, read, receiver) }))
    .sort((one, other) => compareLists(one.keys, other.keys, direction))
    .map(({ row }) => row);
}

export const sortModels = (
  models: readonly Model[],
  comparator: ModelComparator | null | undefined,
  direction: SortDirection,
  receiver?: unknown,
): Model[] => sortRows(models, comparator, direction, readModel, receiver);

export const _getSortDirStr = (direction: SortDirection): 'asc' | 'desc' => (direction === -1 ? 'desc' : 'asc');
