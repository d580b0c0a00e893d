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

/** Gives each waiting write its record as the user left it. Writes of one record share the row. */
export async function addRows(manager: PersistenceManager, writes: QueuedWrites): Promise<void> {
  const { entries } = writes;
  const [records, shapes] = await Promise.all([readRecords(manager, entries), findShapes(entries)]);
  const rows = await toRows(manager, records, (record) => shapes.get(nameOf(record)));
  const referredKeys = findReferredKeys(entries);
  for (const row of rows) {
    const own = writes.of(row);
    row.setIsNewRow(own.some(({ type }) => type === Constants.OFFLINE_TRANSACTION_TYPE_CREATE));
    writes.applyTo(row);
    for (const entry of own) entry.row = row;
    own[0]?.setHasDependentTransactions(referredKeys.has(String(row.getPrimaryKeyValue())));
  }
  const missing = entries.filter(({ row }) => !row).map(({ seqNo }) => seqNo);
  if (missing.length > 0) VKCoreLogger.getLogger().error('Waiting writes without a record: ', missing.join());
}

/** Those too that the user deleted. */
async function readRecords(manager: PersistenceManager, entries: readonly Entry[]): Promise<readonly ObjectDescrip[]> {
  const keys = new Map<string, string[]>();
  for (const { objectType, primaryKey } of entries) {
    const ofType = keys.get(objectType);
    if (ofType) ofType.push(primaryKey);
    else keys.set(objectType, [primaryKey]);
  }
  const found = [...keys].map(([type, ofType]) => manager.getObjectsUsingPrimaryKeys(type, ofType, false));
  return (await Promise.all(found)).flat();
}

/** The shape that each record was first edited in, by the record. */
async function findShapes(entries: readonly Entry[]): Promise<ReadonlyMap<string, ShapedTypeDefinition>> {
  const provider = await MetadataProvider.getInstance();
  const shapes = new Map<string, ShapedTypeDefinition>();
  for (const entry of entries) {
    if (shapes.has(nameOf(entry))) continue;
    // Marks and calls are no edits.
    const shape =
      (await provider.getShapeType(entry.typeName)) ?? provider.findShape(entry.objectType, Constants.DETAIL_VIEW);
    if (shape) shapes.set(nameOf(entry), shape);
  }
  return shapes;
}
