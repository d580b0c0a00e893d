/*
 * Turns requests for records into calls of the store for their type, and its results into answers.
 * Each route first resolves the type, then the key if there is one, and so ends in 404 before it
 * changes anything. The two exported lookups also serve the actions and the child routes. A batch
 * runs these routes too and reads their results without waiting, so they must stay synchronous.
 */
import { answerWith, answerWithPage, authorNameOf, type Collection, ensureUnchanged, valuesOf } from '../present.ts';
import type { Records } from '../records.ts';
import { viewOfUser } from '../relevance.ts';
import { type CrmRequest, type JsonObject, Refusal, type SynchronousRoute } from '../route.ts';
import type { State } from '../state.ts';

const root = '/crmRestApi/resources/latest';

export { root as businessObjectsRoot };

/**
 * Finds the records of the type in the path, together with the description of their collection
 * that answers are built from. Its address starts with the origin of the request, so links lead
 * back to the host that the client used.
 */
export function resourceOf(
  request: CrmRequest,
  state: State,
): { readonly records: Records; readonly collection: Collection } {
  const name = request.param('type');
  const records = state.resources.get(name);
  if (!records) throw new Refusal(404, `There is no resource ${name}`);
  const { keyName, children } = records;
  return { records, collection: { name, href: `${request.origin}${root}/${name}`, keyName, children } };
}

export function recordOf(request: CrmRequest, records: Records): JsonObject {
  const record = records.get(request.param('key'));
  if (!record) throw new Refusal(404, `There is no record ${request.param('key')}`);
  return record;
}

/** Records of all types: lists in pages, and single records by key. */
export const businessObjects: readonly SynchronousRoute[] = [
  {
    method: 'GET',
    path: `${root}/:type`,
    answer(request, state) {
      const { records, collection } = resourceOf(request, state);
      return answerWithPage(request, collection, records.all, records.finders);
    },
  },
  {
    method: 'POST',
    path: `${root}/:type`,
    answer(request, state) {
      const { records, collection } = resourceOf(request, state);
      return answerWith(201, request, collection, records.create(valuesOf(request), authorNameOf(request)));
    },
  },
  {
    method: 'GET',
    path: `${root}/:type/:key`,
    answer(request, state) {
      const { records, collection } = resourceOf(request, state);
      return answerWith(200, request, collection, recordOf(request, records));
    },
  },
  {
    method: 'PATCH',
    path: `${root}/:type/:key`,
    answer(request, state) {
      const { records, collection } = resourceOf(request, state);
      const record = recordOf(request, records);
      // Has to come before the update, which would otherwise overwrite what somebody else has
      // written since the client read the record.
      ensureUnchanged(request, record);
      return answerWith(200, request, collection, records.update(record, valuesOf(request), authorNameOf(request)));
    },
  },
  {
    method: 'DELETE',
    path: `${root}/:type/:key`,
    answer(request, state) {
      const { records } = resourceOf(request, state);
      const record = recordOf(request, records);
      // Compares the user's view with the stored record: the delete is refused if only the view
      // sets the flag to false. This comes before the ETag check, so such a user gets 403 even
      // with an outdated ETag.
      const isOthers = viewOfUser(request)(record).DeleteFlag === false && record.DeleteFlag !== false;
      if (isOthers) throw new Refusal(403, 'You can’t delete this record.');
      ensureUnchanged(request, record);
      records.delete(record);
      return { status: 204 };
    },
  },
];
