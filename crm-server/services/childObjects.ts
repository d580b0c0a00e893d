/*
 * Reads and writes the items inside a record, such as its notes. Each route starts with a lookup
 * that goes from the type to the record to the child collection, and throws 404 at the first that
 * is missing. Writes go through the store of the parent record, not directly to the item. As with
 * records, a batch needs these routes to be synchronous.
 */
import { memberOf } from '../memberOf.ts';
import {
  answerWith,
  answerWithPage,
  authorNameOf,
  type Collection,
  canRead,
  ensureUnchanged,
  valuesOf,
} from '../present.ts';
import type { Records } from '../records.ts';
import { type CrmRequest, type JsonObject, Refusal, type SynchronousRoute } from '../route.ts';
import type { State } from '../state.ts';
import { recordOf, resourceOf } from './businessObjects.ts';

const root = '/crmRestApi/resources/latest/:type/:key/child/:child';

/**
 * What a route needs after the lookup: the store and the parent for writing, and the items and
 * their collection for answering.
 */
interface Child {
  readonly records: Records;
  readonly parent: JsonObject;
  readonly name: string;
  readonly items: readonly JsonObject[];
  readonly collection: Collection;
}

/**
 * Resolves everything in the path up to the child collection, without looking for a single item.
 */
export function childOf(request: CrmRequest, state: State): Child {
  const { records, collection } = resourceOf(request, state);
  const parent = recordOf(request, records);
  const name = request.param('child');
  const keyName = memberOf(records.children, name);
  if (keyName === undefined) throw new Refusal(404, `${collection.name} has no child "${name}"`);
  // The key is encoded so that it stays one segment of the path, even if it contains a slash or a
  // space.
  const href = `${collection.href}/${encodeURIComponent(request.param('key'))}/child/${name}`;
  return {
    records,
    parent,
    name,
    items: records.getItems(parent, name).filter(canRead(request)),
    collection: { name, href, keyName, children: {} },
  };
}

export function itemOf(request: CrmRequest, { items, collection }: Child): JsonObject {
  const key = request.param('childKey');
  // Keys in the path are text, but those of items can be numbers: 17 has to match "17".
  const item = items.find((candidate) => String(candidate[collection.keyName]) === key);
  if (!item) throw new Refusal(404, `There is no ${collection.name} ${key}`);
  return item;
}

/** The child collections of a record: notes, contacts, products ... */
export const childObjects: readonly SynchronousRoute[] = [
  {
    method: 'GET',
    path: root,
    answer(request, state) {
      const { collection, items } = childOf(request, state);
      return answerWithPage(request, collection, items);
    },
  },
  {
    method: 'POST',
    path: root,
    answer(request, state) {
      const { records, parent, name, collection } = childOf(request, state);
      return answerWith(
        201,
        request,
        collection,
        records.addItem(parent, name, valuesOf(request), authorNameOf(request)),
      );
    },
  },
  {
    method: 'GET',
    path: `${root}/:childKey`,
    answer(request, state) {
      const child = childOf(request, state);
      return answerWith(200, request, child.collection, itemOf(request, child));
    },
  },
  {
    method: 'PATCH',
    path: `${root}/:childKey`,
    answer(request, state) {
      const child = childOf(request, state);
      const item = itemOf(request, child);
      // The condition applies to the item's own ETag, not to that of its parent.
      ensureUnchanged(request, item);
      return answerWith(
        200,
        request,
        child.collection,
        child.records.changeItem(child.parent, child.name, item, valuesOf(request)),
      );
    },
  },
  {
    method: 'DELETE',
    path: `${root}/:childKey`,
    answer(request, state) {
      const child = childOf(request, state);
      const item = itemOf(request, child);
      ensureUnchanged(request, item);
      child.records.deleteItem(child.parent, child.name, item);
      return { status: 204 };
    },
  },
];
