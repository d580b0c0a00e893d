import { changeIndicatorOf, includesTag } from './etags.ts';
import { memberOf } from './memberOf.ts';
import { parseCondition } from './query/condition.ts';
import { type Fields, parseFields, pick } from './query/fields.ts';
import { type Finders, parseFinder } from './query/finder.ts';
import { parseOrder } from './query/order.ts';
import { viewOfUser } from './relevance.ts';
import { type CrmRequest, isJsonObject, type JsonObject, type RecordAnswer, Refusal } from './route.ts';

const defaultLimit = 25;
const maxLimit = 500;

/** Where a list of records is served, and the key attributes from which their links are built. */
export interface Collection {
  readonly name: string;
  readonly href: string;
  readonly keyName: string;
  /** Key attribute of each child collection. */
  readonly children: Readonly<Record<string, string>>;
}

export function valuesOf({ body }: CrmRequest): JsonObject {
  if (isJsonObject(body)) return body;
  throw new Refusal(400, 'A JSON object with the values is missing');
}

/** Returns the name that others see as the author. */
export const authorNameOf = ({ user }: CrmRequest) => user?.settings?.PartyName;

/** Returns a function that tells which child items the user may read. Private notes are only for their author. */
export const canRead = (request: CrmRequest) => {
  const userName = authorNameOf(request);
  return ({ VisibilityCode, PartyName }: JsonObject) => VisibilityCode !== 'PRIVATE' || PartyName === userName;
};

/** Throws a `Refusal` if the record has changed since the caller read it. */
export function ensureUnchanged({ headers }: CrmRequest, record: JsonObject): void {
  const expected = headers['if-match'];
  if (expected !== undefined && !includesTag(expected, `"${changeIndicatorOf(record)}"`)) {
    throw new Refusal(412, 'Somebody has changed the record since it was read');
  }
}

function countOf(query: URLSearchParams, name: string, defaultCount: number): number {
  const text = query.get(name);
  if (text === null) return defaultCount;
  if (!/^\d{1,9}$/.test(text)) throw new Refusal(400, `"${name}" is not a valid count`);
  return Number(text);
}

function pageOf(items: readonly JsonObject[], offset: number, limit: number) {
  const page = items.slice(offset, offset + limit);
  return { items: page, count: page.length, hasMore: offset + page.length < items.length, limit, offset };
}

/** Selects a child collection with all its attributes. */
const withAllAttributes = (child: string) => [child, undefined] as const;

/** Omits the contents of attached files, which have their own URLs. */
const withoutContents = ({ FileContents: _, ...others }: JsonObject): JsonObject => others;

/** Returns the requested parts of a record, with a link that contains its current change indicator. */
function present(
  record: JsonObject,
  { name, href, keyName, children }: Collection,
  fields: Fields,
  request: CrmRequest,
  values = record,
) {
  const address = `${href}/${encodeURIComponent(String(record[keyName]))}`;
  const requestedChildren =
    fields.children === 'all' ? new Map(Object.keys(children).map(withAllAttributes)) : fields.children;
  const collections = [...requestedChildren].map(([child, ownAttributes]): readonly [string, JsonObject] => {
    const childKey = memberOf(children, child);
    if (childKey === undefined) throw new Refusal(400, `${name} has no child "${child}"`);
    const collection = { name: child, href: `${address}/child/${child}`, keyName: childKey, children: {} };
    const items = record[child];
    const visibleItems = Array.isArray(items) ? items.filter(isJsonObject).filter(canRead(request)) : [];
    const page = pageOf(visibleItems, 0, defaultLimit);
    const itemFields = { ownAttributes, children: new Map() };
    return [child, { ...page, items: page.items.map((item) => present(item, collection, itemFields, request)) }];
  });
  const properties = { changeIndicator: changeIndicatorOf(record) };
  const links = [{ rel: 'self', href: address, name, kind: 'item', properties }];
  return {
    ...pick(withoutContents(values), fields.ownAttributes),
    ...Object.fromEntries(collections),
    ...(request.query.get('onlyData') !== 'true' && { links }),
  };
}

/** Answers with a record, including the child collections of a write: callers learn the keys of new items only here. */
export function answerWith(
  status: number,
  request: CrmRequest,
  collection: Collection,
  record: JsonObject,
): RecordAnswer {
  const { query, body } = request;
  const fields = parseFields(query);
  const written = isJsonObject(body) ? Object.keys(collection.children).filter((child) => child in body) : [];
  const children =
    fields.children === 'all' ? fields.children : new Map([...written.map(withAllAttributes), ...fields.children]);
  return {
    status,
    headers: { etag: `"${changeIndicatorOf(record)}"` },
    body: present(record, collection, { ...fields, children }, request, viewOfUser(request)(record)),
  };
}

/** Rejects parameters that are given twice, since it's unclear which one would count. */
function refuseRepeated(query: URLSearchParams): void {
  for (const name of new Set(query.keys())) {
    if (query.getAll(name).length > 1) throw new Refusal(400, `"${name}" is given more than once`);
  }
}

/** Answers with one page of the records that match the request's finder and conditions, in the requested order. */
export function answerWithPage(
  request: CrmRequest,
  collection: Collection,
  records: readonly JsonObject[],
  finders: Finders = {},
): RecordAnswer {
  const { query } = request;
  refuseRepeated(query);
  const [finder, condition, order] = [query.get('finder'), query.get('q'), query.get('orderBy')];
  const toView = viewOfUser(request);
  const meetsCondition = condition ? parseCondition(condition) : () => true;
  const matching = records
    .filter(finder ? parseFinder(finder, finders) : () => true)
    .filter((record) => meetsCondition(condition?.includes('RecordSet') ? toView(record) : record));
  const sorted = order ? matching.sort(parseOrder(order)) : matching;
  const limit = Math.min(countOf(query, 'limit', defaultLimit), maxLimit);
  const page = pageOf(sorted, countOf(query, 'offset', 0), limit);
  const fields = parseFields(query);
  const items = page.items.map((record) => present(record, collection, fields, request, toView(record)));
  const total = query.get('totalResults') === 'true' && { totalResults: sorted.length };
  return { status: 200, body: { ...page, items, ...total } };
}
