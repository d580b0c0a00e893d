import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { search } from './queries.ts';

const candidates = ['accounts', 'contacts', 'opportunities'];

/** A name alone can be that of a company, a person or a deal: the type that has a record of that name is meant. */
export async function guessResourceByName(request: BotQueryRequest): Promise<void> {
  const { recordName, canGuessBotResource, requestedFields, deviceAction } = request;
  if (!recordName || !canGuessBotResource) return;
  const map = await loadEntityMap();
  const words = recordName.toLowerCase();
  const found = await Promise.all(
    candidates.map(async (resource) => {
      const fields = await Promise.all(requestedFields.map(({ id }) => resolveAttribute(id, resource, map)));
      if (fields.includes(undefined) || (deviceAction && resource === 'opportunities')) return false;
      const rows = (await search({ resource, words: recordName, limit: 5 }))?.rows ?? [];
      return rows.some((row) => row.getPrimaryDisplayAttributeName().toLowerCase().includes(words));
    }),
  );
  const resource = candidates[found.indexOf(true)];
  if (!resource || resource === request.resource) return;
  request.resource = resource;
  request.botResource = { ...request.botResource, resource };
  request.requestedFields = await Promise.all(
    requestedFields.map(async (field) => ({ ...field, targetKey: await resolveAttribute(field.id, resource, map) })),
  );
}
