import type { BotEntities, EntityValue, FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { collapsedOriginalString, constructBotEntities, getCustomEntityOS, matchesOf, namesOf } from './entities.ts';
import type { BotEntityMap } from './entityMap.ts';
import { collapse, escapePattern, hasWholeWords } from './phrases.ts';

const {
  VK_STANDARD_OBJECT_ENTITY,
  VK_CUSTOM_OBJECT_ENTITY,
  VK_STANDARD_CHILD,
  VK_CUSTOM_CHILD,
  VK_COMMUNICATION,
  VK_EMAILFIELDS,
  VK_FileExtensions,
  VK_RECORD_NAME,
  STOPWORDS_ENTITY,
  REQUEST_TYPE_ENTITY,
} = BotEntity;

type ShouldKeep = (value: EntityValue, match: FullMatch | undefined) => boolean;

/** Removes values together with their full matches. Entities without remaining values are removed too. */
function filterValues(answer: IBotResponse, entity: string, shouldKeep: ShouldKeep): void {
  const values = answer.entityMatches[entity];
  if (!values) return;
  const matches = answer.fullEntityMatches[entity] ?? [];
  const keptIndexes = values.flatMap((value, index) => (shouldKeep(value, matches[index]) ? [index] : []));
  if (keptIndexes.length === values.length) return;
  answer.entityMatches[entity] = values.filter((_, index) => keptIndexes.includes(index));
  answer.fullEntityMatches[entity] = matches.filter((_, index) => keptIndexes.includes(index));
  if (keptIndexes.length === 0) removeEntity(answer, entity);
}

function removeEntity(answer: IBotResponse, entity: string): void {
  delete answer.entityMatches[entity];
  delete answer.fullEntityMatches[entity];
}

export function removeSpecificValueFromResponse(value: EntityValue, answer: IBotResponse): void {
  for (const entity of Object.keys(answer.entityMatches)) filterValues(answer, entity, (other) => other !== value);
}

export function removeSpecificEntityFromResponseWithBeginOffset(
  entity: string,
  value: unknown,
  answer: IBotResponse,
  beginOffset: number | undefined,
): void {
  if (value === undefined || beginOffset === undefined) return;
  filterValues(answer, entity, (other, match) => other !== value || match?.beginOffset !== beginOffset);
}

/** Removes entities that begin at the same word as an email entity, because that word can't mean anything else. */
export function removeEntityMatchingEmailEntity(
  answer: IBotResponse,
  emails: readonly FullMatch[],
  ...otherMatches: readonly (readonly FullMatch[])[]
): void {
  for (const email of emails) {
    for (const { entityName, value, beginOffset } of otherMatches.flat()) {
      if (beginOffset !== email.beginOffset) continue;
      removeSpecificEntityFromResponseWithBeginOffset(entityName, value, answer, beginOffset);
    }
  }
}

/** Returns the position of a file's name: the text in quotes, or the word that ends with the extension. */
function findFileName(query: string, extension: FullMatch): readonly [from: number, to: number] {
  const end = Math.max(extension.endOffset, extension.beginOffset + 1);
  const quoted = /["“']([^"”']*)$/.exec(query.slice(0, end));
  if (quoted && /["”']/.test(query.slice(end, end + 1))) return [quoted.index, end + 1];
  return [query.lastIndexOf(' ', extension.beginOffset - 1) + 1, end];
}

/** Removes entities inside the name of a file, because the user doesn't mean them. */
export function removeEntityWithFileExtension(answer: IBotResponse): void {
  const isAboutFile = (answer.fullEntityMatches[VK_EMAILFIELDS] ?? []).some(({ value }) => value === 'Attachment');
  const extension = answer.fullEntityMatches[VK_FileExtensions]?.[0];
  if (!isAboutFile || !extension) return;
  const [from, to] = findFileName(answer.query, extension);
  for (const entity of Object.keys(answer.entityMatches)) {
    filterValues(answer, entity, (_, match) => !match || match.beginOffset < from || match.beginOffset > to);
  }
  removeEntity(answer, VK_FileExtensions);
}

/** Removes all other object types from the answer, and their names from the utterance. */
export function cleanOtherObjectEntityFromResponse(
  keptObject: EntityValue,
  answer: IBotResponse,
  skippedEntities: readonly string[] = [],
): void {
  const objectEntities = [
    VK_STANDARD_OBJECT_ENTITY,
    VK_CUSTOM_OBJECT_ENTITY,
    VK_STANDARD_CHILD,
    VK_CUSTOM_CHILD,
    VK_COMMUNICATION,
  ];
  const entities = constructBotEntities(answer, true);
  for (const entity of objectEntities) {
    if (skippedEntities.includes(entity)) continue;
    for (const value of [...(answer.entityMatches[entity] ?? [])]) {
      if (value === keptObject) continue;
      const words = getCustomEntityOS(entity, value, entities);
      // Also removes the ending of a plural.
      answer.query = answer.query
        .toLowerCase()
        .replace(new RegExp(`${escapePattern(words)}[\\p{L}\\p{N}_]*`, 'iu'), '');
      filterValues(answer, entity, (other) => other !== value);
    }
  }
}

/** Removes entities that share words with a value. */
export function removeValueFromConflictingEntity(
  value: string,
  entities: BotEntities,
  map: BotEntityMap | undefined,
  skippedEntity?: string,
): void {
  const text = collapse(value);
  for (const entity of namesOf(entities)) {
    const values = entities[entity];
    if (entity === skippedEntity || !Array.isArray(values)) continue;
    const kept = values.filter((entityValue) => {
      const words = collapsedOriginalString(entity, entityValue, map, entities);
      const [shorter, longer] = words.length < text.length ? [words, text] : [text, words];
      return !shorter || !hasWholeWords(longer, shorter);
    });
    if (kept.length > 0) entities[entity] = kept;
    else {
      delete entities[entity];
      if (entity === VK_COMMUNICATION) delete entities[VK_STANDARD_OBJECT_ENTITY];
    }
  }
}

/** Removes entities whose words are in `text`. They only describe the record in whose context the user asks. */
export function removeEntitiesInContextRequest(entities: BotEntities, text: string, map?: BotEntityMap): void {
  for (const entity of namesOf(entities)) {
    const values = entities[entity];
    if (entity === STOPWORDS_ENTITY || entity === REQUEST_TYPE_ENTITY || !Array.isArray(values)) continue;
    const kept = values.filter((value) => !text.includes(collapsedOriginalString(entity, value, map, entities)));
    if (kept.length > 0) entities[entity] = kept;
    else delete entities[entity];
  }
}

const overlap = (one: FullMatch, other: FullMatch) =>
  one.beginOffset < other.endOffset && other.beginOffset < one.endOffset;

/** Removes matches from `others` that overlap with one in `kept`. */
export function removeConflictingEntities(
  answer: IBotResponse,
  kept: readonly FullMatch[],
  others: readonly FullMatch[],
): void {
  for (const { entityName, value, beginOffset, ...other } of others) {
    const isConflicting = kept.some((match) => overlap(match, { entityName, value, beginOffset, ...other }));
    if (isConflicting) removeSpecificEntityFromResponseWithBeginOffset(entityName, value, answer, beginOffset);
  }
}

/** Removes object types that are part of a name: "Task Force Ltd" isn't a task. */
export function removeUnintentedEntities(answer: IBotResponse): void {
  const entities = constructBotEntities(answer, true);
  const names = matchesOf(entities, VK_RECORD_NAME);
  for (const other of [VK_STANDARD_OBJECT_ENTITY, VK_CUSTOM_OBJECT_ENTITY, VK_STANDARD_CHILD, VK_CUSTOM_CHILD]) {
    removeConflictingEntities(answer, names, matchesOf(entities, other));
  }
  const standard = answer.fullEntityMatches[VK_STANDARD_OBJECT_ENTITY] ?? [];
  removeConflictingEntities(answer, standard, matchesOf(entities, VK_CUSTOM_OBJECT_ENTITY));
}
