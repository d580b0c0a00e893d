import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { ShapedPage } from '../../model/recordPage.ts';
import { Row } from '../../model/row.ts';
import { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { isKey, isSameKey } from '../../util/keys.ts';
import { withRecordsOr } from '../local/deviceRecords.ts';
import { buildQuerySet } from '../local/localQuery.ts';
import { createSelfLink } from '../manager/selfLinks.ts';

/** The key of the one record that a request asks for. Undefined when others may meet its conditions too. */
export function findRequestedKey({ shape, queryNames, queryValues, dynamicParams }: ShapedPage): unknown {
  const conditions = [...buildQuerySet(shape, queryNames, queryValues, dynamicParams)];
  const place = conditions.findIndex(([name]) => name === shape.typeDefinition.primaryKey);
  const [, condition] = conditions[place] ?? [];
  const isAlternative = [place, place + 1].some(
    (at) => at > 0 && conditions[at]?.[1].conjunction?.toLowerCase() === 'or',
  );
  const isEqual = (condition?.operator || 'equals').toLowerCase() === 'equals';
  return isEqual && !isAlternative && isKey(condition?.value) ? condition.value : undefined;
}

/**
 * Leaves of an answer the record that was asked for by its key. A server that lists others did not look for it: shown in its
 * place, one of these would get its changes. Then the record is read at its own address.
 */
export async function pickRequestedRecord(
  answer: CollectionOfRows,
  page: ShapedPage,
  read: (record: Row) => Promise<Row>,
): Promise<CollectionOfRows> {
  const key = findRequestedKey(page);
  const rows = answer.getRows();
  if (key === undefined || rows.length === 0) return answer;
  const wanted = rows.find((row) => isSameKey(row.getPrimaryKeyValue(), key));
  return Object.assign(answer, { rows: [wanted ?? (await read(await findReference(page, key)))], hasMore: false });
}

/** What tells where the record is. */
async function findReference({ shape }: ShapedPage, key: unknown): Promise<Row> {
  const { typeDefinition: type } = shape;
  const values = { [type.primaryKey]: key };
  if (type.alternateKey === undefined || type.alternateKey === type.primaryKey) {
    return new Row(shape, { ...values, links: [createSelfLink(type, values, 'href')] });
  }
  // Where addresses hold another key, only the record itself tells that: the device may know it from a list.
  const wanted = Object.assign(new ObjectDescrip(), { objectType: type.resourceName, primaryKey: String(key) });
  const known = await withRecordsOr(undefined, (manager) => manager.getObject(wanted));
  if (known?.payload) return new Row(shape, known.payload);
  throw new VKCoreError(VKCoreErrorCode.REMOTE_FETCH_FAILED, 'The server lists other records than the wanted one');
}
