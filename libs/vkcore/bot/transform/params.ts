import { MetadataProvider } from '../../definition/metadataProvider.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { isObject } from '../../runtime/isObject.ts';
import { formatDate } from '../../util/dates.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotEntities, EntityValue } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { getFormattedDateTime } from '../language/dates.ts';
import { getSystemEntityOS, matchesOf, namesOf, valuesOf } from '../language/entities.ts';
import { type BotEntityMap, getEntityMapping, type ParamTemplate } from '../language/entityMap.ts';
import { removePhrases } from '../language/phrases.ts';
import { combineConditions } from './conditions.ts';

const { DATE_ENTITY, TIME_ENTITY, DURATION_ENTITY, NUMBER_ENTITY, VK_OPERATORS, FIELD_VALUE_ENTITY } = BotEntity;

type Values = Readonly<Record<string, unknown>>;

/** Entities that say what the user wants to know, and don't filter the records. */
const entitiesWithoutConditions: readonly string[] = [
  BotEntity.VK_STANDARD_FIELDS,
  BotEntity.VK_CUSTOM_FIELDS,
  BotEntity.VK_RECORD_NAME,
  BotEntity.STOPWORDS_ENTITY,
  'default',
];

/**
 * Returns the operator from words such as "above" right before a value. In "over 50,000 this month", it only applies to
 * the amount, and in "after lunch on Friday" to neither.
 */
export function resolveOperator(
  entities: BotEntities,
  map: BotEntityMap,
  entity: string,
  index: number,
): string | undefined {
  const valueOffset = matchesOf(entities, entity)[index]?.beginOffset ?? 0;
  const others = Object.keys(entities.fullEntityMatches).filter(
    (name) => name !== BotEntity.STOPWORDS_ENTITY && name !== entity,
  );
  const previousMatch = matchesOf(entities, entity, ...others)
    .filter(({ beginOffset }) => beginOffset < valueOffset)
    .sort((one, other) => other.beginOffset - one.beginOffset)[0];
  if (previousMatch?.entityName !== VK_OPERATORS || typeof previousMatch.value !== 'string') return undefined;
  return map.operatorMapping?.[VK_OPERATORS]?.[previousMatch.value] ?? previousMatch.value;
}

/** Returns the operator from words after an amount, as in "100k or more" and "100k+". */
export function readFollowingOperator(text: string): string | undefined {
  if (/^\s*(?:\+|(?:or|and) (?:more|over|above|up|higher|bigger)\b|plus\b)/i.test(text)) return 'gte';
  return /^\s*(?:or|and) (?:less|under|below|lower|smaller)\b/i.test(text) ? 'lte' : undefined;
}

const isoOf = (value: unknown) => (typeof value === 'number' ? new Date(value).toISOString() : undefined);

interface Condition {
  readonly operator: string | undefined;
  readonly value: unknown;
}

/**
 * Creates the condition for a date. A day is a period: "today" lies between two moments. Fields without a time only
 * need the dates.
 */
function createDateCondition(
  value: Values,
  isDateOnly: boolean,
  isElastic: boolean,
  requestedOperator: string | undefined,
): Condition {
  const { startDate = value.date, endDate } = value;
  if (requestedOperator) {
    // "Before Friday" and "since Friday" refer to the beginning of the day, "by Friday" and "after Friday" to its end.
    const isFromBeginning = requestedOperator === 'lt' || requestedOperator === 'gte';
    const moment = isFromBeginning ? startDate : (endDate ?? startDate);
    const day = typeof moment === 'number' ? new Date(moment) : undefined;
    const dateParameter = { processedStart: day?.toISOString(), setOperator: () => undefined };
    const text = isDateOnly
      ? day && formatDate(day)
      : getFormattedDateTime(dateParameter, {}, requestedOperator, { isElastic });
    return { operator: requestedOperator, value: text };
  }
  if (isDateOnly) {
    const days = [startDate, endDate].flatMap((day) => (typeof day === 'number' ? [formatDate(new Date(day))] : []));
    const [first, last] = days;
    return last === undefined || last === first
      ? { operator: 'equals', value: first }
      : { operator: 'between', value: `${first}::${last}` };
  }
  let operator: string | undefined;
  const setOperator = (chosen: string) => {
    operator = chosen;
  };
  const dateParameter = { processedStart: isoOf(startDate), processedEnd: isoOf(endDate), setOperator };
  const text = getFormattedDateTime(dateParameter, {}, undefined, { isElastic });
  return { operator, value: text };
}

function createCondition(
  entity: string,
  value: EntityValue,
  template: ParamTemplate,
  isDateOnly: boolean,
  isElastic: boolean,
  operator: string | undefined,
): Condition {
  if (template.defaultValue !== undefined) return { operator: template.operator, value: template.defaultValue };
  if (isObject(value) && (entity === DATE_ENTITY || entity === DURATION_ENTITY)) {
    return createDateCondition(value, isDateOnly, isElastic, operator);
  }
  if (isObject(value) && entity === NUMBER_ENTITY)
    return { operator: operator ?? template.operator, value: value.number };
  return { operator: template.operator, value: isObject(value) ? getSystemEntityOS(value, entity) : value };
}

/** Returns "from::to" for two numbers in phrases such as "between 50k and 100k". */
function findNumberRange(entities: BotEntities, utterance: string): string | undefined {
  const [first, second] = matchesOf(entities, NUMBER_ENTITY);
  const [from, to] = valuesOf(entities, NUMBER_ENTITY).map((value) =>
    isObject(value) ? Number(value.number) : Number.NaN,
  );
  if (!first || !second || from === undefined || to === undefined) return undefined;
  const before = utterance.slice(0, first.beginOffset);
  const between = utterance.slice(first.endOffset, second.beginOffset);
  const isRange =
    /^\s*(?:(?:up )?to|[-–])\s*$/i.test(between) || (/\bbetween\s*$/i.test(before) && /^\s*and\s*$/i.test(between));
  return isRange ? `${Math.min(from, to)}::${Math.max(from, to)}` : undefined;
}

/** Matches the words before "web" in "leads that aren't from the web" or "all leads except web". */
const negationPattern =
  /(?:\b(?:not|never|except|excluding|without|other than|no longer|(?:have|has|had|did|do|does|is|are|was|were)nt)|n['’]t)(?: (?:for|from|at|in|by|with|the|an?|yet|been|got|actually|ever|marked|as))*\s+$/i;

const MINUTE = 60_000;
const CREATION_DATE = 'CreationDate';
const START_DATE = 'ActivityStartDate';

/** Matches attributes with dates that are never in the future. */
export const pastDatePattern = /^(?:Last|Creation)\w*Date$/;

/**
 * Matches questions such as "did I visit Gerard", "have I met Helen" or "past visits". "Did I book a visit" can be
 * about the future.
 */
const pastQuestion =
  /^(?:(?:and|so|but|ok)[\s,]+)*(?:(?:what |when |who |where )?did (?:i|we)(?: ever| already)? (?!book|plan|schedule|arrange|put|add|create|make|set)|have (?:i|we)(?: ever| already| just)* (?:met|seen|visited|been)\b|what was (?:said|discussed|agreed|decided)\b|(?:what|when|who|where|how)\b.*\b(?:was|happened|went|did)\b.*\blast (?:meeting|visit|appointment|call)\b|(?:(?:show|list|me|my|our|all|the) )*(?:past|previous|last \w+(?: of)?) (?:meetings|visits|appointments)\b)/i;

/**
 * Returns the attributes to which a date applies. "Contacts added in May" and "new deals this week" are about the
 * creation of the records. "Leads to call this week" isn't.
 */
function findDateTemplates(
  value: EntityValue,
  templates: readonly ParamTemplate[],
  utterance: string,
  type: TypeDefinition | undefined,
): readonly ParamTemplate[] {
  const { startDate, date, originalString }: Values = isObject(value) ? value : {};
  const otherWords = typeof originalString === 'string' ? removePhrases(utterance, [originalString]) : utterance;
  const hasBegun = Number(startDate ?? date) <= Date.now();
  // "New meetings today" take place today.
  const isActivity = type?.getAttribute('ActivityFunctionCode') !== undefined;
  // "New Ross customers" aren't new.
  const isNew =
    !isActivity && /\b[Nn]ew (?!\p{Lu})(?:\p{L}+ )?\p{L}+s\b/u.test(otherWords) && !/\bclos/i.test(otherWords);
  const isAboutCreation = isNew || /\b(?:created|added|entered)\b/i.test(otherWords);
  if (hasBegun && isAboutCreation && type?.getAttribute(CREATION_DATE)) return [{ attribute: CREATION_DATE }];
  // Nothing says when a customer has bought something.
  if (/\b(?:sell|sold|buy|bought|order|ordered)\b/i.test(otherWords))
    return templates.filter(({ attribute }) => !pastDatePattern.test(attribute));
  const isPlan = !hasBegun || /s to \p{L}/iu.test(otherWords);
  if (!isPlan) return templates;
  return templates.filter(
    ({ attribute }) => attribute !== CREATION_DATE && (hasBegun || !pastDatePattern.test(attribute)),
  );
}

function includesNow(period: EntityValue): boolean {
  const { startDate, endDate }: Values = isObject(period) ? period : {};
  return Number(startDate) <= Date.now() && Number(endDate) >= Date.now();
}

/** Leaves out what is over in "what's left today", and what is still to come in "who did I see today". */
function limitToNow(period: EntityValue, utterance: string): EntityValue {
  if (!isObject(period) || !includesNow(period)) return period;
  if (/\b(?:left|remaining|rest of)\b/i.test(utterance)) return { ...period, startDate: Date.now() };
  return /\bdid (?:i|we) (?:see|visit|meet|do|talk|speak|call|ring|phone)\b/i.test(utterance)
    ? { ...period, endDate: Date.now() }
    : period;
}

/**
 * Limits a day to the hours in "after 3pm" or "before noon". With `isExact`, also finds the beginning of "my 3
 * o'clock". Returns the same object if the utterance has no such limit.
 */
function limitHours(entities: BotEntities, map: BotEntityMap, day: Values, isExact = false): Values {
  if (typeof day.startDate !== 'number') return day;
  let limitedDay = day;
  for (const [index, time] of valuesOf(entities, TIME_ENTITY).entries()) {
    const operator = resolveOperator(entities, map, TIME_ENTITY, index);
    if ((!operator && !isExact) || !isObject(time) || typeof time.date !== 'number') continue;
    const clock = new Date(time.date);
    const limit = new Date(day.startDate).setHours(clock.getHours(), clock.getMinutes(), 0, 0);
    if (!operator) return { ...day, startDate: limit, endDate: limit + MINUTE - 1 };
    const newLimit = operator.startsWith('g')
      ? { startDate: limit }
      : { endDate: operator === 'lt' ? limit - 1 : limit };
    limitedDay = { ...limitedDay, ...newLimit };
  }
  return limitedDay;
}

/**
 * Returns the conditions for appointments that take place at a time, as in "am I free on Friday at 2" or "from 9 to
 * 12". Undefined without such a time.
 */
function readClock(
  entities: BotEntities,
  map: BotEntityMap,
  day: Values,
  isElastic: boolean,
): readonly BotQueryParam[] | undefined {
  const moments = valuesOf(entities, TIME_ENTITY).flatMap((time, index) => {
    if (typeof day.startDate !== 'number' || !isObject(time) || typeof time.date !== 'number') return [];
    if (resolveOperator(entities, map, TIME_ENTITY, index)) return [];
    const clock = new Date(time.date);
    return [new Date(day.startDate).setHours(clock.getHours(), clock.getMinutes(), 0, 0)];
  });
  const [first, last = first] = moments;
  if (first === undefined || last === undefined) return undefined;
  const param = (attribute: string, operator: string, startDate: number) =>
    new BotQueryParam(attribute, operator, createDateCondition({ startDate }, false, isElastic, operator).value);
  return [param(START_DATE, last > first ? 'lt' : 'lte', last), param('ActivityEndDate', 'gt', first)];
}

/** Adds today to times without a day, as in "appointments after 3pm". */
function addToday(entities: BotEntities, map: BotEntityMap, isExact: boolean): BotEntities {
  if (valuesOf(entities, DATE_ENTITY, DURATION_ENTITY).length > 0) return entities;
  const today = { startDate: new Date().setHours(0, 0, 0, 0), endDate: new Date().setHours(23, 59, 59, 999) };
  return limitHours(entities, map, today, isExact) === today ? entities : { ...entities, [DATE_ENTITY]: [today] };
}

/**
 * Matches the text before an alternative, as in "over 50k or closing this week". In "100k or more this month", the
 * month isn't an alternative.
 */
export const alternativePattern =
  /\S\s+or\s+(?!(?:more|less|above|below|higher|lower|up)\s)(?:(?:closing|due|over|under|above|below|after|before|by|since|more|less|than|at|least|worth|in|on|the|with|from|that|are|is)\s+)*$/i;

/** Returns the conditions in the utterance that the requested records must meet. */
export async function readParams(
  spokenEntities: BotEntities,
  request: BotQueryRequest,
  map: BotEntityMap,
): Promise<BotQueryParam[]> {
  const { resource, isElastic } = request;
  if (!resource) return [];
  // "Push my 2 o'clock to 3", "where's my 2 o'clock"
  const hasClock = resource === 'appointments';
  const isExact = request.method === 'UPDATE' && hasClock;
  const entities = addToday(spokenEntities, map, hasClock);
  const type = (await MetadataProvider.getInstance()).findType(resource);
  const alternatives = new Set<BotQueryParam>();
  const textBefore = (entity: string, index: number) =>
    request.utterance.slice(0, matchesOf(entities, entity)[index]?.beginOffset ?? 0);
  const params = valuesOf(entities, FIELD_VALUE_ENTITY).flatMap((value, index) => {
    if (!isObject(value) || typeof value.attribute !== 'string') return [];
    // After a list of leads, the "warm" in "show the warm ones in Dingle" can't filter accounts.
    if (type && !type.getAttribute(value.attribute)) return [];
    const before = textBefore(FIELD_VALUE_ENTITY, index);
    const isNegated = negationPattern.test(before);
    const operator = typeof value.operator === 'string' ? value.operator : 'equals';
    const param = new BotQueryParam(value.attribute, isNegated ? 'notequals' : operator, value.code);
    if (alternativePattern.test(before)) alternatives.add(param);
    return [param];
  });
  const numberRange = findNumberRange(entities, request.utterance);
  for (const entity of namesOf(entities)) {
    const mapping = entitiesWithoutConditions.includes(entity) ? undefined : getEntityMapping(entity, resource, map);
    if (entity === NUMBER_ENTITY && numberRange) {
      const { attribute } = mapping?.params?.[0] ?? {};
      if (attribute) params.push(new BotQueryParam(attribute, 'between', numberRange));
      continue;
    }
    const isDate = entity === DATE_ENTITY || entity === DURATION_ENTITY;
    for (const [index, value] of (mapping || isDate ? valuesOf(entities, entity) : []).entries()) {
      const end = entity === NUMBER_ENTITY ? matchesOf(entities, entity)[index]?.endOffset : undefined;
      const spokenOperator =
        resolveOperator(entities, map, entity, index) ??
        (end === undefined ? undefined : readFollowingOperator(request.utterance.slice(end)));
      // Ignores the amount after a misspelled comparison, as in "smaler than 20k".
      if (end !== undefined && !spokenOperator && /\bthan\s+$/i.test(textBefore(entity, index))) continue;
      // "Accounts I haven't visited since May" were last visited before May.
      const isNegated =
        isDate &&
        /\b(?:not|never|no contact|(?:have|has|did|do|is|are|was|were)nt)\b|n['’]t\b/i.test(request.utterance);
      // "Before the end of January" includes its last day.
      const isLastDay = isObject(value) && /^(?:the )?(?:end|last day) of\b/i.test(String(value.originalString));
      const writtenOperator = isLastDay && spokenOperator === 'lt' ? 'lte' : spokenOperator;
      const operator = isNegated && writtenOperator === 'gte' ? 'lt' : writtenOperator;
      const valueParams = typeof value === 'string' ? mapping?.values?.[value]?.params : undefined;
      const templates = [...(mapping?.params ?? []), ...(valueParams ?? [])];
      for (const template of isDate ? findDateTemplates(value, templates, request.utterance, type) : templates) {
        // Nothing says when a deal was moved, so "deals that haven't moved since October" can't be limited.
        if (isNegated && writtenOperator === 'gte' && !pastDatePattern.test(template.attribute)) continue;
        const isDateOnly = type?.getAttribute(template.attribute)?.type === 'date';
        // Due dates have no time, so "tasks after 3pm" can't be limited.
        if (isDate && isDateOnly && entities !== spokenEntities) continue;
        const hasHours = entity === DATE_ENTITY && !isDateOnly && isObject(value);
        const clock =
          hasHours && hasClock && !isExact && isObject(value) ? readClock(entities, map, value, isElastic) : undefined;
        if (clock) {
          params.push(...clock);
          continue;
        }
        const period = isDateOnly ? value : limitToNow(value, request.utterance);
        const limitedValue = hasHours && isObject(period) ? limitHours(entities, map, period, isExact) : period;
        // Accounts that weren't visited this month were last visited before it.
        const isBefore = isNegated && !operator && pastDatePattern.test(template.attribute) && includesNow(value);
        const condition = createCondition(
          entity,
          limitedValue,
          template,
          isDateOnly,
          isElastic,
          isBefore ? 'lt' : operator,
        );
        if (condition.value === undefined || condition.value === '') continue;
        const param = new BotQueryParam(template.attribute, condition.operator, condition.value);
        if (alternativePattern.test(textBefore(entity, index))) alternatives.add(param);
        params.push(param);
      }
    }
  }
  const [dateTemplate] = getEntityMapping(DATE_ENTITY, resource, map)?.params ?? [];
  const hasDate = valuesOf(entities, DATE_ENTITY, DURATION_ENTITY).length > 0;
  if (dateTemplate?.attribute === START_DATE && !hasDate && pastQuestion.test(request.utterance.trim())) {
    params.push(new BotQueryParam(START_DATE, 'lte', '[$sysdatetime]'));
  }
  // Searches can only join alternatives for the same attribute. The answer says that it ignores the others.
  const firstParams = params.filter((param) => !alternatives.has(param));
  const hasFirst = firstParams.length > 0 || valuesOf(entities, BotEntity.VK_RECORD_NAME).length > 0;
  return combineConditions(
    params.filter((param) => !hasFirst || !alternatives.has(param) || firstParams.some(({ id }) => id === param.id)),
    alternatives,
  );
}
