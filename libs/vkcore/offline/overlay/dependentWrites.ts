import { Constants } from '../../constants/index.ts';
import type { MetadataProvider } from '../../definition/metadataProvider.ts';
import { doesPayloadContainFavoriteAndLocalKey } from '../../model/favorites.ts';
import { getNewValue } from '../../util/changes.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import { findLastingChanges } from './localReferences.ts';

type Entry = PendingTransactionQDescrip;

const { OFFLINE_TRANSACTION_TYPE_CREATE: create, OFFLINE_TRANSACTION_TYPE_SEND_SUGGESTION: suggestion } = Constants;

/**
 * Returns the entries, and writes that make no sense without the records that the entries would create, such as the
 * notes of a call. Other writes that refer to these records are sent without the reference, as after a deletion.
 */
export function findWithDependents(
  entries: readonly Entry[],
  queue: readonly Entry[],
  provider: MetadataProvider,
): ReadonlySet<Entry> {
  const found = new Set(entries);
  // The loop also visits entries that are added to the set in the meantime.
  for (const { type, objectType, primaryKey } of found) {
    const isNew = type === create && isLocalPrimaryKey(primaryKey);
    for (const other of queue) {
      if (found.has(other)) continue;
      const isText = other.type === suggestion && other.objectType === objectType && other.primaryKey === primaryKey;
      const findRemaining = () => queue.filter((entry) => !found.has(entry));
      if (isText || (isNew && needs(other, primaryKey, findRemaining, provider))) found.add(other);
    }
  }
  return found;
}

/** Whether the write creates a record with a mandatory reference to the record with this key, or marks that record. */
function needs(
  entry: Entry,
  localKey: string,
  findRemaining: () => readonly Entry[],
  provider: MetadataProvider,
): boolean {
  if (doesPayloadContainFavoriteAndLocalKey(entry.modifiedPayload ?? {}, localKey)) return true;
  if (entry.type !== create || entry.primaryKey === localKey) return false;
  const attributes = provider.findType(entry.objectType)?.attributes;
  return Object.entries(entry.getChanges() ?? {}).some(
    ([name, change]) =>
      getNewValue(change) === localKey &&
      attributes?.get(name)?.mandatory === true &&
      // A later write may replace the reference.
      name in findLastingChanges(entry, findRemaining()),
  );
}
