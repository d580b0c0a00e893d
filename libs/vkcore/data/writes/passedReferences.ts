import { Constants } from '../../constants/index.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { isEmptyValue } from '../../model/querySet.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import type { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { changesContainLocalKey, getNewValue, isChildChange } from '../../util/changes.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';

const { OFFLINE_TRANSACTION_TYPE_CREATE: create } = Constants;

/** Whether the attribute refers to another record, or has a copy of its values, such as its name. */
const isCopied = (type: TypeDefinition | undefined, name: string): boolean =>
  type?.attributes.get(name)?.getUpdatable() === false ||
  [...(type?.getReferences().values() ?? [])].some(({ sourceKey }) => sourceKey === name);

/**
 * Passes on another account or contact that the user has chosen for a new record to those that were created from it,
 * such as the tasks of a deal. If another user has deleted the first one, the server would refuse each of them. Only
 * records that the server doesn't have yet are connected like this.
 */
export async function passOnReferences(entry: PendingTransactionQDescrip, manager: PersistenceManager): Promise<void> {
  const { objectType, primaryKey, originalPayload } = entry;
  if (!isLocalPrimaryKey(primaryKey)) return;
  const provider = await MetadataProvider.getInstance();
  const replaced = Object.entries(entry.getChanges() ?? {}).flatMap(([name, change]) => {
    const before = originalPayload?.[name];
    const isReplaced = isCopied(provider.findType(objectType), name) && !isEmptyValue(before);
    return isReplaced && !isChildChange(change) ? { before, change } : [];
  });
  if (replaced.length === 0) return;
  for (const other of await manager.getPendingTransactionQ()) {
    const changes = other.getChanges() ?? {};
    if (other.type !== create || !changesContainLocalKey(changes, primaryKey)) continue;
    const type = provider.findType(other.objectType);
    const passedOn = Object.entries(changes).flatMap(([name, change]) => {
      const value = getNewValue(change);
      const found = isCopied(type, name) && replaced.find(({ before }) => String(before) === String(value));
      return found ? [[name, found.change] as const] : [];
    });
    if (passedOn.length === 0) continue;
    const modifiedPayload = { ...changes, ...Object.fromEntries(passedOn) };
    await manager.updatePendingTransaction(Object.assign(other, { modifiedPayload }));
  }
}
