import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { type KnownStates, withoutDuplicates } from '../../model/knownStates.ts';
import { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { toRows } from '../../offline/overlay/cachedRows.ts';
import { findEntryShape } from '../../offline/overlay/entryRows.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { renewKeys } from '../writes/localKeys.ts';
import type { Entry } from './waitingWrites.ts';

/** The record of a write, as a row and as the device has stored it. */
interface StoredRecord {
  readonly row: Row;
  readonly cached: ObjectDescrip;
}

export async function findShape(entry: Entry): Promise<ShapedTypeDefinition> {
  const shape = await findEntryShape(await MetadataProvider.getInstance(), entry);
  if (shape) return shape;
  throw new VKCoreError(
    VKCoreErrorCode.UNABLE_TO_GET_SHAPETYPE_DEF,
    'Your company no longer uses this type of record.',
  );
}

/** Returns the record as it was read from the server, even if the user has deleted it. */
export async function readRecord(manager: PersistenceManager, entry: Entry): Promise<StoredRecord> {
  const shape = await findShape(entry);
  const [cached] = await manager.getObjectsUsingPrimaryKeys(entry.objectType, [entry.primaryKey], false);
  const [row] = cached ? await toRows(manager, [cached], () => shape) : [];
  if (!cached || !row) {
    throw new VKCoreError(VKCoreErrorCode.INVALID_REQUEST, 'This record is no longer on this phone.');
  }
  row.baseEtag = entry.originalEtag;
  return { row, cached };
}

/**
 * Applies pending changes to their record, and sets the versions of the record that the user knew when making them.
 * `sentStates` are the user's own values that the server may have by now.
 */
export async function applyWrites(
  manager: PersistenceManager,
  row: Row,
  entries: readonly Entry[],
  changes: ChangeTree,
  sentStates: KnownStates,
): Promise<void> {
  row.base = withoutDuplicates([...entries.flatMap(({ base }) => base), ...sentStates]);
  await renewKeys(row, row.base, manager);
  // The stored values may be newer than those that the user has seen.
  row.setSnapshots([]);
  row.applyChanges(changes);
}

/** Creates the row of a record that the server doesn't have yet. */
export async function createRecord(entry: Entry, changes: ChangeTree): Promise<Row> {
  const row = new Row(await findShape(entry));
  row.applyChanges(changes);
  row.setIsNewRow(true);
  return row;
}
