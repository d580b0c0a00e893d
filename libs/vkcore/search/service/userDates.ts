import dayjs, { type ManipulateType } from 'dayjs';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { CoreDateFormatter } from '../../util/coreDateFormatter.ts';
import { toInstant } from '../../util/dates.ts';
import type { RecordValues } from '../../util/values.ts';
import { type Criterion, isGroup } from '../query/criteria.ts';
import { FieldMapping } from './fieldMapping.ts';

/** Beginning of a day, month or year relative to the current one, such as "now/M-1M". */
const relativeDate = /^now\/([dMy])(?:([+-]\d+)([dMy]))?$/;

const formatter = new CoreDateFormatter({ isElastic: true });

/** Returns undefined unless the value is "now" or a relative date. */
function findMoment(value: unknown, now = new Date()): Date | undefined {
  if (value === 'now') return now;
  const [, start, count = '0', unit = 'd'] = relativeDate.exec(String(value)) ?? [];
  if (!start) return undefined;
  return dayjs(now)
    .startOf(start as ManipulateType)
    .add(Number(count), unit as ManipulateType)
    .toDate();
}

/** Converts a relative date to an absolute one, for an attribute of the given type. Returns other values unchanged. */
function resolveDate(value: string, type: string | undefined): string {
  const date = value.startsWith('now/') ? findMoment(value) : undefined;
  if (!date || !(type === 'date' || type === 'datetime')) return value;
  return type === 'date' ? formatter.formatDate(date) : formatter.formatDateTime(date);
}

/**
 * Replaces relative dates in the body of a search, such as those of saved searches. Otherwise, days and months would
 * begin in the server's time zone, not the user's. Stored responses are found by the original body, on later days too.
 */
export async function resolveRelativeDates(body: object, resource: string | undefined): Promise<object> {
  if (!resource || !JSON.stringify(body).includes('"now/')) return body;
  const [fields, provider] = await Promise.all([FieldMapping.of(resource), MetadataProvider.getInstance()]);
  const attributes = provider.findType(resource)?.attributes;
  const resolve = (value: unknown, field: unknown): unknown => {
    if (typeof value === 'string') {
      return resolveDate(value, attributes?.get(fields?.attributeOf(String(field)) ?? '')?.type.toLowerCase());
    }
    if (Array.isArray(value)) return value.map((each) => resolve(each, field));
    if (!isObject(value)) return value;
    return resolveAll(value, value.attribute ?? field);
  };
  const resolveAll = (values: object, field?: unknown) =>
    Object.fromEntries(Object.entries(values).map(([name, value]) => [name, resolve(value, field)]));
  return resolveAll(body);
}

/** Condition on a date or time. */
interface Limit {
  /** Member of the criterion that contains the limit. */
  readonly member: string;
  readonly attribute: string;
  readonly comparison: Comparison;
  readonly moment: number;
}

const comparisons = {
  '<': (time: number, limit: number) => time < limit,
  '<=': (time: number, limit: number) => time <= limit,
  '>': (time: number, limit: number) => time > limit,
  '>=': (time: number, limit: number) => time >= limit,
} as const;

type Comparison = keyof typeof comparisons;

const activityTimes = ['ActivityStartDate', 'ActivityEndDate'] as const;

/** Members of a criterion that contain a limit, by operator. */
const limitMembers: Readonly<Record<string, Readonly<Record<string, Comparison>>>> = {
  $lt: { value: '<' },
  $le: { value: '<=' },
  $gt: { value: '>' },
  $ge: { value: '>=' },
  $wi: { value1: '>=', value2: '<' },
};

const instant = /^\d{4}-\d\d-\d\dT[\d:.]+(?:Z|[+-]\d\d:?\d\d)$/;

/** Returns the same local time in UTC. */
const toFloating = (moment: number) => moment - new Date(moment).getTimezoneOffset() * 60_000;

/** Returns the limits that a criterion sets for an attribute. Omits those that aren't times. */
const findLimits = (criterion: Readonly<Record<string, unknown>>, attribute: string, now?: Date): readonly Limit[] =>
  Object.entries(limitMembers[String(criterion.op)] ?? {}).flatMap(([member, comparison]) => {
    const value = criterion[member];
    const moment = instant.test(String(value)) ? toInstant(value) : findMoment(value, now)?.getTime();
    return moment === undefined || Number.isNaN(moment) ? [] : [{ member, attribute, comparison, moment }];
  });

/** Returns undefined if the record has no such time. */
function isWithin(record: RecordValues, { attribute, comparison, moment }: Limit): boolean | undefined {
  const [start, end] = activityTimes.map((name) => String(record[name] ?? ''));
  const isWholeDay = start?.slice(10, 19) === 'T00:00:00' && end?.slice(10, 19) === 'T23:59:59';
  const isFloating = isWholeDay && activityTimes.some((name) => name === attribute);
  const time = toInstant(record[attribute]);
  return Number.isNaN(time) ? undefined : comparisons[comparison](time, isFloating ? toFloating(moment) : moment);
}

/** The test returns undefined if the record lacks a value, which lists may leave out. */
type DateTest = (record: RecordValues, now: Date) => boolean | undefined;

/**
 * Returns a test for records that meet a condition on a time, which can be relative to now. If the condition is a
 * choice, each alternative must be such a condition, or that a value is missing. Undefined for other conditions.
 */
export function createDateTest(criterion: Criterion, fields: FieldMapping): DateTest | undefined {
  if (isGroup(criterion)) {
    const tests = criterion.criteria.map((each) => createDateTest(each, fields) ?? createMissingTest(each, fields));
    const areKnown = criterion.op === '$or' && tests.every((test) => test !== undefined);
    if (!areKnown) return undefined;
    return (record, now) => {
      const results = tests.map((test) => test?.(record, now));
      return results.includes(true) || (results.includes(undefined) ? undefined : false);
    };
  }
  const attribute = fields.attributeOf(criterion.attribute);
  if (!attribute) return undefined;
  const members = Object.keys(limitMembers[String(criterion.op)] ?? {});
  const find = (now?: Date) => findLimits({ ...criterion }, attribute, now);
  if (members.length === 0 || find().length < members.length) return undefined;
  return (record, now) => {
    const results = find(now).map((limit) => isWithin(record, limit));
    return !results.includes(false) && (results.includes(undefined) ? undefined : true);
  };
}

function createMissingTest(criterion: Criterion, fields: FieldMapping): DateTest | undefined {
  const attribute = isGroup(criterion) || criterion.op !== '$npr' ? undefined : fields.attributeOf(criterion.attribute);
  return attribute ? (record) => !record[attribute] : undefined;
}

export interface ActivitySearch {
  readonly body: object;
  /** Returns whether the service may have found the record only because of the wider limits. */
  isOutside(row: Row): boolean;
}

/**
 * Adapts a search for activities before or after certain times. All-day activities are stored as the first and last
 * second of the day in UTC, but take place on that day in every time zone. Compared as they are, today's would already
 * be over in the afternoon for users in America. The service can't distinguish them from others, so this widens the
 * limits to include both. Callers must remove the results for which `isOutside` returns true.
 */
export async function adaptActivityTimes(body: object, resource: string | undefined): Promise<ActivitySearch> {
  const limits: Limit[] = [];
  const hasTimes = /"now[/"]|\dT\d\d:/.test(JSON.stringify(body));
  const fields = resource && hasTimes ? await FieldMapping.of(resource) : undefined;
  const adapt = (criterion: unknown): unknown => {
    if (!isObject(criterion)) return criterion;
    const { op, criteria, attribute: field } = criterion;
    if (op === '$and' && Array.isArray(criteria)) return { ...criterion, criteria: criteria.map(adapt) };
    const attribute = activityTimes.find((name) => name === fields?.attributeOf(String(field)));
    if (!attribute) return criterion;
    const ownLimits = findLimits(criterion, attribute);
    limits.push(...ownLimits);
    const adapted = ownLimits.flatMap(({ member, comparison, moment }) => {
      const widest = Math[comparison.startsWith('<') ? 'max' : 'min'](moment, toFloating(moment));
      return widest === moment ? [] : [[member, formatter.formatDateTime(new Date(widest))] as const];
    });
    return { ...criterion, ...Object.fromEntries(adapted) };
  };
  const adaptedBody = 'q' in body && fields ? { ...body, q: adapt(body.q) } : body;
  return {
    body: adaptedBody,
    isOutside: (row) => limits.some((limit) => isWithin(row.currentValues, limit) === false),
  };
}
