import type { RequestHandler } from '../../../connection/requestHandler.ts';
import type { ResourceTypeDefinition } from '../../../model/resourceTypeDefinition.ts';
import type { Row } from '../../../model/row.ts';
import { UrlDefinition } from '../../../model/urlDefinition.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { isKey } from '../../../util/keys.ts';
import type { RecordValues } from '../../../util/values.ts';
import { toPayloadText } from './payloadText.ts';
import { rejectWebPage } from './writtenRecord.ts';

/** One operation of a batch. Its ID is "part" and its index. */
export interface BatchPart {
  readonly operation: 'create' | 'update' | 'delete';
  /** URL of a record or an item. When creating one, the URL of its collection. */
  readonly url: string;
  readonly payload?: RecordValues;
  /** Like the header: the server refuses the batch with status 412 if another user has changed the record or item. */
  readonly ifMatch?: string | undefined;
  /** Type of the record or item. */
  readonly type: ResourceTypeDefinition;
  /** Called with the record or item that the server has created. */
  readonly onCreated?: (record: RecordValues) => void;
}

/**
 * Sends the operations in one request. The server runs all of them or none. Returns whether its answer has a result for
 * each of them. If not, the server has confirmed them in another format, and `onCreated` may not have been called. The
 * row determines which service gets the request.
 */
export async function sendBatch(handler: RequestHandler, row: Row, parts: readonly BatchPart[]): Promise<boolean> {
  const url = new UrlDefinition(row.getDefinition(), getServiceAddress(row), toBatchText(parts));
  const { data } = await handler.invokeBatch(url);
  rejectWebPage(data);
  const answers = isObject(data) && Array.isArray(data.parts) ? data.parts.filter(isObject) : [];
  const byId = new Map(answers.map((answer) => [answer.id, answer]));
  parts.forEach(({ operation, type, onCreated }, index) => {
    const record = byId.get(idAt(index))?.payload;
    // Some types of child items have no key.
    const isReturned = isObject(record) && (!type.primaryKey || isKey(record[type.primaryKey]));
    if (operation === 'create' && isReturned) onCreated?.(record);
  });
  return parts.every((_, index) => byId.has(idAt(index)));
}

const idAt = (index: number) => `part${index}`;

function toBatchText(parts: readonly BatchPart[]): string {
  const texts = parts.map(({ url, operation, payload, type, ifMatch }, index) => {
    const part = JSON.stringify({ id: idAt(index), path: toPath(url), operation, ...(ifMatch && { ifMatch }) });
    return payload ? `${part.slice(0, -1)},"payload":${toPayloadText(payload, type)}}` : part;
  });
  return `{"parts":[${texts.join(',')}]}`;
}

/** Removes the server from a URL, so that a record's link can't send a batch to another server. */
const toPath = (url: string) => url.replace(/^https?:\/\/[^/]*/i, '');

/** Returns undefined if the type has no URL. The default service then gets the request. */
function getServiceAddress(row: Row): string | undefined {
  const { typeDefinition } = row.getDefinition();
  const action = typeDefinition.getAction('create', false) ?? typeDefinition.getAction('get', false);
  return action?.getEndpoint().replace(/\/[^/]*$/, '') || undefined;
}
