import type { SqlRow } from 'platform';
import { readFields } from '../db/statements.ts';
import { textOf } from '../db/values.ts';
import { ObjectDescrip } from '../descriptors/objectDescrip.ts';

/** The columns of `object o` that `toObjectDescrip` needs. */
export const objectColumns = `o.obj_id, o.obj_type, o.pri_key, o.parent_key, o.timestamp, o.data, o.etag, o.has_canonical,
  o.is_only_listed, o.transient_data, o.is_favourite, o.elastic_data`;

/** Condition that `o` isn't one of the `deleted_records`, which nobody may see. */
export const isAccessible = `NOT EXISTS
  (SELECT 1 FROM deleted_records d WHERE d.pri_key = o.pri_key AND d.obj_type = o.obj_type)`;

/** Condition that no deletion of `o` is pending. */
export const isNotDeleted = "o.is_deleted IS NOT 'y'";

const fieldColumns = {
  objectId: 'obj_id',
  objectType: 'obj_type',
  primaryKey: 'pri_key',
  parentKey: 'parent_key',
  timestamp: 'timestamp',
  etag: 'etag',
  hasCanonical: 'has_canonical',
  isFavourite: 'is_favourite',
  count: 'count',
  lastAccessed: 'last_accessed',
};

/** Accepts rows with any selection of columns. Returns an empty descriptor if there is no row. */
export function toObjectDescrip(row: SqlRow = {}): ObjectDescrip {
  const descriptor = readFields(new ObjectDescrip(), row, fieldColumns);
  descriptor.isOnlyListed = row.is_only_listed === 'y';
  descriptor.payloadFromString(textOf(row.data));
  descriptor.transientFromString(textOf(row.transient_data));
  descriptor.setElasticPayloadFromString(textOf(row.elastic_data));
  return descriptor;
}
