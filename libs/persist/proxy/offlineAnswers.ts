import { EXPIRATION, RESPONSE_URL, withoutQuery } from '../http/marks.ts';
import { requestToJSON, responseFromJSON, setResponsePayload } from '../http/records.ts';
import type { Shredder } from '../shredding/shredder.ts';
import { isObject } from '../store/paths.ts';
import type { PersistenceStoreManager } from '../store/storeManager.ts';

/** The key of the resource that a URL names: ".../accounts/17" is 17. */
export const getResourceKey = (url: string): string => {
  const name = withoutQuery(url).replace(/\/+$/, '').split('/').at(-1) ?? '';
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
};

const conditions = ['if-match', 'if-none-match'];

/** Servers put their ETags in quotes, so these two kinds can't be taken for each other. */
const createETag = () => String(Date.now() + Math.floor(Math.random() * 1_000_000));
const isOwnETag = (text: string | null) => text !== null && /^\d+$/.test(text);

/** The request as its own good answer. */
export async function echo(request: Request): Promise<Response> {
  const { headers: sent, body } = await requestToJSON(request);
  const isConditional = conditions.some((name) => sent[name] !== undefined);
  const kept = Object.entries(sent).filter(([name]) => !conditions.includes(name));
  const etag = isConditional && createETag();
  const headers = {
    ...Object.fromEntries(kept),
    'content-type': 'application/json',
    [EXPIRATION]: '',
    [RESPONSE_URL]: request.url,
    ...(etag && { etag, 'x-corvane-zolrq-etag-generated': etag }),
  };
  // A form has files in it, which are no resource.
  const isForm = /multipart\//i.test(sent['content-type'] ?? '');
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

/** The resource that is deleted, as far as the device knows it. */
export async function answerDelete(
  request: Request,
  shredder: Shredder | undefined,
  stores: PersistenceStoreManager,
): Promise<Response> {
  const answer = await echo(request);
  const stored = await findStored(request, shredder, stores);
  return stored === undefined ? answer : setResponsePayload(answer, stored);
}

/** A change names some of the fields, the answer has all that are known. */
export async function answerPatch(
  request: Request,
  shredder: Shredder | undefined,
  stores: PersistenceStoreManager,
): Promise<Response> {
  const answer = await echo(request);
  const stored = await findStored(request, shredder, stores);
  const changes: unknown = await answer
    .clone()
    .json()
    .catch(() => undefined);
  return isObject(stored) && isObject(changes) ? setResponsePayload(answer, { ...stored, ...changes }) : answer;
}

/** The server never saw the ETags that this device made up. The requests before this one have brought it up to date. */
export function withoutOwnETags(request: Request): Request {
  const made = conditions.filter((name) => isOwnETag(request.headers.get(name)));
  if (made.length === 0) return request;
  const headers = new Headers(request.headers);
  for (const name of made) headers.delete(name);
  return new Request(request, { headers });
}
