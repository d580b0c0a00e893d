import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { ShapedPage } from '../../model/recordPage.ts';
import { Row } from '../../model/row.ts';
import { isKey, isSameKey } from '../../util/keys.ts';
import { withRecordsOr } from '../local/deviceRecords.ts';
import { buildQuerySet } from '../local/localQuery.ts';
import { createSelfLink } from '../manager/selfLinks.ts';

/** Returns the key of the record that a request asks for. Undefined if more than one record can meet its conditions. */
export function findRequestedKey({ shape, queryNames, queryValues, dynamicParams }: ShapedPage): unknown {
  const conditions = [...buildQuerySet(shape, queryNames, queryValues, dynamicParams)];
  const index = conditions.findIndex(([name]) => name === shape.typeDefinition.primaryKey);
  const [, condition] = conditions[index] ?? [];
  const isAlternative = [index, index + 1].some(
    (at) => at > 0 && conditions[at]?.[1].conjunction?.toLowerCase() === 'or',
  );
  const isEqual = (condition?.operator || 'equals').toLowerCase() === 'equals';
  return isEqual && !isAlternative && isKey(condition?.value) ? condition.value : undefined;
}

/**
 * Reduces an answer to the record that was requested by its key. If the server ignored the key and returned other
 * records, reads the record from its own URL. Otherwise another record would be shown in its place, and receive its
 * changes.
 */
export async function pickRequestedRecord(
  answer: CollectionOfRows,
  page: ShapedPage,
  read: (record: Row) => Promise<Row>,
): Promise<CollectionOfRows> {
  const key = findRequestedKey(page);
  const rows = answer.rows;
  if (key === undefined || rows.length === 0) return answer;
  const requestedRow = rows.find((row) => isSameKey(row.getPrimaryKeyValue(), key));
  return Object.assign(answer, {
    rows: [requestedRow ?? (await read(await findReference(page, key)))],
    hasMore: false,
  });
}

/** Returns a row that contains the link to the record. */
async function findReference({ shape }: ShapedPage, key: unknown): Promise<Row> {
  const { typeDefinition: type } = shape;
  const values = { [type.primaryKey]: key };
  if (type.alternateKey === undefined || type.alternateKey === type.primaryKey) {
    return new Row(shape, { ...values, links: [createSelfLink(type, values, 'href')] });
  }
  // If the type's URLs use the alternate key, only the record itself contains this key. The device may have stored the
  // record from a list.
  const reference = { objectType: type.resourceName, primaryKey: String(key) };
  const storedRecord = await withRecordsOr(undefined, (manager) => manager.getObject(reference));
  if (storedRecord?.payload) return new Row(shape, storedRecord.payload);
  throw new VKCoreError(
    VKCoreErrorCode.REMOTE_FETCH_FAILED,
    'The server returned other records than the requested one',
  );
}
