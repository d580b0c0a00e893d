import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Hook } from '../../runtime/hook.ts';
import { isObject } from '../../runtime/isObject.ts';
import { formatInstant } from '../../util/dates.ts';
import type { BotEntities, EntityValue } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';

const { DATE_ENTITY, TIME_ENTITY, DURATION_ENTITY } = BotEntity;

export const END_DATE = 'endDate';

/** The user's date format, such as "dd/MM/yyyy". If undefined, dates stay as the assistant service read them. */
export const userDateFormat = new Hook<() => string | undefined>(() => undefined);

/** Months start at 0. */
interface DateDetails {
  readonly d: number;
  readonly M: number;
  readonly y?: number | undefined;
}

const isPart = (letter: string | undefined): letter is 'd' | 'M' | 'y' =>
  letter !== undefined && 'dMy'.includes(letter);

/** Parses a date such as "03/04/25" with the user's order of day and month. Undefined if it isn't a date. */
export function extractDateDetailsFromString(text: string, format = userDateFormat.current()): DateDetails | undefined {
  if (!format) return undefined;
  const names = format.split(/[^dMy]+/).map((part) => part[0]);
  const numbers = text.split(/\D+/).filter(Boolean).map(Number);
  const parts: Partial<Record<'d' | 'M' | 'y', number>> = {};
  for (const [index, number] of numbers.entries()) {
    const name = names[index];
    if (isPart(name)) parts[name] = number;
  }
  const { d, M, y } = parts;
  if (!d || !M) return undefined;
  const year = y === undefined ? new Date().getFullYear() : y < 100 ? y + 2000 : y;
  const date = new Date(year, M - 1, d);
  return date.getMonth() === M - 1 && date.getDate() === d ? { d, M: M - 1, y } : undefined;
}

const findNumericDates = (text: unknown): readonly string[] =>
  typeof text === 'string' ? (text.match(/(?<!\d)\d{1,4}([/.-])\d{1,2}(\1\d{1,4})?(?!\d)/g) ?? []) : [];

function correctDate(moment: unknown, text: string | undefined): number | undefined {
  const details = text === undefined ? undefined : extractDateDetailsFromString(text);
  if (!details || (typeof moment !== 'number' && typeof moment !== 'string')) return undefined;
  const date = new Date(moment);
  date.setMonth(details.M, details.d);
  return date.getTime();
}

/** Corrects dates for the user's format. The service reads "3/4" as March 4, but for most users it's April 3. */
export function updateEntityTimestamp(values: readonly EntityValue[], entity: string): EntityValue[] {
  return values.map((value) => {
    if (!isObject(value)) return value;
    const texts = findNumericDates(value.originalString);
    if (entity !== DURATION_ENTITY) {
      const date = correctDate(value.date, texts[0]);
      return date === undefined ? value : { ...value, date };
    }
    if (texts.length !== 2) return value;
    const [startDate, endDate] = [correctDate(value.startDate, texts[0]), correctDate(value.endDate, texts[1])];
    return { ...value, ...(startDate !== undefined && { startDate }), ...(endDate !== undefined && { endDate }) };
  });
}

export function updateIncorrectEntityTimestamp(entities: BotEntities): BotEntities {
  for (const entity of [TIME_ENTITY, DATE_ENTITY, DURATION_ENTITY]) {
    const values = entities[entity];
    if (Array.isArray(values)) entities[entity] = updateEntityTimestamp(values, entity);
  }
  return entities;
}

/** Returns the entity that says most about a date: a period, or else a day, or else a time. */
export function processHighestDatePriority(entities: BotEntities): string | undefined {
  const name = [DURATION_ENTITY, DATE_ENTITY, TIME_ENTITY].find((entity) => entities[entity] !== undefined);
  if (name) VKCoreLogger.getLogger().info(`Highest priority date = ${name}`);
  return name;
}

/** Converts a date and time to the format of feeds, which is in UTC. */
export function convertDateTimeForFeed(text: string): string {
  if (/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}\+0000$/.test(text)) return `${text.slice(0, -9)}Z`;
  return /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d$/.test(text) ? `${text}Z` : text;
}

export interface DateParameter {
  readonly processedStart?: string | undefined;
  readonly processedEnd?: string | undefined;
  setOperator(operator: string): void;
}

/** Returns the value of a date condition, and sets the operator of the parameter. */
export function getFormattedDateTime(
  parameter: DateParameter,
  field: { readonly key?: string | undefined },
  operator: string | undefined,
  { isElastic }: { readonly isElastic: boolean },
): string | undefined {
  const formatMoment = (text: string | undefined) => {
    if (text === undefined) return undefined;
    return isElastic ? text.replaceAll('Z', '+0000') : formatInstant(new Date(text));
  };
  const [start, end] = [formatMoment(parameter.processedStart), formatMoment(parameter.processedEnd)];
  if (start !== undefined && end !== undefined) {
    parameter.setOperator('between');
    return `${start}::${end}`;
  }
  parameter.setOperator(operator ?? 'equals');
  return field.key === END_DATE ? end : start;
}
