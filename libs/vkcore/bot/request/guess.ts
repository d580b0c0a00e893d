import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { orElse } from '../../log/attempts.ts';
import type { Row } from '../../model/row.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { search } from './queries.ts';

const candidates = ['accounts', 'contacts', 'opportunities'];
const activities = ['appointments', 'tasks'];

/** Which of the types have a record of that name: it can be that of a company, a person or a deal. */
async function findTypesOf(name: string, types: readonly string[]): Promise<readonly string[]> {
  const words = name.toLowerCase();
  const found = await Promise.all(types.map((resource) => findNamed(words, resource)));
  return types.filter((_, index) => (found[index]?.length ?? 0) > 0);
}

async function findNamed(words: string, resource: string): Promise<readonly Row[]> {
  const { rows } = await search({ resource, words, limit: 5 });
  return rows.filter((row) => row.getPrimaryDisplayAttributeName().toLowerCase().includes(words));
}

/** The type of the record with that name, rather `wanted` than another. Undefined also while nobody can say. */
export const findTypeByName = (name: string, wanted = 'accounts'): Promise<string | undefined> =>
  orElse('A name could not be looked for: ', undefined, async () => {
    const [type] = await findTypesOf(name, [...new Set([wanted, ...candidates])]);
    return type;
  });

/** A name alone asks for the record of that name, which has to have the fields that are asked for. */
export async function guessResourceByName(request: BotQueryRequest): Promise<void> {
  const { recordName, canGuessBotResource, requestedFields, deviceAction } = request;
  if (!recordName || !canGuessBotResource) return;
  const map = await loadEntityMap();
  const types = await MetadataProvider.getInstance();
  // "The objectives of the site walk": few types have items of every kind.
  const isOwner = (resource: string) => request.child && types.findType(resource)?.children.has(request.child);
  const possible = request.child ? [...candidates, ...activities].filter(isOwner) : candidates;
  const fits = await Promise.all(
    possible.map(async (resource) => {
      const fields = await Promise.all(requestedFields.map(({ id }) => resolveAttribute(id, resource, map)));
      return !fields.includes(undefined) && !(deviceAction && resource === 'opportunities');
    }),
  );
  const [resource] = await findTypesOf(
    recordName,
    possible.filter((_, index) => fits[index]),
  );
  if (!resource || resource === request.resource) return;
  request.resource = resource;
  request.botResource = { ...request.botResource, resource };
  request.requestedFields = await Promise.all(
    requestedFields.map(async (field) => ({ ...field, targetKey: await resolveAttribute(field.id, resource, map) })),
  );
}

/**
 * "A contact for Adare Dairies", or a task "to call Ronan Kerrigan", belongs to the record of that name, whatever the talk was
 * about. Which one an activity means that names several is not worth a question: it then belongs to none.
 */
export async function findOwnerByName(request: BotQueryRequest): Promise<void> {
  const { recordName, resource, botResource, utterance } = request;
  if (!recordName || !resource || botResource?.context) return;
  const text = utterance.toLowerCase();
  const name = recordName.toLowerCase();
  const isFor = ['for', 'at', 'with', 'of', 'to'].some((word) => text.includes(` ${word} ${name}`));
  if (!isFor && !activities.includes(resource)) return;
  const types = candidates.filter((type) => type !== resource);
  const find = async () => (await Promise.all(types.map((type) => findNamed(name, type)))).flat();
  // What is to be done can be noted, also while nobody can say who is meant.
  const found = isFor ? await find() : await orElse(`The owner of ${resource} is not known: `, undefined, find);
  // A word that is written large can be anything.
  if (!isFor && found?.length === 0) return;
  const exact = found?.filter((row) => row.getPrimaryDisplayAttributeName().toLowerCase() === name) ?? [];
  const [owner, ...others] = exact.length > 0 ? exact : (found ?? []);
  const isClear = isFor || others.length === 0;
  const context = { resource: isClear ? owner?._getResourceName() : undefined, utterance: recordName };
  request.botResource = { resource, ...botResource, context };
}
