import { Constants } from '../../constants/index.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { toWrittenState, withoutDuplicates } from '../../model/knownStates.ts';
import { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { toRows } from '../../offline/overlay/cachedRows.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { renewItemKeys } from '../writes/localKeys.ts';
import { type Entry, wasSent } from './waitingWrites.ts';

/** A record that a write is about, and its place on the device. */
export interface WaitingRecord {
  readonly row: Row;
  readonly cached: ObjectDescrip;
}

export async function findShape({ typeName, objectType }: Entry): Promise<ShapedTypeDefinition> {
  const provider = await MetadataProvider.getInstance();
  const shape = (await provider.getShapeType(typeName)) ?? provider.findShape(objectType, Constants.DETAIL_VIEW);
  if (shape) return shape;
  throw new VKCoreError(VKCoreErrorCode.UNABLE_TO_GET_SHAPETYPE_DEF, `There is no type ${objectType} any more`);
}

/** The record as it was read from the server, also when the user has deleted it. */
export async function readRecord(manager: PersistenceManager, entry: Entry): Promise<WaitingRecord> {
  const shape = await findShape(entry);
  const [cached] = await manager.getObjectsUsingPrimaryKeys(entry.objectType, [entry.primaryKey], false);
  const [row] = cached ? await toRows(manager, [cached], () => shape) : [];
  if (!cached || !row) {
    throw new VKCoreError(VKCoreErrorCode.INVALID_REQUEST, 'The record is not on the device any more');
  }
  row.baseEtag = entry.originalEtag;
  return { row, cached };
}

/** Applies pending changes to their record, together with what the user knew of it when making them. */
export async function applyWrites(
  manager: PersistenceManager,
  row: Row,
  entries: readonly Entry[],
  changes: ChangeTree,
): Promise<void> {
  const known = withoutDuplicates(entries.flatMap(({ base }) => base));
  await renewItemKeys(row, known, manager);
  const isRepeated = entries.some(wasSent);
  row.base = isRepeated ? [...known, toWrittenState(changes, row.getDefinition().typeDefinition)] : known;
  // The device may have got newer values since, which the user hasn't seen.
  row.setSnapshots([]);
  row.applyChanges(changes);
}

/** A record that the server does not have yet. */
export async function createRecord(entry: Entry, changes: ChangeTree): Promise<Row> {
  const row = new Row(await findShape(entry));
  row.applyChanges(changes);
  row.setIsNewRow(true);
  return row;
}
