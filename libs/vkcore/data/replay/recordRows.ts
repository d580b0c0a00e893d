import { Constants } from '../../constants/index.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { toRows } from '../../offline/overlay/cachedRows.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { combineOriginals } from '../../offline/sql/joinWrites.ts';
import { type ChangeTree, isChildChange } from '../../util/changes.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import { isChildCollection, type RecordValues } from '../../util/values.ts';
import { renewItemKeys } from '../writes/localKeys.ts';
import type { Entry } from './waitingWrites.ts';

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

/** Lays a write's changes over its record, and makes the state that the user saw before the latest snapshot. */
export async function applyWrites(
  manager: PersistenceManager,
  row: Row,
  entries: readonly Entry[],
  changes: ChangeTree,
): Promise<void> {
  const values = row.getCurrentValues();
  const { children } = row.getDefinition().typeDefinition;
  // The device may have got a newer state since.
  const originals = combineOriginals(entries);
  await renewItemKeys(row, [originals], manager);
  // What was empty has no original. The device may have somebody else's value there by now, which the user never saw.
  for (const [name, change] of Object.entries(changes)) {
    if (!isChildChange(change) && !(name in originals)) delete values[name];
  }
  for (const [name, value] of Object.entries(originals)) {
    if (isChildCollection(value)) restoreItems(values, name, value.items, children.get(name)?.primaryKey ?? '');
    else values[name] = value;
  }
  row.createSnapshot(true);
  row.applyChanges(changes);
}

function restoreItems(record: RecordValues, name: string, items: readonly RecordValues[], keyName: string): void {
  const known = record[name];
  const ofServer = items.filter((item) => !isLocalPrimaryKey(item[keyName]));
  // The oldest state of each stays.
  const originals = new Map(ofServer.reverse().map((item) => [String(item[keyName]), item]));
  const kept = (isChildCollection(known) ? known.items : []).map((item) => {
    const original = originals.get(String(item[keyName]));
    originals.delete(String(item[keyName]));
    return original ?? item;
  });
  record[name] = { ...(isChildCollection(known) && known), items: [...kept, ...originals.values()] };
}

/** A record that the server does not have yet. */
export async function createRecord(entry: Entry, changes: ChangeTree): Promise<Row> {
  const row = new Row(await findShape(entry));
  row.applyChanges(changes);
  row.setIsNewRow(true);
  return row;
}
