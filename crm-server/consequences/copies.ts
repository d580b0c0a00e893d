import { copiedValues } from 'definition';
import type { UpdateOthers } from '../records.ts';
import type { JsonObject } from '../route.ts';

const allCopies = copiedValues();

/** Resources that document the past. They keep the names of deleted people and companies. */
const logs: readonly string[] = ['interactions', 'wrapUps', 'conversationMessages', 'salesOrders'];

/**
 * When a record changes, updates the values that other records have copied from it, such as its name. When it's
 * deleted, removes the references to it.
 */
export const updateCopies = (resource: string): UpdateOthers => {
  const copies = allCopies.filter(({ target }) => target.resource === resource);
  return ({ before, after }, find) => {
    if (!before) return;
    const records = find(resource);
    // Earlier consequences of the same write may have changed the record again.
    const current = after && records?.get(String(after[records.keyName]));
    for (const { resource: other, child, key, name, target } of copies) {
      const isUnaffected = current
        ? (current[target.name] ?? null) === (before[target.name] ?? null)
        : logs.includes(other);
      if (isUnaffected) continue;
      const others = find(other);
      const isReference = (values: JsonObject) => String(values[key]) === String(before[target.key]);
      for (const record of others?.all ?? []) {
        const items = child ? (others?.getItems(record, child) ?? []) : [record];
        if (!items.some(isReference)) continue;
        const withoutReference = child
          ? { [child]: items.filter((item) => !isReference(item)) }
          : { [key]: null, [name]: null };
        others?.storeDerived(record, current ? {} : withoutReference);
      }
    }
  };
};
