import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { isObject } from '../../runtime/isObject.ts';
import { formatDate } from '../../util/dates.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotEntities, EntityValue, FullMatch } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { getFormattedDateTime } from '../language/dates.ts';
import { getSystemEntityOS, matchesOf, namesOf, valuesOf } from '../language/entities.ts';
import { type BotEntityMap, type EntityMapping, getEntityMapping, type ParamTemplate } from '../language/entityMap.ts';
import { matchLOVValue } from '../language/lovs.ts';
import { search } from '../request/queries.ts';
import { resolveAttribute } from './attributes.ts';
import { addAlternatives, joinParams } from './joinParams.ts';

const { DATE_ENTITY, DURATION_ENTITY, NUMBER_ENTITY, VK_OPERATORS, LIST_VALUE_ENTITY, APPOINTMENT_NEXT_CURR_ENTITY } =
  BotEntity;

/** Entities that select no records by themselves. */
export const entitiesWithoutConditions: readonly string[] = [
  BotEntity.VK_STANDARD_OBJECT_ENTITY,
  BotEntity.VK_CUSTOM_OBJECT_ENTITY,
  BotEntity.VK_STANDARD_CHILD,
  BotEntity.VK_CUSTOM_CHILD,
  BotEntity.VK_STANDARD_FIELDS,
  BotEntity.VK_CUSTOM_FIELDS,
  BotEntity.VK_EMAILFIELDS,
  BotEntity.VK_RECORD_NAME,
  BotEntity.VK_PRONOUNS,
  BotEntity.VK_FOLLOWUP,
  BotEntity.VK_OPERATORS,
  BotEntity.REQUEST_TYPE_ENTITY,
  BotEntity.STANDALONE_QUERY_ENTITY,
  BotEntity.STOPWORDS_ENTITY,
  BotEntity.ORDINAL_ENTITY,
  BotEntity.TEXT_ENTITY,
  BotEntity.MAIL_SUBJECT_ENTITY,
  BotEntity.NEW_VALUE_ENTITY,
  BotEntity.NOTHING_ENTITY,
  BotEntity.YES_NO_ENTITY,
  BotEntity.PHONE_NUMBER_ENTITY,
  BotEntity.EMAIL_ENTITY,
  BotEntity.SHIFT_ENTITY,
  BotEntity.COUNT_ENTITY,
];

/** Returns operators, and the values that they can limit, in the order of the sentence. */
const limitsIn = (entities: BotEntities): readonly FullMatch[] =>
  matchesOf(entities, VK_OPERATORS, DATE_ENTITY, DURATION_ENTITY, NUMBER_ENTITY).toSorted(
    (one, other) => one.beginOffset - other.beginOffset,
  );

/** Returns the user's words for operators without a value. */
const findUnusedOperators = (entities: BotEntities): readonly string[] =>
  limitsIn(entities)
    .filter(({ entityName }, at, limits) => {
      const next = limits[at + 1]?.entityName ?? VK_OPERATORS;
      return entityName === VK_OPERATORS && next === VK_OPERATORS;
    })
    .map(({ originalString }) => originalString.trim());

/**
 * Returns the operator from words such as "above" right before a value. In "over 50,000 this month", it only applies to
 * the amount.
 */
export function resolveOperator(
  entities: BotEntities,
  map: BotEntityMap,
  entity: string,
  index: number,
): string | undefined {
  const limits = limitsIn(entities);
  const match = matchesOf(entities, entity)[index];
  const previousMatch = match && limits[limits.indexOf(match) - 1];
  if (previousMatch?.entityName !== VK_OPERATORS || typeof previousMatch.value !== 'string') return undefined;
  return map.operatorMapping?.[VK_OPERATORS]?.[previousMatch.value] ?? previousMatch.value;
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
  value: Readonly<Record<string, unknown>>,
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

/** Returns the operator for each end of a range without operators, as in "between 50k and 100k". */
function findRangeOperator(entities: BotEntities, map: BotEntityMap, index: number): string | undefined {
  const numbers = valuesOf(entities, NUMBER_ENTITY).map((value) => (isObject(value) ? Number(value.number) : 0));
  const isRange = numbers.length === 2 && !numbers.some((_, at) => resolveOperator(entities, map, NUMBER_ENTITY, at));
  if (!isRange) return undefined;
  return numbers[index] === Math.min(...numbers) ? 'gte' : 'lte';
}

type Target = Pick<BotQueryRequest, 'resource' | 'isElastic'> & {
  /** True if the values are for a record, and not for a search. */
  readonly isNew?: boolean;
};

/**
 * Returns the conditions for a value from a list. The map can contain alternatives for its field. Undefined if records
 * of this type have no such field.
 */
async function readListValue(
  { value, field = '' }: FullMatch,
  { resource = '', isNew = false }: Target,
  map: BotEntityMap,
) {
  const attribute = await resolveAttribute(field, resource, map);
  // All records of this type have the value, so they need no field for it.
  if (getEntityMapping(LIST_VALUE_ENTITY, resource, map)?.values?.[String(value)]) return [];
  if (!attribute) return undefined;
  const hasList = (await MetadataProvider.getInstance()).findType(resource)?.getAttribute(attribute)?.lov;
  const code = hasList ? await matchLOVValue(resource, String(value), attribute) : value;
  if (code === undefined) return undefined;
  const others = getEntityMapping(LIST_VALUE_ENTITY, resource, map)?.values?.[field]?.params ?? [];
  // "Managers" are also plant managers.
  const isPart = !hasList && !isNew;
  const words = others.length > 0 || isPart ? String(value) : undefined;
  return [
    new BotQueryParam(attribute, isPart ? 'contains' : 'equals', code, 0, 'and', words),
    ...others.map((other) => new BotQueryParam(other.attribute, other.operator, value, 0, 'or')),
  ];
}

/** Returns the mapping of an entity. Amounts can name their own field, as in "with a probability over 75". */
async function findMapping(
  entities: BotEntities,
  entity: string,
  index: number,
  resource: string,
  map: BotEntityMap,
): Promise<EntityMapping | undefined> {
  const field = entity === NUMBER_ENTITY ? matchesOf(entities, entity)[index]?.field : undefined;
  if (!field) return getEntityMapping(entity, resource, map);
  const attribute = await resolveAttribute(field, resource, map);
  return attribute ? { params: [{ attribute }] } : undefined;
}

/** Maximum number of accounts in a condition for other records. */
const MAX_ACCOUNTS = 200;

/** Returns the keys of the accounts that meet a condition. Undefined if there are too many. */
async function findAccounts(attribute: string, operator: string | undefined, value: unknown) {
  const params = [new BotQueryParam(attribute, operator, value)];
  const { rows, hasMore } = await search({ resource: 'accounts', params, limit: MAX_ACCOUNTS });
  // No record has the key 0.
  return hasMore ? undefined : [0, ...rows.map((row) => row.getPrimaryKeyValue())].join(',');
}

export interface Conditions {
  readonly params: readonly BotQueryParam[];
  /** The user's words for conditions that this type doesn't support. */
  readonly unusableWords: readonly string[];
}

/** Returns the conditions for a value. Undefined if there are too many accounts that meet it. */
async function readValue(
  entities: BotEntities,
  entity: string,
  index: number,
  { resource = '', isElastic }: Target,
  map: BotEntityMap,
  mapping: EntityMapping,
): Promise<readonly BotQueryParam[] | undefined> {
  const type = (await MetadataProvider.getInstance()).findType(resource);
  const value = valuesOf(entities, entity)[index] ?? '';
  const operator =
    resolveOperator(entities, map, entity, index) ??
    (entity === NUMBER_ENTITY ? findRangeOperator(entities, map, index) : undefined);
  const valueParams = typeof value === 'string' ? mapping.values?.[value]?.params : undefined;
  const params: BotQueryParam[] = [];
  for (const template of [...(mapping.params ?? []), ...(valueParams ?? [])]) {
    const isDateOnly = type?.getAttribute(template.attribute)?.type === 'date';
    const condition = createCondition(entity, value, template, isDateOnly, isElastic, operator);
    if (condition.value === undefined || condition.value === '') continue;
    const conjunction = template.isAlternative ? 'or' : 'and';
    if (template.ofAccount) {
      const accounts = await findAccounts(template.ofAccount, template.operator, condition.value);
      if (!accounts) return undefined;
      params.push(new BotQueryParam(template.attribute, 'in', accounts, 0, conjunction, String(value)));
      continue;
    }
    // "My 10 o'clock" begins then, but "what's on at 10" can have begun before.
    const isStart = isObject(value) && value.isStart === true;
    if (template.endAttribute && condition.operator === 'between' && !isStart) {
      const [from, to] = String(condition.value).split('::');
      params.push(new BotQueryParam(template.endAttribute, 'gt', from));
      params.push(new BotQueryParam(template.attribute, 'lte', to));
      continue;
    }
    // The answer names a county like the user does. The words of several alternatives come with the last one.
    const words = template.operator === 'contains' && mapping.params?.length === 1 ? String(value) : undefined;
    params.push(new BotQueryParam(template.attribute, condition.operator, condition.value, 0, conjunction, words));
  }
  return params;
}

/**
 * Returns the conditions that the user sets for records of the requested type. Each word that says something about them
 * becomes a condition, or is unusable.
 */
export async function readConditions(entities: BotEntities, target: Target, map: BotEntityMap): Promise<Conditions> {
  const { resource } = target;
  if (!resource) return { params: [], unusableWords: [] };
  let params: readonly BotQueryParam[] = [];
  /** Conditions that follow from a word such as "next". */
  let orderParams: readonly BotQueryParam[] = [];
  const unusableWords = [...findUnusedOperators(entities)];
  for (const entity of namesOf(entities)) {
    if (entitiesWithoutConditions.includes(entity)) continue;
    const matches = matchesOf(entities, entity);
    for (const index of valuesOf(entities, entity).keys()) {
      const match = matches[index];
      const mapping = await findMapping(entities, entity, index, resource, map);
      const added =
        entity === LIST_VALUE_ENTITY
          ? match && (await readListValue(match, target, map))
          : mapping && (await readValue(entities, entity, index, target, map, mapping));
      if (added && entity === APPOINTMENT_NEXT_CURR_ENTITY) orderParams = added;
      else {
        const joined = added && (match?.isAlternative ? addAlternatives : joinParams)(params, added);
        if (joined) params = joined;
        else unusableWords.push(match?.originalString.trim() ?? '');
      }
    }
  }
  // "Tomorrow's next visit" is after tomorrow's start, not now.
  const others = orderParams.filter(({ id }) => !params.some((param) => param.id === id));
  return { params: [...others, ...params], unusableWords };
}
