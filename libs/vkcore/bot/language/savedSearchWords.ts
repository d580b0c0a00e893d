/*
 * Reduces an utterance to the words that can still name a saved search or hold the value of a
 * field. Phrases that were already understood are cut out first, and `findPossibleQuery` then
 * picks the keyword from what is left. For saved searches, it also gets the names known for the
 * request's type. The functions keep no state of their own, but `prioratiseFields` can change the
 * entities passed to it.
 */
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { ElasticDataProvider } from '../../search/service/elasticDataProvider.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotEntities, EntityValue } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import {
  extractOriginalStrings,
  getCustomEntityOS,
  getSystemEntityOS,
  namesOf,
  textsOf,
  valuesOf,
} from './entities.ts';
import type { BotEntityMap } from './entityMap.ts';
import { findPossibleQuery } from './keywords.ts';
import { collapse, longestFirst, removePhraseFromSentence, removePhrases } from './phrases.ts';

const {
  SAVED_SEARCH_ENTITY,
  REQUEST_TYPE_ENTITY,
  STOPWORDS_ENTITY,
  VK_EMAILFIELDS,
  VK_STANDARD_FIELDS,
  VK_CUSTOM_FIELDS,
  APPOINTMENT_NEXT_CURR_ENTITY,
  PERSON_ENTITY,
} = BotEntity;

/**
 * Searches without a name are dropped, so callers get only strings.
 */
async function readNames(resource: string, isRemote: boolean): Promise<readonly string[]> {
  const provider = ElasticDataProvider.getInstance();
  const searches = await provider.getListOfSavedSearches(resource, isRemote ? 'renew' : 'get');
  return searches.map(({ name }) => name).filter((name) => name !== undefined);
}

/**
 * Returns the names of the type's saved searches: from the server, or from the device if the server doesn't respond.
 */
async function findSavedSearchNames(resource: string | undefined): Promise<readonly string[]> {
  if (!resource) return [];
  const logger = VKCoreLogger.getLogger();
  try {
    return await readNames(resource, true);
  } catch (error) {
    logger.info(`Error fetching remote saved searches for ${resource}: `, error);
  }
  try {
    // A failure here ends in an empty list instead of an error, so the utterance is still
    // processed, just without known names.
    return await readNames(resource, false);
  } catch (error) {
    logger.info(`Error fetching cached saved searches for ${resource}: `, error);
    return [];
  }
}

const originalStringsOf = (entities: BotEntities, map: BotEntityMap, ...names: readonly string[]) =>
  names.flatMap((name) => extractOriginalStrings(name, valuesOf(entities, name), map, entities));

/** Returns the rest of an utterance, without everything that the request already contains. */
export async function removeWordsNotInSavedSearch(
  utterance: string,
  request: BotQueryRequest,
  entities: BotEntities,
  map: BotEntityMap,
): Promise<string> {
  const names = await findSavedSearchNames(request.resource);
  const stopwords = originalStringsOf(entities, map, REQUEST_TYPE_ENTITY, STOPWORDS_ENTITY);
  // Values that aren't strings are skipped, because only text can be removed from the utterance.
  const words = request.params.flatMap(({ value }) => (typeof value === 'string' ? [value] : []));
  // The order matters when one phrase contains another: removing "open" before "open deals" would
  // leave "deals" behind.
  const phrases = longestFirst([...words, ...originalStringsOf(entities, map, VK_EMAILFIELDS)]);
  const text = removePhrases(removePhrases(utterance, originalStringsOf(entities, map, SAVED_SEARCH_ENTITY)), phrases);
  const resourceWords = request.resourceOriginalString?.toLowerCase();
  return collapse(await findPossibleQuery(text, resourceWords, stopwords, names));
}

/** Returns the user's value for a field: the words next to the field's name. */
export async function getKeywordForField(
  request: BotQueryRequest,
  text: string | undefined,
  fieldWords: string | undefined,
  entities: BotEntities,
): Promise<string | undefined> {
  if (!text || !fieldWords) return undefined;
  const remainingText = removePhrases(text, [request.resourceOriginalString ?? '', request.childOriginalString ?? '']);
  const keyword = await findPossibleQuery(remainingText, fieldWords, textsOf(entities, STOPWORDS_ENTITY));
  // An empty result becomes undefined, so callers have one case to check when only the field's
  // name was said.
  return removePhraseFromSentence(keyword, fieldWords) || undefined;
}

/** Removes the names and values of other fields from the utterance. */
export function cleanUtteranceForKeywordExtraction(
  text: string,
  mentionedFields: readonly { readonly entity: string; readonly value: EntityValue }[],
  field: string,
  isAttribute: (name: string) => boolean,
  entities: BotEntities,
  child?: string,
): string {
  // For a child, only the part after the last dot is compared: "a.b" becomes "b". Without a dot,
  // `lastIndexOf` gives -1, so the slice starts at 0 and keeps the whole name.
  const fieldName = child ? field.slice(field.lastIndexOf('.') + 1) : field;
  // The requested field is left out of this list, so its name isn't removed as that of another
  // field.
  const otherFields = mentionedFields.filter(
    ({ value }) => value !== fieldName && typeof value === 'string' && isAttribute(value),
  );
  // Only entities whose names have no lowercase letters count here. Stop words stay in the text.
  const values = namesOf(entities)
    .filter((name) => name === name.toUpperCase() && name !== STOPWORDS_ENTITY)
    .flatMap((name) => valuesOf(entities, name).map((value) => getSystemEntityOS(value, name)));
  return removePhrases(text, [
    ...otherFields.map(({ entity, value }) => getCustomEntityOS(entity, value, entities)),
    ...values,
  ]);
}

/**
 * Sorts the names of entities: fields first, persons and "the next appointment" last. For contacts, also removes the
 * field "Title" if the user has said "job title".
 */
export function prioratiseFields(names: readonly string[], entities: BotEntities, resource: string): readonly string[] {
  // Lower ranks come first. Sorting is stable, so names of equal rank keep their given order.
  const rank = (name: string) => {
    if (name === VK_STANDARD_FIELDS || name === VK_CUSTOM_FIELDS) return 0;
    return name === APPOINTMENT_NEXT_CURR_ENTITY || name === PERSON_ENTITY ? 2 : 1;
  };
  const fields = entities[VK_STANDARD_FIELDS];
  if (resource === 'contacts' && Array.isArray(fields) && fields.includes('JobTitle')) {
    // This changes the caller's entities, whereas `names` is copied before it is sorted.
    entities[VK_STANDARD_FIELDS] = fields.filter((field) => field !== 'Title');
  }
  return [...names].sort((one, other) => rank(one) - rank(other));
}
