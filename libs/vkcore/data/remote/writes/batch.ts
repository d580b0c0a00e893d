import type { RequestHandler } from '../../../connection/requestHandler.ts';
import type { ResourceTypeDefinition } from '../../../model/resourceTypeDefinition.ts';
import type { Row } from '../../../model/row.ts';
import { UrlDefinition } from '../../../model/urlDefinition.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { isKey } from '../../../util/keys.ts';
import type { RecordValues } from '../../../util/values.ts';
import { toPayloadText } from './payloadText.ts';
import { refusePage } from './writtenRecord.ts';

/** One of the things that a batch asks for. Its id is "part" and its place in the batch. */
export interface BatchPart {
  readonly operation: 'create' | 'update' | 'delete';
  /** The address of a record or an item, or of the collection that gets a new one. */
  readonly url: string;
  readonly payload?: RecordValues;
  /** What the payload is of. */
  readonly type: ResourceTypeDefinition;
  /** Gets the record or the item that the server has created. */
  readonly onCreated?: (record: RecordValues) => void;
}

/**
 * Sends the parts in one request: the server does all of them or none, and tells what it has created. Returns whether it
 * tells of all parts: else it has confirmed them in a form of its own, and `onCreated` may not have been called. The row
 * tells which service it is for.
 */
export async function sendBatch(handler: RequestHandler, row: Row, parts: readonly BatchPart[]): Promise<boolean> {
  const url = new UrlDefinition(row.getDefinition(), getServiceAddress(row), toBatchText(parts));
  const { data } = await handler.invokeBatch(url);
  refusePage(data);
  const answers = isObject(data) && Array.isArray(data.parts) ? data.parts.filter(isObject) : [];
  const byId = new Map(answers.map((answer) => [answer.id, answer]));
  parts.forEach(({ operation, type, onCreated }, place) => {
    const record = byId.get(idAt(place))?.payload;
    // Some types of child items have no key.
    const isTold = isObject(record) && (!type.primaryKey || isKey(record[type.primaryKey]));
    if (operation === 'create' && isTold) onCreated?.(record);
  });
  return parts.every((_, place) => byId.has(idAt(place)));
}

const idAt = (place: number) => `part${place}`;

export function toBatchText(parts: readonly BatchPart[]): string {
  const texts = parts.map(({ url, operation, payload, type }, place) => {
    const part = JSON.stringify({ id: idAt(place), path: toPath(url), operation });
    return payload ? `${part.slice(0, -1)},"payload":${toPayloadText(payload, type)}}` : part;
  });
  return `{"parts":[${texts.join(',')}]}`;
}

/** Without the server, so that no link of a record can lead a batch elsewhere. */
const toPath = (url: string) => url.replace(/^https?:\/\/[^/]*/i, '');

/** Undefined for a type that tells no address: then it is the usual service. */
function getServiceAddress(row: Row): string | undefined {
  const { typeDefinition } = row.getDefinition();
  const action = typeDefinition.getAction('create', false) ?? typeDefinition.getAction('get', false);
  return action?.getEndpoint().replace(/\/[^/]*$/, '') || undefined;
}
