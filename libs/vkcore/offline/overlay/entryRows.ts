import { Constants } from '../../constants/index.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import type { PersistenceManager } from '../persistenceManager.ts';
import { toRows } from './cachedRows.ts';
import { findReferredKeys } from './localReferences.ts';
import type { QueuedWrites } from './queuedWrites.ts';

type Entry = PendingTransactionQDescrip;

const nameOf = ({ objectType, primaryKey }: Entry | ObjectDescrip) => `${objectType} ${primaryKey}`;

/** Adds to each pending write its record, with all pending changes. Writes of the same record share the row. */
export async function addRows(manager: PersistenceManager, writes: QueuedWrites): Promise<void> {
  const { entries } = writes;
  const [records, shapes] = await Promise.all([readRecords(manager, entries), findShapes(entries)]);
  const rows = await toRows(manager, records, (record) => shapes.get(nameOf(record)));
  const referredKeys = findReferredKeys(entries);
  for (const row of rows) {
    const ownWrites = writes.of(row);
    row.setIsNewRow(ownWrites.some(({ type }) => type === Constants.OFFLINE_TRANSACTION_TYPE_CREATE));
    writes.applyTo(row);
    for (const entry of ownWrites) entry.row = row;
    ownWrites[0]?.setHasDependentTransactions(referredKeys.has(String(row.getPrimaryKeyValue())));
  }
  const numbersWithoutRow = entries.filter(({ row }) => !row).map(({ seqNo }) => seqNo);
  if (numbersWithoutRow.length > 0)
    VKCoreLogger.getLogger().error('Pending writes without a record: ', numbersWithoutRow.join());
}

/** Also reads records that the user has deleted. */
async function readRecords(manager: PersistenceManager, entries: readonly Entry[]): Promise<readonly ObjectDescrip[]> {
  const keys = new Map<string, string[]>();
  for (const { objectType, primaryKey } of entries) {
    const keysOfType = keys.get(objectType);
    if (keysOfType) keysOfType.push(primaryKey);
    else keys.set(objectType, [primaryKey]);
  }
  const found = [...keys].map(([type, typeKeys]) => manager.getObjectsUsingPrimaryKeys(type, typeKeys, false));
  return (await Promise.all(found)).flat();
}

/** Returns the shape with which each record was first edited, by the record's name. */
async function findShapes(entries: readonly Entry[]): Promise<ReadonlyMap<string, ShapedTypeDefinition>> {
  const provider = await MetadataProvider.getInstance();
  const shapes = new Map<string, ShapedTypeDefinition>();
  for (const entry of entries) {
    if (shapes.has(nameOf(entry))) continue;
    // Writes that don't edit the record, such as favorite marks, may have no shape.
    const shape =
      (await provider.getShapeType(entry.typeName)) ?? provider.findShape(entry.objectType, Constants.DETAIL_VIEW);
    if (shape) shapes.set(nameOf(entry), shape);
  }
  return shapes;
}
