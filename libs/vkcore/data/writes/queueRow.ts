import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import { QueueAnnouncer } from '../../offline/overlay/queueAnnouncer.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { findAliasQueue } from './aliasCopies.ts';
import { addRowToCache, toReference } from './cachedRecords.ts';
import { queueSuggestion, type SuggestionText } from './suggestions.ts';

export interface QueueOptions {
  /** Writes of one save of several records share one above 0. */
  readonly groupNumber?: number;
  /** False when the caller tells the screens itself. */
  readonly refresh?: boolean;
  readonly suggestion?: SuggestionText | undefined;
  /** The server may have it: it was sent, and the answer was lost. */
  readonly wasSent?: boolean;
}

/** Lets the changes wait for the server. A new row gets its local key, and counts as saved. */
export async function queueRow(
  row: Row,
  changes: ChangeTree,
  { groupNumber = 0, refresh = true, suggestion, wasSent = false }: QueueOptions = {},
): Promise<Row> {
  const logger = VKCoreLogger.getLogger();
  try {
    const entry = Object.assign(createWriteEntry(row, changes), {
      groupNumber,
      tryCount: wasSent ? 1 : 0,
      delivery: wasSent ? 'possibly received' : 'not sent',
    });
    await storeEntry(row, entry);
    logger.info(`commitRow: PTQ WRITTEN FOR ${row.isNewRow() ? 'CREATE' : 'UPDATE'}`);
    if (suggestion) await queueSuggestion(row, changes, suggestion);
    row.setIsNewRow(false);
    row.createSnapshot();
    if (refresh) QueueAnnouncer.getInstance().announce();
    return row;
  } catch (error) {
    logger.error('commitRow: PTQ WRITE FAILED: ', error);
    throw error;
  }
}

/** Puts a write into the queue. A new row gets its local key. */
export async function storeEntry(row: Row, entry: PendingTransactionQDescrip): Promise<void> {
  if (!row.isNewRow()) return queueUpdate(row, entry);
  const descriptor = Object.assign(new ObjectDescrip(), { objectType: entry.objectType, payload: {} });
  const { primaryKey } = row.getDefinition();
  await (await PersistenceManager.getInstance()).createObjectLocally(entry, descriptor, primaryKey, row);
}

export function createWriteEntry(row: Row, changes: ChangeTree): PendingTransactionQDescrip {
  const { objectType, primaryKey, objectId } = toReference(row);
  return Object.assign(new PendingTransactionQDescrip(), {
    objectType,
    primaryKey: row.isNewRow() ? '' : primaryKey,
    objId: objectId,
    typeName: row.getDefinition().id,
    modifiedPayload: changes,
    originalPayload: row.calculateOriginalPayloadValuesForChanges(changes),
    originalEtag: row.getBaseEtag(),
    base: row.getKnownStates(changes),
  });
}

/** The device may have forgotten the record since it was opened: then it gets it back as it was. */
async function queueUpdate(row: Row, entry: PendingTransactionQDescrip): Promise<void> {
  const manager = await PersistenceManager.getInstance();
  if (entry.objId === 0) Object.assign(entry, await findAliasQueue(manager, entry.objectType, entry.primaryKey));
  const { objectType } = entry;
  const update = () => manager.updateObjectLocally(entry, Object.assign(toReference(row), { objectType }), row);
  try {
    await update();
  } catch (error) {
    const isMissing = error instanceof VKCoreError && error.errorCode === VKCoreErrorCode.NOT_FOUND;
    if (!isMissing || entry.objId > 0) throw error;
    await addRowToCache(row, row.getSnapshot());
    await update();
  }
}
