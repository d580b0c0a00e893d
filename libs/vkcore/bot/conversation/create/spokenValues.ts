import dayjs from 'dayjs';
import type { Row } from '../../../model/row.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { formatDate } from '../../../util/dates.ts';
import { type BotContext, Mentions, rowsOf } from '../../context/mentions.ts';
import type { BotQueryRequest } from '../../contract/botQueryRequest.ts';
import type { BotEntities, FullMatch } from '../../contract/botResponse.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import { isWithin, matchesOf, namesOf, selectEntities, valuesOf } from '../../language/entities.ts';
import { findEntityMapping, loadEntityMap } from '../../language/entityMap.ts';
import {
  describePart,
  findTimeAtEnd,
  isDelay,
  isPartOfDay,
  isRightAfter,
  mentionsEvent,
  withPreposition,
} from '../../language/pronouns.ts';
import { type Conditions, readConditions } from '../../transform/params.ts';
import { capitalize } from './readValue.ts';

const {
  DATE_ENTITY,
  TIME_ENTITY,
  DURATION_ENTITY,
  NUMBER_ENTITY,
  TEXT_ENTITY,
  PHONE_NUMBER_ENTITY,
  EMAIL_ENTITY,
  CITY_ENTITY,
  SHIFT_ENTITY,
  NEW_VALUE_ENTITY,
  STOPWORDS_ENTITY,
} = BotEntity;

export const MINUTE = 60 * 1000;
export const HOUR = 60 * MINUTE;
/** An appointment that takes so long in the first day of a period also takes the others. */
const WORKDAY = 8 * HOUR;

export const dateFields = ['StartDate', 'DueDate', 'CloseDate'];

/** Fields of a new record for each kind of value, as the assistant service calls them. The record has the first one. */
export const fieldsByEntity: Readonly<Partial<Record<string, readonly string[]>>> = {
  [TEXT_ENTITY]: ['Subject', 'LastName', 'Name'],
  [DATE_ENTITY]: dateFields,
  [DURATION_ENTITY]: dateFields,
  // Tasks are due on a day, so the time becomes a part of the subject.
  [TIME_ENTITY]: ['StartDate', 'Subject'],
  [NUMBER_ENTITY]: ['Amount'],
  [PHONE_NUMBER_ENTITY]: ['MobileNumber', 'PhoneNumber'],
  [EMAIL_ENTITY]: ['EmailAddress'],
  [CITY_ENTITY]: ['City', 'Location'],
  [SHIFT_ENTITY]: dateFields,
};

/** Entities of a correction that only changes the time. "No, 3" could also be an item of a list. */
const entitiesOfTimes: readonly string[] = [TIME_ENTITY, NEW_VALUE_ENTITY, STOPWORDS_ENTITY, BotEntity.ORDINAL_ENTITY];

/** Returns the first attribute for one of these fields, as the assistant service calls them. */
export type FieldFinder = (...words: readonly string[]) => string | undefined;

export async function createFieldFinder(resource: string): Promise<FieldFinder> {
  const fields = findEntityMapping(BotEntity.VK_STANDARD_FIELDS, resource, await loadEntityMap())?.values;
  return (...words) => words.map((word) => fields?.[word]?.key).find((name) => name !== undefined);
}

/**
 * Returns the conditions for records with the other values, such as "hot" or "completed". New records get the same
 * values.
 */
export async function readDescription(resource: string, values: BotEntities): Promise<Conditions> {
  const description = selectEntities(values, ({ entityName }) => !(entityName in fieldsByEntity));
  return readConditions(description, { resource, isElastic: true, isNew: true }, await loadEntityMap());
}

/** Returns the user's words for values that a record of this type can't contain. */
export async function findUnusableValues(
  resource: string,
  { values, text }: Pick<BotQueryRequest, 'values' | 'text'>,
): Promise<readonly string[]> {
  const findField = await createFieldFinder(resource);
  const [shift] = valuesOf(values, SHIFT_ENTITY);
  const hasTime = (entity: string) =>
    entity === TIME_ENTITY ? !text : entity === SHIFT_ENTITY && isObject(shift) && shift.unit === 'minute';
  const isUsable = (entity: string) =>
    hasTime(entity) && !findField('StartDate') ? false : findField(...(fieldsByEntity[entity] ?? [])) !== undefined;
  const unusable = namesOf(values).filter((entity) => entity in fieldsByEntity && !isUsable(entity));
  const { unusableWords } = await readDescription(resource, values);
  // Leads have no "60% chance".
  const others = matchesOf(values, NUMBER_ENTITY).filter(({ field }) => field && !findField(field));
  const matches = [...matchesOf(values, ...unusable), ...others];
  return [...matches.map(({ originalString }) => originalString.trim()), ...unusableWords];
}

/** Whether a period is over, so that a task can't be due then: "write a report on the visit this morning" */
export const isOver = ({ value }: Pick<FullMatch, 'value'>): boolean =>
  isObject(value) && Number(value.endDate) < Date.now();

/** Returns words for a period within a day. Empty for longer ones. */
export function describePartOfDay({ value, originalString }: FullMatch): readonly string[] {
  const { startDate, endDate } = isObject(value) ? value : {};
  if (typeof startDate !== 'number' || typeof endDate !== 'number' || endDate - startDate > 12 * HOUR) return [];
  return [describePart(originalString, new Date(startDate).getHours())];
}

/** Returns the user's words for times and parts of a day. A task has no field for them. */
export const describeTimes = (values: BotEntities): readonly string[] => [
  ...matchesOf(values, TIME_ENTITY).map(({ originalString, beginOffset, value }) => {
    const time = originalString.trim();
    // "In 2 hours" would mean another time whenever the user reads it, and "right after that" another appointment.
    const isRelative = !isPartOfDay(time) && (isDelay(time) || isRightAfter(time));
    if (isRelative && isObject(value)) return withPreposition(dayjs(Number(value.date)).format('h:mma'));
    const before = matchesOf(values, STOPWORDS_ENTITY).find(({ endOffset }) => endOffset === beginOffset - 1);
    return withPreposition(time, before?.originalString);
  }),
  ...matchesOf(values, DURATION_ENTITY).flatMap(describePartOfDay),
];

const containsTime = (text: string, time: string): boolean => text.toLowerCase().includes(time.toLowerCase());

/**
 * Returns the subject of a task with its times. In "remind me at 8 to bring the drawings for the visit", they come first,
 * because they aren't those of the visit.
 */
export function addTimes(text: string, { values, utterance }: BotQueryRequest): string {
  const times = describeTimes(values);
  if (times.length === 0) return text;
  const start = utterance.toLowerCase().indexOf(text.toLowerCase());
  const isBefore = matchesOf(values, TIME_ENTITY, DURATION_ENTITY).every(({ beginOffset }) => beginOffset < start);
  return isBefore && mentionsEvent(text) ? `${times.join(' ')}: ${text}` : [text, ...times].join(' ');
}

/**
 * Returns the request with which the user has set the time of a task, which is a part of its subject. After a save, any
 * request will do, because the task can get a time. But after an appointment, a new time is rather for that.
 */
export function findRequestForTime(task: Row | undefined): BotQueryRequest | undefined {
  const text = String(task?.get('Subject') ?? '');
  const { contexts, isJustSaved } = Mentions.getInstance();
  const saysTime = ({ request }: BotContext) => describeTimes(request.values).some((time) => containsTime(text, time));
  const hasAppointments = contexts.some((context) => rowsOf(context).some((row) => row.get('ActivityStartDate')));
  return (contexts.findLast(saysTime) ?? (isJustSaved && !hasAppointments ? contexts.at(-1) : undefined))?.request;
}

/**
 * Changes the time of a new task, which is a part of its subject, as in "call Gerard at 3". Removes the time from the
 * correction. Returns true if there's nothing left to change.
 */
export async function changeTimeInSubject(
  row: Row,
  request: BotQueryRequest,
  correction: BotQueryRequest,
): Promise<boolean> {
  const findField = await createFieldFinder(row._getResourceName());
  const [subject, newTime] = [findField('Subject'), describeTimes(correction.values).join(' ')];
  if (!newTime || !subject || findField('StartDate')) return false;
  const text = String(row.get(subject) ?? '');
  const formerTimes = describeTimes(request.values);
  const spokenTime = [formerTimes.join(' '), ...formerTimes].find((time) => time && containsTime(text, time));
  const formerTime = spokenTime ?? findTimeAtEnd(text);
  const at = formerTime ? text.toLowerCase().lastIndexOf(formerTime.toLowerCase()) : -1;
  const newText = at < 0 ? `${text} ${newTime}` : text.slice(0, at) + newTime + text.slice(at + formerTime.length);
  row.put(subject, capitalize(newText));
  // Stopwords contain the "by" before a time.
  const isTime = (match: FullMatch) =>
    match.entityName === TIME_ENTITY ||
    match.entityName === STOPWORDS_ENTITY ||
    (match.entityName === DURATION_ENTITY && describePartOfDay(match).length > 0);
  const [others, times] = [
    selectEntities(request.values, (match) => !isTime(match)),
    selectEntities(correction.values, isTime),
  ];
  const fullEntityMatches = { ...others.fullEntityMatches, ...times.fullEntityMatches };
  request.values = { ...others, ...times, fullEntityMatches };
  const restEntities = namesOf(correction.values).filter((name) => !entitiesOfTimes.includes(name));
  const rest = matchesOf(correction.values, ...restEntities).filter(
    ({ originalString }) => !isPartOfDay(originalString.trim()),
  );
  correction.values = selectEntities(correction.values, (match) => rest.some((other) => isWithin(other, [match])));
  return rest.length === 0;
}

/**
 * Returns the day for a field without a time. A deal that closes in March does so until its end, but an errand for next
 * week begins on Monday.
 */
export function formatDay(moment: Date, values: BotEntities, isClosing: boolean): string {
  const [period] = valuesOf(values, DURATION_ENTITY);
  const end = isClosing && isObject(period) && typeof period.endDate === 'number' ? new Date(period.endDate) : moment;
  return formatDate(end);
}

/** Returns how many days "holidays next week" takes after the first one. A whole week ends on Friday. */
function countFurtherDays(startDate: number, endDate: number): number {
  const days = dayjs(endDate).diff(startDate, 'day');
  return days === 6 ? 4 : days;
}

/** Returns the end of a period such as "from 2 to 4pm", which begins at `start`. */
export function readEnd(values: BotEntities, start: Date): Date | undefined {
  const [, value] = valuesOf(values, TIME_ENTITY);
  if (!isObject(value) || typeof value.date !== 'number') return undefined;
  const time = new Date(value.date);
  const end = new Date(start);
  end.setHours(time.getHours(), time.getMinutes());
  // "Make it 7 to 9" in the evening
  if (end <= start && value.isUnclear) end.setHours(time.getHours() + 12);
  const [period] = valuesOf(values, DURATION_ENTITY);
  if (end.getTime() - start.getTime() >= WORKDAY && isObject(period))
    end.setDate(end.getDate() + countFurtherDays(Number(period.startDate), Number(period.endDate)));
  return end > start ? end : undefined;
}
