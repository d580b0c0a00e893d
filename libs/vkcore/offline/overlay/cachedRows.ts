import { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import type { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import type { PersistenceManager } from '../persistenceManager.ts';
import { readChildItems } from './childItems.ts';

/**
 * Cached records as rows, whole: with the child collections that are kept apart from them, but without queued changes.
 * Those without a shape are left out.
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
  await Promise.all(rows.filter(isFaulted).map((row) => restoreChildren(manager, row)));
  return rows;
}

function toRow(record: ObjectDescrip, shape: ShapedTypeDefinition): Row {
  const values = record.getPayload();
  // Nothing else is cached of a record that the server does not know: its values wait in the queue.
  if (isLocalPrimaryKey(record.primaryKey)) values[shape.primaryKey] ||= record.primaryKey;
  const row = new Row(shape, values);
  row.setLastCached(new Date(record.timestamp));
  row.setIsFavorite(record.getFavouriteFlag());
  row.setElasticValues(record.getElasticPayload());
  return row;
}

const isFaulted = (row: Row) => row.getChildNamesWithFaultMarker().length > 0;

async function restoreChildren(manager: PersistenceManager, row: Row): Promise<void> {
  await Promise.all(
    row.getChildNamesWithFaultMarker().map(async (name) => {
      const items = await readChildItems(manager, row, name);
      const count = items.length;
      row.replaceChild(name, { items, hasMore: true, offset: 0, limit: count, count });
    }),
  );
  // The first snapshot has the marker.
  row.createSnapshot(true);
}
