import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { orElse } from '../../log/attempts.ts';
import type { Row } from '../../model/row.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { hasWordStart } from '../language/phrases.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { search } from './queries.ts';

const candidateTypes = ['accounts', 'contacts', 'opportunities'];
const activityTypes = ['appointments', 'tasks'];

/**
 * Returns the object types that have a record with this name. It can belong to a company, a person or an opportunity.
 */
async function findTypesOf(name: string, types: readonly string[]): Promise<readonly string[]> {
  const words = name.toLowerCase();
  const found = await Promise.all(types.map((resource) => findNamed(words, resource)));
  return types.filter((_, index) => (found[index]?.length ?? 0) > 0);
}

async function findNamed(words: string, resource: string): Promise<readonly Row[]> {
  const { rows } = await search({ resource, words, limit: 5 });
  return rows.filter((row) => hasWordStart(row.getPrimaryDisplayAttributeName(), words));
}

/** Returns the object type of the record with this name, preferably `preferredType`. Also undefined if the search fails. */
export const findTypeByName = (name: string, preferredType = 'accounts'): Promise<string | undefined> =>
  orElse('Failed to find the type of a named record: ', undefined, async () => {
    const [type] = await findTypesOf(name, [...new Set([preferredType, ...candidateTypes])]);
    return type;
  });

/** Finds the object type of a record when the user only says its name. The type must have the requested fields. */
export async function guessResourceByName(request: BotQueryRequest): Promise<void> {
  const { recordName, canGuessBotResource, requestedFields, deviceAction } = request;
  if (!recordName || !canGuessBotResource) return;
  const map = await loadEntityMap();
  const types = await MetadataProvider.getInstance();
  // Few types have all kinds of child items, so "the objectives of the site walk" narrows the choice.
  const isOwner = (resource: string) => request.child && types.findType(resource)?.children.has(request.child);
  const possible = request.child ? [...candidateTypes, ...activityTypes].filter(isOwner) : candidateTypes;
  const areSuitable = await Promise.all(
    possible.map(async (resource) => {
      const fields = await Promise.all(requestedFields.map(({ id }) => resolveAttribute(id, resource, map)));
      return !fields.includes(undefined) && !(deviceAction && resource === 'opportunities');
    }),
  );
  const [resource] = await findTypesOf(
    recordName,
    possible.filter((_, index) => areSuitable[index]),
  );
  if (!resource || resource === request.resource) return;
  request.resource = resource;
  request.botResource = { ...request.botResource, resource };
  // The conditions were meant for the type that was guessed first.
  request.params = request.params.filter(({ id }) => types.findType(resource)?.getAttribute(id));
  request.requestedFields = await Promise.all(
    requestedFields.map(async (field) => ({ ...field, targetKey: await resolveAttribute(field.id, resource, map) })),
  );
}

/** Whether an utterance names an owner, as in "deals at Mallow Creamery" or "Mallow Creamery's deals". */
export function namesOwner(utterance: string, name: string, prepositions: readonly string[]): boolean {
  const phrases = [...prepositions.map((word) => ` ${word} ${name}`), `${name}'s `, `${name}’s `];
  return phrases.some((phrase) => utterance.toLowerCase().includes(phrase.toLowerCase()));
}

/**
 * Finds the owner of a new record, such as the company in "a contact for Adare Dairies" or the person in a task "to
 * call Ronan Kerrigan". The owner replaces the record in context. If the name in an activity matches several records,
 * the activity gets no owner, because that isn't worth a question.
 */
export async function findOwnerByName(request: BotQueryRequest): Promise<void> {
  const { recordName, resource, botResource, utterance } = request;
  if (!recordName || !resource || botResource?.context) return;
  const name = recordName.toLowerCase();
  const isOwner = namesOwner(utterance, name, ['for', 'at', 'with', 'of', 'to']);
  if (!isOwner && !activityTypes.includes(resource)) return;
  const types = candidateTypes.filter((type) => type !== resource);
  const find = async () => (await Promise.all(types.map((type) => findNamed(name, type)))).flat();
  // Activities can be created even if the search for the person fails.
  const found = isOwner ? await find() : await orElse(`Failed to find the owner of ${resource}: `, undefined, find);
  // A capitalized word isn't always a name.
  if (!isOwner && found?.length === 0) return;
  const exact = found?.filter((row) => row.getPrimaryDisplayAttributeName().toLowerCase() === name) ?? [];
  const [owner, ...others] = exact.length > 0 ? exact : (found ?? []);
  const isClear = isOwner || others.length === 0;
  const context = { resource: isClear ? owner?._getResourceName() : undefined, utterance: recordName };
  request.botResource = { resource, ...botResource, context };
}
