import { changeIndicatorOf, namesTag } from '../etags.ts';
import type { Records } from '../records.ts';
import { type Answer, type CrmRequest, isJsonObject, type JsonObject, Refusal, type Route } from '../route.ts';
import type { State } from '../state.ts';

const root = '/crmRestApi/resources/latest';
const defaultLimit = 25;
const highestLimit = 500;

function resourceOf(request: CrmRequest, state: State): Records {
  const records = state.resources.get(request.param('type'));
  if (!records) throw new Refusal(404, `There is no resource ${request.param('type')}`);
  return records;
}

/** The record that the address names, in the state that the caller expects it to be in. */
function recordOf(request: CrmRequest, records: Records): JsonObject {
  const record = records.get(request.param('key'));
  if (!record) throw new Refusal(404, `There is no record ${request.param('key')}`);
  const expected = request.headers['if-match'];
  if (expected !== undefined && !namesTag(expected, `"${changeIndicatorOf(record)}"`)) {
    throw new Refusal(412, 'Somebody has changed the record since it was read');
  }
  return record;
}

function valuesOf({ body }: CrmRequest): JsonObject {
  if (isJsonObject(body)) return body;
  throw new Refusal(400, 'A JSON object with the values is missing');
}

function countOf(request: CrmRequest, name: string, otherwise: number): number {
  const text = request.query.get(name);
  if (text === null) return otherwise;
  if (!/^\d{1,9}$/.test(text)) throw new Refusal(400, `"${name}" is no count`);
  return Number(text);
}

/** The record as callers see it: with a link to itself that tells which state of it they got. */
function present(request: CrmRequest, records: Records, record: JsonObject) {
  const type = request.param('type');
  const href = `${request.origin}${root}/${type}/${encodeURIComponent(String(record[records.keyName]))}`;
  const changeIndicator = changeIndicatorOf(record);
  const self = { rel: 'self', href, name: type, kind: 'item', properties: { changeIndicator } };
  return { changeIndicator, item: { ...record, links: [self] } };
}

function answerWith(status: number, request: CrmRequest, records: Records, record: JsonObject): Answer {
  const { changeIndicator, item } = present(request, records, record);
  return { status, headers: { etag: `"${changeIndicator}"` }, body: item };
}

/** Records of every kind: lists by pages, and one record by its key. */
export const businessObjects: readonly Route[] = [
  {
    method: 'GET',
    path: `${root}/:type`,
    answer(request, state) {
      const records = resourceOf(request, state);
      const offset = countOf(request, 'offset', 0);
      const limit = Math.min(countOf(request, 'limit', defaultLimit), highestLimit);
      const items = records.page(offset, limit).map((record) => present(request, records, record).item);
      const hasMore = offset + items.length < records.size;
      return { status: 200, body: { items, count: items.length, hasMore, limit, offset } };
    },
  },
  {
    method: 'POST',
    path: `${root}/:type`,
    answer(request, state) {
      const records = resourceOf(request, state);
      return answerWith(201, request, records, records.create(valuesOf(request)));
    },
  },
  {
    method: 'GET',
    path: `${root}/:type/:key`,
    answer(request, state) {
      const records = resourceOf(request, state);
      return answerWith(200, request, records, recordOf(request, records));
    },
  },
  {
    method: 'PATCH',
    path: `${root}/:type/:key`,
    answer(request, state) {
      const records = resourceOf(request, state);
      recordOf(request, records);
      return answerWith(200, request, records, records.update(request.param('key'), valuesOf(request)));
    },
  },
  {
    method: 'DELETE',
    path: `${root}/:type/:key`,
    answer(request, state) {
      const records = resourceOf(request, state);
      recordOf(request, records);
      records.delete(request.param('key'));
      return { status: 204 };
    },
  },
];
