import type { SqlRow } from 'platform';
import { numberOf, textOf } from '../db/values.ts';
import { ObjectDescrip } from '../descriptors/objectDescrip.ts';

/** The columns of `object o` that `toObjectDescrip` needs. */
export const objectColumns = `o.obj_id, o.obj_type, o.pri_key, o.parent_key, o.timestamp, o.data, o.etag, o.has_canonical,
  o.is_only_listed, o.transient_data, o.is_favourite, o.elastic_data`;

/** Condition that `o` isn't one of the `deleted_records`, which nobody may see. */
export const isAccessible = `NOT EXISTS
  (SELECT 1 FROM deleted_records d WHERE d.pri_key = o.pri_key AND d.obj_type = o.obj_type)`;

/** Condition that no deletion of `o` is pending. */
export const isNotDeleted = "o.is_deleted IS NOT 'y'";

/** Accepts rows with any selection of columns. Returns an empty descriptor if there is no row. */
export function toObjectDescrip(row: SqlRow | undefined): ObjectDescrip {
  const descriptor = new ObjectDescrip();
  if (!row) return descriptor;
  descriptor.objectId = numberOf(row.obj_id) ?? 0;
  descriptor.objectType = textOf(row.obj_type) ?? '';
  descriptor.primaryKey = textOf(row.pri_key) ?? '';
  descriptor.parentKey = textOf(row.parent_key) ?? null;
  descriptor.timestamp = numberOf(row.timestamp) ?? 0;
  descriptor.payloadFromString(textOf(row.data));
  descriptor.etag = textOf(row.etag) ?? null;
  descriptor.hasCanonical = textOf(row.has_canonical) ?? null;
  descriptor.isOnlyListed = row.is_only_listed === 'y';
  descriptor.transientFromString(textOf(row.transient_data));
  descriptor.isFavourite = textOf(row.is_favourite) ?? null;
  descriptor.setElasticPayloadFromString(textOf(row.elastic_data));
  descriptor.count = numberOf(row.count) ?? 0;
  descriptor.lastAccessed = numberOf(row.last_accessed) ?? 0;
  return descriptor;
}
