import type { Model } from './model.ts';

/** Names of attributes joined by commas, a function that returns a model's key, or one that orders two models. */
export type ModelComparator = string | ((model: Model) => unknown) | ((one: Model, other: Model) => number);

/** 1 is ascending, -1 descending. */
export type SortDirection = 1 | -1;

const namesOf = (names: string) => names.split(',').map((name) => name.trim());

const isNumeric = (value: unknown) => typeof value === 'number' || typeof value === 'boolean' || value instanceof Date;

/** What is missing comes first. */
export function _compareKeys(one: unknown, other: unknown, direction: SortDirection): number {
  const [left, right] = [one ?? '', other ?? ''];
  const difference =
    isNumeric(left) && isNumeric(right)
      ? Number(left) - Number(right)
      : String(left) < String(right)
        ? -1
        : Number(String(left) > String(right));
  return direction * Math.sign(difference) || 0;
}

function compareLists(ones: readonly unknown[], others: readonly unknown[], direction: SortDirection): number {
  for (const [index, one] of ones.entries()) {
    const order = _compareKeys(one, others[index], direction);
    if (order !== 0) return order;
  }
  return 0;
}

const partsOf = (key: unknown) => (typeof key === 'string' ? key.split(',') : [key]);

export function SortFunc(
  one: Model,
  other: Model,
  comparator: ModelComparator | null | undefined,
  direction: SortDirection,
): number {
  if (typeof comparator === 'string') {
    const read = (model: Model) => namesOf(comparator).map((name) => model.get(name));
    return compareLists(read(one), read(other), direction);
  }
  if (typeof comparator !== 'function') return 0;
  const call = (...models: Model[]): unknown => Reflect.apply(comparator, undefined, models);
  if (comparator.length > 1) return Number(call(one, other)) || 0;
  return compareLists(partsOf(call(one)), partsOf(call(other)), direction);
}

export const getSortNames = (comparator: unknown): readonly string[] =>
  typeof comparator === 'string' ? namesOf(comparator) : [];

export const _getSortDirStr = (direction: SortDirection): 'asc' | 'desc' => (direction === -1 ? 'desc' : 'asc');
