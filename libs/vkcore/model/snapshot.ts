import { isChildCollection, type RecordValues } from '../util/values.ts';

/**
 * A copy that keeps its state while the original is edited: items of child collections are copied at every depth, all
 * other values are shared, since a change is told by the value's identity.
 */
export function copyValues(values: RecordValues): RecordValues {
  const copy = { ...values };
  for (const name in copy) {
    const value = copy[name];
    if (isChildCollection(value)) copy[name] = { ...value, items: value.items.map(copyValues) };
  }
  return copy;
}
