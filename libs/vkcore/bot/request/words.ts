/*
 * Reduces what the user said to the words worth searching for, by cutting out phrases that the
 * request already accounts for. The combined filter starts from the utterance and passes the
 * shrinking string through the single steps, so each step sees only what the earlier ones left.
 * The phrases come from the request's own strings or from the entity matches of the answer. A
 * non-empty name in the request takes precedence, and the filtering then doesn't run.
 */
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { constructBotEntities, matchesOf } from '../language/entities.ts';
import { collapse, removePhraseFromSentence, removePhrases, singularOf } from '../language/phrases.ts';
import { removeAllStopWords } from '../transform/transform.ts';

const {
  VK_STANDARD_OBJECT_ENTITY,
  VK_CUSTOM_OBJECT_ENTITY,
  VK_STANDARD_FIELDS,
  VK_CUSTOM_FIELDS,
  VK_STANDARD_CHILD,
  REQUEST_TYPE_ENTITY,
  VK_EMAILFIELDS,
} = BotEntity;

type RequestWords = Pick<
  BotQueryRequest,
  'utterance' | 'resource' | 'resourceOriginalString' | 'childOriginalString' | 'requestedFields' | 'method'
>;

/**
 * Yields the matched text as the user worded it, not its `value`, because that wording is what has
 * to be cut out of the sentence.
 */
const originalStringsOf = (answer: IBotResponse, ...entities: readonly string[]) =>
  matchesOf(constructBotEntities(answer, true), ...entities).map(({ originalString }) => originalString);

export const filterSingularResourceNameFromQuery = (words: string, { resourceOriginalString }: RequestWords): string =>
  removePhraseFromSentence(words, resourceOriginalString && singularOf(resourceOriginalString));

export const filterPlularResourceNameFromQuery = (words: string, { resourceOriginalString }: RequestWords): string =>
  removePhraseFromSentence(words, resourceOriginalString);

/** Removes the user's words for the object type. */
export function filterAllResourceNameFromQuery(
  words: string,
  answer: IBotResponse,
  { resource }: RequestWords,
): string {
  const entities = constructBotEntities(answer, true);
  const standard = matchesOf(entities, VK_STANDARD_OBJECT_ENTITY);
  // Custom matches count only if there is no standard match at all. This choice comes before the
  // comparison with `resource`, so a standard match for another type is enough to leave the custom
  // ones aside.
  const matches = standard.length > 0 ? standard : matchesOf(entities, VK_CUSTOM_OBJECT_ENTITY);
  const originalStrings = matches.filter(({ value }) => value === resource).map(({ originalString }) => originalString);
  return removePhrases(words, originalStrings);
}

/**
 * If no fields are requested and nothing is updated, field words stay in the text and can be
 * searched for.
 */
export const filterRequestedFieldsFromQuery = (words: string, request: RequestWords, answer: IBotResponse): string =>
  request.requestedFields.length > 0 || request.method === 'UPDATE'
    ? removePhrases(words, originalStringsOf(answer, VK_STANDARD_FIELDS, VK_CUSTOM_FIELDS))
    : words;

export const removeChildNameFromQuery = (words: string, { childOriginalString }: RequestWords): string =>
  removePhraseFromSentence(words, childOriginalString);

/** Returns the words to search for: the utterance without everything that the request already contains. */
export function filterAllQuery(answer: IBotResponse, request: RequestWords): string {
  const entities = constructBotEntities(answer, true);
  let words = filterPlularResourceNameFromQuery(
    filterSingularResourceNameFromQuery(request.utterance, request),
    request,
  );
  words = filterAllResourceNameFromQuery(words, answer, request);
  words = filterRequestedFieldsFromQuery(words, request, answer);
  words = removePhrases(words, originalStringsOf(answer, REQUEST_TYPE_ENTITY, VK_STANDARD_CHILD, VK_EMAILFIELDS));
  // The child's name is cut before the stop words, because a name that contains a stop word might
  // no longer match afterwards.
  words = removeAllStopWords(entities, removeChildNameFromQuery(words, request));
  // Words that were converted to conditions aren't searched for.
  const { VK_OPERATORS, APPOINTMENT_NEXT_CURR_ENTITY, OVERDUE_ENTITY } = BotEntity;
  const kinds = [VK_OPERATORS, APPOINTMENT_NEXT_CURR_ENTITY, OVERDUE_ENTITY];
  const conditionEntities = ['DATE', 'TIME', 'DURATION', 'NUMBER', ...kinds];
  // Trims both ends only: `- A/B-12?` becomes `A/B-12`, with its inner marks intact. If nothing
  // but punctuation is left, the result is empty.
  return collapse(removePhrases(words, originalStringsOf(answer, ...conditionEntities))).replace(
    /^[^\p{L}\p{N}]+|[^\p{L}\p{N}]+$/gu,
    '',
  );
}

/** Returns the words to search for in a note, whose sentences aren't requests. */
export const getRequestQuery = (answer: IBotResponse, request: BotQueryRequest): string =>
  extractNameFromQuery(request) || filterAllQuery(answer, request);

/** Returns the name that the user has said. Empty if there is none. */
export const extractNameFromQuery = ({ recordName, title }: BotQueryRequest): string => recordName ?? title ?? '';
