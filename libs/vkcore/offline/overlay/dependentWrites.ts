import { Constants } from '../../constants/index.ts';
import { getLoadedDefinition } from '../../definition/loadedDefinition.ts';
import type { MetadataProvider } from '../../definition/metadataProvider.ts';
import { doesPayloadContainFavoriteAndLocalKey } from '../../model/favorites.ts';
import { type ChangeTree, changesContainLocalKey, getNewValue } from '../../util/changes.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';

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
  const isDiscarded = (key: unknown) =>
    isLocalPrimaryKey(key) && [...found].some(({ type, primaryKey }) => type === create && primaryKey === key);
  // The loop also visits entries that are added to the set in the meantime.
  for (const { type, objectType, primaryKey } of found) {
    const isNew = type === create && isLocalPrimaryKey(primaryKey);
    for (const other of queue) {
      if (found.has(other)) continue;
      const isText = other.type === suggestion && other.objectType === objectType && other.primaryKey === primaryKey;
      const isMark = isNew && doesPayloadContainFavoriteAndLocalKey(other.modifiedPayload ?? {}, primaryKey);
      const isReferring =
        isNew && other.type === create && changesContainLocalKey(other.getChanges() ?? {}, primaryKey);
      if (isText || isMark || (isReferring && isSenseless(other, isDiscarded, queue, provider))) found.add(other);
    }
  }
  return found;
}

/**
 * Whether a new record has a mandatory reference to a discarded one. Also true if users couldn't find the record
 * anymore, because its type has no list, and it refers to no other record. An example is the call of a lead.
 */
function isSenseless(
  entry: Entry,
  isDiscarded: (key: unknown) => boolean,
  queue: readonly Entry[],
  provider: MetadataProvider,
): boolean {
  const type = provider.findType(entry.objectType);
  if (!type) return false;
  // Later writes may replace the references.
  const writes = queue.filter(({ objId }) => objId === entry.objId);
  const changes: ChangeTree = Object.assign({}, ...writes.map((each) => each.getChanges()));
  const isMandatory = (name: string) => type.attributes.get(name)?.mandatory === true;
  if (Object.keys(changes).some((name) => isMandatory(name) && isDiscarded(getNewValue(changes[name])))) return true;
  const keys = [...type.getReferences().values()].flatMap(({ sourceKey }) => getNewValue(changes[sourceKey]) ?? []);
  const feature = getLoadedDefinition()?.features?.find((each) => each.featureRestResource === entry.objectType);
  return feature?.showOnNavigator === false && keys.length > 0 && keys.every(isDiscarded);
}
