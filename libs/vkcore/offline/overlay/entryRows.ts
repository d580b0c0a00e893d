import { Constants } from '../../constants/index.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import { groupBy } from '../../util/groupBy.ts';
import type { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import type { PersistenceManager } from '../persistenceManager.ts';
import { toRows } from './cachedRows.ts';
import { findWithDependents } from './dependentWrites.ts';
import { findReferredKeys } from './localReferences.ts';
import type { QueuedWrites } from './queuedWrites.ts';

type Entry = PendingTransactionQDescrip;

const nameOf = ({ objectType, primaryKey }: Entry | ObjectDescrip) => `${objectType} ${primaryKey}`;

/**
 * Adds to each pending write its record, with all pending changes. Writes of the same record share the row. If the
 * company has removed the record's type, adds its stored values instead.
 */
export async function addRows(manager: PersistenceManager, writes: QueuedWrites): Promise<void> {
  const { entries } = writes;
  const [records, shapes] = await Promise.all([readRecords(manager, entries), findShapes(entries)]);
  const rows = await toRows(manager, records, (record) => shapes.get(nameOf(record)));
  const referredKeys = findReferredKeys(entries);
  const provider = await MetadataProvider.getInstance();
  for (const row of rows) {
    const ownWrites = writes.of(row);
    row.setIsNewRow(ownWrites.some(({ type }) => type === Constants.OFFLINE_TRANSACTION_TYPE_CREATE));
    writes.applyTo(row);
    for (const entry of ownWrites) entry.row = row;
    const isReferred = referredKeys.has(String(row.getPrimaryKeyValue()));
    const [first] = ownWrites;
    first?.setHasDependentTransactions(isReferred);
    if (first && isReferred) first.dependentSeqNos = findDependents(first, entries, provider);
  }
  const recordsWithoutType = records.filter((record) => !shapes.has(nameOf(record)));
  const valuesWithoutType = new Map(recordsWithoutType.map((record) => [nameOf(record), record.getPayload()]));
  for (const entry of entries) entry.valuesWithoutType = valuesWithoutType.get(nameOf(entry)) ?? null;
  const numbersWithoutRow = entries.filter(({ row }) => !row).map(({ seqNo }) => seqNo);
  if (numbersWithoutRow.length > 0)
    VKCoreLogger.getLogger().error('Pending writes without a record: ', numbersWithoutRow.join());
}

const findDependents = (first: Entry, entries: readonly Entry[], provider: MetadataProvider): readonly number[] =>
  [...findWithDependents([first], entries, provider)].flatMap(({ objId, seqNo }) =>
    objId === first.objId ? [] : seqNo,
  );

/** Also reads records that the user has deleted. */
async function readRecords(manager: PersistenceManager, entries: readonly Entry[]): Promise<readonly ObjectDescrip[]> {
  const found = [...groupBy(entries, ({ objectType }) => objectType)].map(([type, group]) => {
    const keys = group.map(({ primaryKey }) => primaryKey);
    return manager.getObjectsUsingPrimaryKeys(type, keys, false);
  });
  return (await Promise.all(found)).flat();
}

/**
 * Returns the shape of a write. Writes that don't edit the record, such as favorite marks, may have none of their own.
 */
export const findEntryShape = async (provider: MetadataProvider, { typeName, objectType }: Entry) =>
  (await provider.getShapeType(typeName)) ?? provider.findShape(objectType, Constants.DETAIL_VIEW);

/** Returns the shape with which each record was first edited, by the record's name. */
async function findShapes(entries: readonly Entry[]): Promise<ReadonlyMap<string, ShapedTypeDefinition>> {
  const provider = await MetadataProvider.getInstance();
  const shapes = new Map<string, ShapedTypeDefinition>();
  for (const entry of entries) {
    const shape = shapes.has(nameOf(entry)) ? undefined : await findEntryShape(provider, entry);
    if (shape) shapes.set(nameOf(entry), shape);
  }
  return shapes;
}
