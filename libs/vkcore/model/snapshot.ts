import { isChildCollection, type RecordValues } from '../util/values.ts';

/**
 * Returns a copy that remains unchanged when the original is edited. Copies the items of child collections at all
 * levels. Other values are shared, since changes are detected by identity.
 */
export function copyValues(values: RecordValues): RecordValues {
  const copy = { ...values };
  for (const name in copy) {
    const value = copy[name];
    if (isChildCollection(value)) copy[name] = { ...value, items: value.items.map(copyValues) };
  }
  return copy;
}
