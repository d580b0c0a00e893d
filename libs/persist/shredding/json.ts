/*
 * Splits a JSON body into keyed rows for a store, and builds a body from such rows again. One
 * factory does both for two formats, which differ in how a list is found and wrapped and in the
 * header that identifies the response. An empty, `null` or malformed body gives an empty partial
 * collection instead of an error.
 */
import { CACHED_RESPONSE } from '../http/marks.ts';
import { setResponsePayload } from '../http/records.ts';
import { logger } from '../logger.ts';
import { isObject } from '../store/paths.ts';
import {
  _mapData,
  _unmapData,
  type DataMapping,
  getOnlyElement,
  isSingleResource,
  type ShreddedData,
  type Shredder,
  type Unshredder,
} from './shredder.ts';

interface JsonBody {
  readonly name: string;
  readonly identifierHeader: string;
  /** Returns the resources of a collection. Undefined for a single resource. */
  readList(body: unknown): readonly unknown[] | undefined;
  writeList(rows: readonly unknown[]): unknown;
}

/** One attribute, or several that form the key together. */
type Identifier = string | readonly string[];

/**
 * With `['a', 'b']`, the resource `{ a: 1, b: 2 }` has the key `[1, 2]`. An absent attribute
 * leaves undefined in its place.
 */
function keyOf(resource: unknown, identifier: Identifier): unknown {
  const read = (name: string) => (isObject(resource) ? resource[name] : undefined);
  return typeof identifier === 'string' ? read(identifier) : identifier.map(read);
}

function shreddingOf({ name: module, identifierHeader, readList, writeList }: JsonBody) {
  const getShredder =
    (name: string, identifier: Identifier, mapping?: DataMapping): Shredder =>
    async (response) => {
      // A body can be read only once, and the caller still needs the original.
      const copy = response.clone();
      const common = { name, resourceIdentifier: copy.headers.get(identifierHeader) };
      const empty: ShreddedData = { ...common, keys: [], data: [], resourceType: 'collection' };
      const text = await copy.text();
      if (!text) return [{ ...empty, isPart: true }];
      try {
        const body: unknown = JSON.parse(text);
        if (body === null) return [{ ...empty, isPart: true }];
        const list = readList(body);
        const resources = list ?? [body];
        // Keys are read before the mapping, so `identifier` must name attributes of the endpoint's
        // format, not of the store's.
        const allKeys = resources.map((resource) => keyOf(resource, identifier));
        const { keys, data } = _mapData(allKeys, resources, mapping);
        const isPart = isObject(body) && body.hasMore === true;
        // The body `[]` also gets here, so the proxy can pass it just to learn `name`.
        return [{ ...common, keys, data, resourceType: list ? 'collection' : 'single', isPart }];
      } catch (error) {
        logger.error(`${module}: Error during shredding: `, error);
        return [{ ...empty, isPart: true }];
      }
    };
  const getUnshredder =
    (mapping?: DataMapping): Unshredder =>
    async (shredded, response) => {
      const element = getOnlyElement(shredded);
      const { data: rows } = _unmapData(element.keys, element.data, mapping);
      // Without rows, even a single resource becomes an empty list, such as `{ items: [], count: 0
      // }`.
      const result = await setResponsePayload(response, isSingleResource(element) ? rows[0] : writeList(rows));
      result.headers.set(CACHED_RESPONSE, '');
      return result;
    };
  return { getShredder, getUnshredder };
}

/** For a list of resources, or a single one. */
export const simpleJsonShredding = shreddingOf({
  name: 'simpleJsonShredding',
  identifierHeader: 'Etag',
  readList: (body) => (Array.isArray(body) ? body : undefined),
  writeList: (rows) => rows,
});

/** For resources in `items`, as the CRM sends them. */
export const corvaneRestJsonShredding = shreddingOf({
  name: 'corvaneRestJsonShredding',
  identifierHeader: 'X-CORVANE-TWQ-ECID',
  readList: (body) => (isObject(body) && Array.isArray(body.items) ? body.items : undefined),
  writeList: (rows) => ({ items: rows, count: rows.length }),
});
