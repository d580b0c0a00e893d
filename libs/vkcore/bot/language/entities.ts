import { isObject } from '../../runtime/isObject.ts';
import type { BotEntities, EntityValue, FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { type BotEntityMap, getSystemEntityValueSetMapping, isSystemEntity } from './entityMap.ts';
import { collapse, singularOf } from './phrases.ts';

const { DATE_ENTITY, DURATION_ENTITY, STOPWORDS_ENTITY } = BotEntity;

export const placeEntities: readonly string[] = [BotEntity.CITY_ENTITY, BotEntity.COUNTY_ENTITY];

const normalize = (text: unknown): string => (typeof text === 'string' ? text.trim().toLowerCase() : '');

/**
 * Returns the entities in an answer, with stopwords as the user wrote them. Changes to them change the answer, unless
 * `isCopy` is true.
 */
export function constructBotEntities(answer: IBotResponse | undefined, isCopy = false): BotEntities {
  const copyIfNeeded = <Table>(table: Table): Table => (isCopy ? structuredClone(table) : table);
  const fullEntityMatches = copyIfNeeded(answer?.fullEntityMatches ?? {});
  const entities: BotEntities = Object.assign(copyIfNeeded(answer?.entityMatches ?? {}), { fullEntityMatches });
  const words = (fullEntityMatches[STOPWORDS_ENTITY] ?? []).map(({ originalString }) => normalize(originalString));
  if (words.length > 0) entities[STOPWORDS_ENTITY] = words.filter(Boolean);
  return entities;
}

/** Empty for entities that weren't found. */
export function valuesOf(entities: BotEntities, ...names: readonly string[]): readonly EntityValue[] {
  return names.flatMap((name) => {
    const values = entities[name];
    return Array.isArray(values) ? values : [];
  });
}

export const textsOf = (entities: BotEntities, ...names: readonly string[]): readonly string[] =>
  valuesOf(entities, ...names).filter((value) => typeof value === 'string');

export const matchesOf = (entities: BotEntities, ...names: readonly string[]): readonly FullMatch[] =>
  names.flatMap((name) => entities.fullEntityMatches[name] ?? []);

/** Returns the names of all entities that were found. */
export const namesOf = (entities: BotEntities): readonly string[] =>
  Object.keys(entities).filter((name) => name !== 'fullEntityMatches');

/** Returns the user's words (the "original string") for a value of a system entity, such as a date. */
export function getSystemEntityOS(value: unknown, entity: string, map?: BotEntityMap): string {
  if (!isObject(value)) return '';
  const words = normalize(value.originalString);
  if (words || !map) return words;
  const member = getSystemEntityValueSetMapping(map, entity).at(-1);
  return member === undefined ? '' : String(value[member] ?? '');
}

/** Returns the user's words for a value. Without `entities`, returns the usual words for it from the entity map. */
export function getCustomEntityOS(
  entity: string,
  value: EntityValue,
  entities?: BotEntities,
  utterance?: string,
  map?: BotEntityMap,
): string {
  const text = typeof value === 'string' ? value : '';
  if (entities) {
    const match = matchesOf(entities, entity).find(
      ({ primaryLanguageValue, originalString }) => primaryLanguageValue === value && normalize(originalString),
    );
    return match ? normalize(match.originalString) : text;
  }
  const usualWord = map?.entityResourceMapping?.[text];
  if (usualWord) return usualWord;
  const synonyms = map?.entitySynonyms?.[text];
  if (!utterance) return text;
  if (synonyms) return synonyms.map((word) => word.toLowerCase()).find((word) => utterance.includes(word)) ?? text;
  return utterance.includes(text) ? text : singularOf(text);
}

function originalStringOf(
  entity: string,
  value: EntityValue,
  map: BotEntityMap | undefined,
  entities: BotEntities,
): string {
  return isSystemEntity(entity, map) || typeof value !== 'string'
    ? getSystemEntityOS(value, entity, map)
    : getCustomEntityOS(entity, value, entities);
}

export function extractOriginalStrings(
  entity: string,
  values: EntityValue | readonly EntityValue[] | undefined,
  map: BotEntityMap | undefined,
  entities: BotEntities,
): readonly string[] {
  if (values === undefined) return [];
  if (typeof values === 'string') return [values];
  const isList = (value: typeof values): value is readonly EntityValue[] => Array.isArray(value);
  if (!isList(values)) return [getSystemEntityOS(values, entity, map)];
  return values.flatMap((value) => {
    const rangeTexts = isObject(value) ? [value.startOriginalString, value.endOriginalString] : [];
    const isRange = rangeTexts.length > 0 && rangeTexts.every((end) => end !== undefined);
    return isRange ? rangeTexts.map(normalize).filter(Boolean) : [originalStringOf(entity, value, map, entities)];
  });
}

/** Returns the values of two entities in the order in which the user says them. */
export function reorderEntityValues(
  entities: BotEntities | undefined,
  utterance: string | undefined,
  first: string,
  second: string,
): { readonly entity: string; readonly value: EntityValue }[] {
  if (!entities) return [];
  const getValues = (entity: string) => valuesOf(entities, entity).map((value) => ({ entity, value }));
  const [firstValues, secondValues] = [getValues(first), getValues(second)];
  if (!utterance) return [...firstValues, ...secondValues];
  const positionOf = ({ entity, value }: { entity: string; value: EntityValue }) =>
    utterance.toLowerCase().indexOf(getCustomEntityOS(entity, value, entities));
  const merged: typeof firstValues = [];
  for (const firstValue of firstValues) {
    let secondValue = secondValues[0];
    while (
      secondValue &&
      positionOf(secondValue) >= 0 &&
      positionOf(firstValue) >= 0 &&
      positionOf(secondValue) <= positionOf(firstValue)
    ) {
      merged.push(secondValue);
      secondValues.shift();
      secondValue = secondValues[0];
    }
    merged.push(firstValue);
  }
  return [...merged, ...secondValues];
}

export const collapsedOriginalString = (...args: Parameters<typeof originalStringOf>): string =>
  collapse(originalStringOf(...args));

export const isWithin = ({ beginOffset, endOffset }: FullMatch, ranges: readonly FullMatch[]): boolean =>
  ranges.some((range) => beginOffset >= range.beginOffset && endOffset <= range.endOffset);

/** Returns the entities whose matches meet a condition, such as those in a part of the utterance. */
export function selectEntities(entities: BotEntities, isSelected: (match: FullMatch) => boolean): BotEntities {
  const selection: BotEntities = { fullEntityMatches: {} };
  for (const entity of namesOf(entities)) {
    const matches = matchesOf(entities, entity);
    const isKept = (match: FullMatch | undefined) => match === undefined || isSelected(match);
    const values = valuesOf(entities, entity).filter((_, index) => isKept(matches[index]));
    if (values.length === 0) continue;
    selection[entity] = values;
    selection.fullEntityMatches[entity] = matches.filter(isKept);
  }
  return selection;
}

/** Returns the entities without days and periods. */
export const withoutDays = (entities: BotEntities): BotEntities =>
  selectEntities(entities, ({ entityName }) => entityName !== DATE_ENTITY && entityName !== DURATION_ENTITY);

/**
 * Replaces days by the last ones with these names. The service knows both: after "what did I do on Monday", "and
 * Tuesday" is over.
 */
export function toLastDays(values: BotEntities): BotEntities {
  const toLast = (value: EntityValue) =>
    isObject(value) && isObject(value.past) ? { ...value, ...value.past } : value;
  const names = [DATE_ENTITY, DURATION_ENTITY].filter((name) => values[name]);
  return { ...values, ...Object.fromEntries(names.map((name) => [name, valuesOf(values, name).map(toLast)])) };
}

/** Returns the words for a time of any day, such as "in the afternoon". */
export const findPartOfDay = (values: BotEntities): string | undefined =>
  matchesOf(values, DURATION_ENTITY).find(({ value }) => isObject(value) && value.repeats === 'day')?.originalString;

/** Returns the values, but those of some entities from a correction. */
export function replaceEntities(values: BotEntities, correction: BotEntities, names: readonly string[]): BotEntities {
  const isReplaced = ({ entityName }: FullMatch) => names.includes(entityName);
  const others = selectEntities(values, (match) => !isReplaced(match));
  const newValues = selectEntities(correction, isReplaced);
  return {
    ...others,
    ...newValues,
    fullEntityMatches: { ...others.fullEntityMatches, ...newValues.fullEntityMatches },
  };
}
