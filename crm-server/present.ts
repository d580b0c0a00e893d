import { changeIndicatorOf, namesTag } from './etags.ts';
import { memberOf } from './memberOf.ts';
import { parseCondition } from './query/condition.ts';
import { type Fields, parseFields, pick } from './query/fields.ts';
import { type Finders, parseFinder } from './query/finder.ts';
import { parseOrder } from './query/order.ts';
import { type CrmRequest, isJsonObject, type JsonObject, type RecordAnswer, Refusal } from './route.ts';

const defaultLimit = 25;
const highestLimit = 500;

/** Records of one address, and where the links of each lead. */
export interface Collection {
  readonly name: string;
  readonly href: string;
  readonly keyName: string;
  /** The key attribute of each child collection. */
  readonly children: Readonly<Record<string, string>>;
}

export function valuesOf({ body }: CrmRequest): JsonObject {
  if (isJsonObject(body)) return body;
  throw new Refusal(400, 'A JSON object with the values is missing');
}

/** Refuses the call unless the record is in the state that the caller expects it to be in. */
export function expectState({ headers }: CrmRequest, record: JsonObject): void {
  const expected = headers['if-match'];
  if (expected !== undefined && !namesTag(expected, `"${changeIndicatorOf(record)}"`)) {
    throw new Refusal(412, 'Somebody has changed the record since it was read');
  }
}

function countOf(query: URLSearchParams, name: string, otherwise: number): number {
  const text = query.get(name);
  if (text === null) return otherwise;
  if (!/^\d{1,9}$/.test(text)) throw new Refusal(400, `"${name}" is no count`);
  return Number(text);
}

function pageOf(items: readonly JsonObject[], offset: number, limit: number) {
  const page = items.slice(offset, offset + limit);
  return { items: page, count: page.length, hasMore: offset + page.length < items.length, limit, offset };
}

/** A child collection that is wanted with all its attributes. */
const toWhole = (child: string) => [child, undefined] as const;

/** The contents of attached files are fetched on their own. */
const withoutContents = ({ FileContents: _, ...others }: JsonObject): JsonObject => others;

/** The record as callers see it: what they ask for, and a link that tells which state of it they got. */
function present(record: JsonObject, { name, href, keyName, children }: Collection, fields: Fields, hasLinks: boolean) {
  const address = `${href}/${encodeURIComponent(String(record[keyName]))}`;
  const wanted = fields.children === 'all' ? new Map(Object.keys(children).map(toWhole)) : fields.children;
  const collections = [...wanted].map(([child, own]): readonly [string, JsonObject] => {
    const childKey = memberOf(children, child);
    if (childKey === undefined) throw new Refusal(400, `${name} has no child "${child}"`);
    const collection = { name: child, href: `${address}/child/${child}`, keyName: childKey, children: {} };
    const items = record[child];
    const page = pageOf(Array.isArray(items) ? items.filter(isJsonObject) : [], 0, defaultLimit);
    const ownFields = { own, children: new Map() };
    return [child, { ...page, items: page.items.map((item) => present(item, collection, ownFields, hasLinks)) }];
  });
  const properties = { changeIndicator: changeIndicatorOf(record) };
  const links = [{ rel: 'self', href: address, name, kind: 'item', properties }];
  return {
    ...pick(withoutContents(record), fields.own),
    ...Object.fromEntries(collections),
    ...(hasLinks && { links }),
  };
}

const wantsLinks = (query: URLSearchParams) => query.get('onlyData') !== 'true';

/** With the child collections that came with a write, since only here their new items are told their keys. */
export function answerWith(
  status: number,
  { query, body }: CrmRequest,
  collection: Collection,
  record: JsonObject,
): RecordAnswer {
  const fields = parseFields(query);
  const written = isJsonObject(body) ? Object.keys(collection.children).filter((child) => child in body) : [];
  const children = fields.children === 'all' ? fields.children : new Map([...written.map(toWhole), ...fields.children]);
  return {
    status,
    headers: { etag: `"${changeIndicatorOf(record)}"` },
    body: present(record, collection, { ...fields, children }, wantsLinks(query)),
  };
}

/** Which of two would count is anybody's guess. */
function refuseRepeated(query: URLSearchParams): void {
  for (const name of new Set(query.keys())) {
    if (query.getAll(name).length > 1) throw new Refusal(400, `"${name}" is given more than once`);
  }
}

/** The page of the records that the request's finder and conditions leave, in its order. */
export function answerWithPage(
  { query }: CrmRequest,
  collection: Collection,
  records: readonly JsonObject[],
  finders: Finders = {},
): RecordAnswer {
  refuseRepeated(query);
  const [finder, condition, order] = [query.get('finder'), query.get('q'), query.get('orderBy')];
  const found = records
    .filter(finder ? parseFinder(finder, finders) : () => true)
    .filter(condition ? parseCondition(condition) : () => true);
  const sorted = order ? found.sort(parseOrder(order)) : found;
  const limit = Math.min(countOf(query, 'limit', defaultLimit), highestLimit);
  const page = pageOf(sorted, countOf(query, 'offset', 0), limit);
  const fields = parseFields(query);
  const items = page.items.map((record) => present(record, collection, fields, wantsLinks(query)));
  const total = query.get('totalResults') === 'true' && { totalResults: sorted.length };
  return { status: 200, body: { ...page, items, ...total } };
}
