import { Constants } from '../../constants/index.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { type Change, findLocalKeys, getNewValue } from '../../util/changes.ts';
import { type Entry, isSave, wasSent } from '../replay/waitingWrites.ts';
import { insertServerKeys } from './localKeys.ts';

const { OFFLINE_TRANSACTION_TYPE_CREATE: create } = Constants;

/**
 * Removes references to new records that the user has canceled or deleted from the other writes, with copies of their
 * values, such as the name of a deal's contact. The server wouldn't get these references, so screens must not show them
 * any longer.
 */
export async function removeReferences(
  cancelled: readonly Entry[],
  queue: readonly Entry[],
  manager: PersistenceManager,
): Promise<void> {
  const provider = await MetadataProvider.getInstance();
  const creations = cancelled.filter(({ type }) => type === create);
  const keys = new Map(creations.map(({ primaryKey }) => [primaryKey, null]));
  const texts = new Set(creations.flatMap((each) => Object.values(each.getChanges() ?? {}).map(getNewValue)));
  for (const entry of queue.filter((each) => isSave(each) && !wasSent(each) && !cancelled.includes(each))) {
    const changes = entry.getChanges() ?? {};
    if (!findLocalKeys(changes).some((key) => keys.has(key))) continue;
    const type = provider.findType(entry.objectType);
    const isCopy = ([name, change]: [string, Change]) => {
      const attribute = type?.attributes.get(name);
      const value = getNewValue(change);
      // Many types have the same defaults.
      return attribute?.getUpdatable() === false && value !== attribute.defaultValue && texts.has(value ?? entry);
    };
    const { changes: remaining } = insertServerKeys(changes, type, entry.primaryKey, keys);
    const modifiedPayload = Object.fromEntries(Object.entries(remaining).filter((pair) => !isCopy(pair)));
    await manager.updatePendingTransaction(Object.assign(entry, { modifiedPayload }));
  }
}
