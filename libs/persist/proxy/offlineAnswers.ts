import { CACHED_RESPONSE, RESPONSE_URL, withoutQuery } from '../http/marks.ts';
import { requestToJSON, responseFromJSON, setResponsePayload } from '../http/records.ts';
import type { Shredder } from '../shredding/shredder.ts';
import { isObject } from '../store/paths.ts';
import type { PersistenceStoreManager } from '../store/storeManager.ts';

/** Returns the key of the resource in a URL, such as "17" for ".../accounts/17". */
export const getResourceKey = (url: string): string => {
  const name = withoutQuery(url).replace(/\/+$/, '').split('/').at(-1) ?? '';
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
};

const conditionHeaders = ['if-match', 'if-none-match'];

/** Creates an ETag without quotes. Servers put theirs in quotes, so the two can't be confused. */
const createETag = () => String(Date.now() + Math.floor(Math.random() * 1_000_000));
const isOwnETag = (text: string | null) => text !== null && /^\d+$/.test(text);

/** Returns the content of the request as its successful answer. */
export async function echo(request: Request): Promise<Response> {
  const { headers: sentHeaders, body } = await requestToJSON(request);
  const isConditional = conditionHeaders.some((name) => sentHeaders[name] !== undefined);
  const otherHeaders = Object.entries(sentHeaders).filter(([name]) => !conditionHeaders.includes(name));
  const etag = isConditional && createETag();
  const headers = {
    ...Object.fromEntries(otherHeaders),
    'content-type': 'application/json',
    [CACHED_RESPONSE]: '',
    [RESPONSE_URL]: request.url,
    ...(etag && { etag, 'x-corvane-zolrq-etag-generated': etag }),
  };
  // The answer to a form is empty, since the files in the form aren't a resource.
  const isForm = /multipart\//i.test(sentHeaders['content-type'] ?? '');
  return responseFromJSON({ status: 200, statusText: 'OK', headers, body: isForm ? {} : body });
}

async function findStored(
  request: Request,
  shredder: Shredder | undefined,
  stores: PersistenceStoreManager,
): Promise<unknown> {
  const [element] = (await shredder?.(new Response('[]'))) ?? [];
  return element && (await stores.openStore(element.name)).findByKey(getResourceKey(request.url));
}

/**
 * Returns the content of a resource after a change, for answers that don't contain it. Undefined if the request
 * contains only some of the fields, and the device doesn't know the others.
 */
export async function describeChange(
  request: Request,
  shredder: Shredder | undefined,
  stores: PersistenceStoreManager,
): Promise<Response | undefined> {
  const stored = await findStored(request, shredder, stores);
  const answer = await echo(request);
  if (request.method !== 'PUT') return isObject(stored) ? addFields(answer, stored) : undefined;
  // A PUT replaces all fields, but often lacks the identifier, which is in its URL.
  const key = getResourceKey(request.url);
  const identifier = Object.entries(Object(stored)).filter(([, value]) => String(value) === key);
  return addFields(answer, Object.fromEntries(identifier));
}

/** Adds stored fields to an answer that contains only some of the resource's fields. */
async function addFields(answer: Response, stored: unknown): Promise<Response> {
  const changes: unknown = await answer
    .clone()
    .json()
    .catch(() => undefined);
  const canMerge = isObject(stored) && isObject(changes) && !Array.isArray(changes);
  return canMerge ? setResponsePayload(answer, { ...stored, ...changes }) : answer;
}

/** Returns the deleted resource if the device has it, otherwise the request's content. */
export async function answerDelete(
  request: Request,
  shredder: Shredder | undefined,
  stores: PersistenceStoreManager,
): Promise<Response> {
  const answer = await echo(request);
  const stored = await findStored(request, shredder, stores);
  return stored === undefined ? answer : setResponsePayload(answer, stored);
}

/** Adds the stored fields to the answer, because the request contains only the changed ones. */
export async function answerPatch(
  request: Request,
  shredder: Shredder | undefined,
  stores: PersistenceStoreManager,
): Promise<Response> {
  return addFields(await echo(request), await findStored(request, shredder, stores));
}

/** Removes ETags that this device created. The server doesn't know them, and could refuse the request. */
export function withoutOwnETags(request: Request): Request {
  const ownETagHeaders = conditionHeaders.filter((name) => isOwnETag(request.headers.get(name)));
  if (ownETagHeaders.length === 0) return request;
  const headers = new Headers(request.headers);
  for (const name of ownETagHeaders) headers.delete(name);
  return new Request(request, { headers });
}
