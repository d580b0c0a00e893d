import { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import type { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import type { PersistenceManager } from '../persistenceManager.ts';
import { readChildItems } from './childItems.ts';

/**
 * Converts cached records to complete rows: with the child collections that are stored separately, but without pending
 * changes. Leaves out records without a shape.
 */
export async function toRows(
  manager: PersistenceManager,
  records: readonly ObjectDescrip[],
  shapeOf: (record: ObjectDescrip) => ShapedTypeDefinition | undefined,
): Promise<Row[]> {
  const rows = records.flatMap((record) => {
    const shape = shapeOf(record);
    return shape ? [toRow(record, shape)] : [];
  });
  await Promise.all(rows.filter(hasFaultMarker).map((row) => restoreChildren(manager, row)));
  return rows;
}

function toRow(record: ObjectDescrip, shape: ShapedTypeDefinition): Row {
  const values = record.getPayload();
  // If the server doesn't know the record yet, its values are only in the queue, so the cache may lack even its key.
  if (isLocalPrimaryKey(record.primaryKey)) values[shape.primaryKey] ||= record.primaryKey;
  const row = new Row(shape, values);
  row.setLastCached(new Date(record.timestamp));
  row.setIsFavorite(record.getFavouriteFlag());
  row.setElasticValues(record.getElasticPayload());
  return row;
}

const hasFaultMarker = (row: Row) => row.getChildNamesWithFaultMarker().length > 0;

async function restoreChildren(manager: PersistenceManager, row: Row): Promise<void> {
  await Promise.all(
    row.getChildNamesWithFaultMarker().map(async (name) => {
      const items = await readChildItems(manager, row, name);
      const count = items.length;
      row.replaceChild(name, { items, hasMore: true, offset: 0, limit: count, count });
    }),
  );
  // Replaces the first snapshot, which contains fault markers instead of the items.
  row.createSnapshot(true);
}
