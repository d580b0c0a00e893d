import { isObject } from '../../../runtime/isObject.ts';
import { formatDate, formatInstant } from '../../../util/dates.ts';
import type { BotEntities } from '../../contract/botResponse.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import { matchesOf, valuesOf } from '../../language/entities.ts';
import { matchLOVValue, matchLovKey } from '../../language/lovs.ts';
import { withoutArticle } from '../../language/pronouns.ts';
import { readSelection } from '../../transform/selection.ts';
import type { CreateField } from './createFields.ts';

const { DATE_ENTITY, TIME_ENTITY, DURATION_ENTITY, NUMBER_ENTITY, LIST_VALUE_ENTITY } = BotEntity;

const dateTypes = ['date', 'dateRelative', 'dateTime', 'datetime', 'datetime-local'];
export const numberTypes: readonly string[] = ['number', 'currency', 'integer', 'percent'];

const DAY = 24 * 60 * 60 * 1000;
/** Hour to use for days without a time. */
const DEFAULT_HOUR = 9;

/**
 * After a dinner at 8, "make it 9" means the evening, too. The service takes such times for the morning, unless the user
 * says which half of the day they mean.
 */
function inSameHalf(time: Date, previous: Date): Date {
  const minutesOf = (date: Date) => date.getHours() * 60 + date.getMinutes();
  const isClose = Math.abs(minutesOf(time) + 12 * 60 - minutesOf(previous)) < 3 * 60;
  return isClose && previous.getHours() >= 17 ? new Date(time.getTime() + DAY / 2) : time;
}

/**
 * Returns the date and time that the user has said, by day, by time or by both. If they change a previous moment, as in
 * "make it Friday", the rest of that stays.
 */
export function readMoment(entities: BotEntities, previous?: Date): Date | undefined {
  const readFirstTime = (entity: string, ...members: readonly string[]) => {
    const [value] = valuesOf(entities, entity);
    const found = isObject(value)
      ? members.map((member) => value[member]).find((time) => typeof time === 'number')
      : undefined;
    return typeof found === 'number' ? new Date(found) : undefined;
  };
  const [from, to] = [readFirstTime(DURATION_ENTITY, 'startDate'), readFirstTime(DURATION_ENTITY, 'endDate')];
  const today = new Date(new Date().setHours(0, 0, 0, 0));
  // On the 20th, "this month" begins today.
  const isRunning = from && to && from < today && to > today;
  const day = readFirstTime(DATE_ENTITY, 'startDate', 'date') ?? (isRunning ? today : from);
  const spokenTime = readFirstTime(TIME_ENTITY, 'date');
  const isUnclear = valuesOf(entities, TIME_ENTITY).some((value) => isObject(value) && value.isUnclear);
  const time = spokenTime && previous && isUnclear ? inSameHalf(spokenTime, previous) : spokenTime;
  const date = day ?? (time && (previous ?? time));
  if (!date) return undefined;
  // "Tuesday morning" keeps a time that is in the morning already.
  const partOfDay = from && to && to.getTime() - from.getTime() < DAY / 2 ? [from.getHours(), to.getHours()] : [0, 24];
  const [firstHour = 0, lastHour = 24] = partOfDay;
  const isThen = previous && firstHour <= previous.getHours() && previous.getHours() <= lastHour;
  const clock = time ?? (isThen ? previous : undefined);
  // A part of a day, such as an afternoon, has a start.
  const usualHour = date.getHours() || DEFAULT_HOUR;
  const [hours, minutes] = clock ? [clock.getHours(), clock.getMinutes()] : [usualHour, 0];
  return new Date(date.getFullYear(), date.getMonth(), date.getDate(), hours, minutes);
}

/** The user's own words for a value, and the values in them. */
export interface SpokenValue {
  readonly text: string;
  readonly values: BotEntities;
}

export const capitalize = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/** Capitalizes the name of a person, company or town if the user has written it in lowercase: "sean o'brien". */
export const capitalizeName = (name: string): string =>
  name === name.toLowerCase() ? name.replace(/(?<![\p{L}\p{N}])\p{L}/gu, (letter) => letter.toUpperCase()) : name;

/** Capitalizes a town or address, but not "the back gate". */
export const capitalizePlace = (place: string): string =>
  withoutArticle(place) !== place ? capitalize(place) : capitalizeName(place);

/** Names of people and companies, unlike those of opportunities. */
const isOfCustomer = ({ name }: CreateField) => /^(?:Person|Organization)\w*Name$/.test(name);

/** Returns undefined if the field can't have this value. */
export async function readValue(
  field: CreateField,
  { text, values }: SpokenValue,
  resource: string,
  child: string,
): Promise<unknown> {
  if (field.isLov && !field.targetEntity && field.type !== 'boolean') {
    const path = child ? `${child}.${field.name}` : field.name;
    // The service knows the value that "meat" or "urgent" means.
    const meaning = String(matchesOf(values, LIST_VALUE_ENTITY)[0]?.value ?? text);
    return (await matchLovKey(resource, meaning, path)) ?? matchLOVValue(resource, meaning, path);
  }
  if (field.type === 'boolean') return readSelection(values).yes_no === 'YES';
  if (dateTypes.includes(field.type) || dateTypes.includes(field.displayType)) {
    const moment = readMoment(values);
    const isDateOnly = ['date', 'dateRelative'].includes(field.displayType) || field.type === 'date';
    return moment && (isDateOnly ? formatDate(moment) : formatInstant(moment));
  }
  if (numberTypes.includes(field.type)) {
    const [value] = valuesOf(values, NUMBER_ENTITY);
    const number = isObject(value) ? Number(value.number) : Number(text || Number.NaN);
    return Number.isNaN(number) || (field.type === 'integer' && !Number.isInteger(number)) ? undefined : number;
  }
  if (['Subject', 'Name'].includes(field.name)) return capitalize(text) || undefined;
  const known = matchesOf(values, LIST_VALUE_ENTITY).find(
    ({ originalString }) => originalString.trim() === text.trim(),
  );
  if (known) return known.value;
  if (isOfCustomer(field)) return capitalizeName(text) || undefined;
  if (field.name === 'Location') return capitalizePlace(text) || undefined;
  return (field.name === 'JobTitle' ? capitalize(text) : text) || undefined;
}

const emailPattern = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;
const urlPattern = /^(?:https?:\/\/|www\.)[^\s/$.?#][^\s]*\.[^\s]+$/i;

/** Whether the form would accept the value. A phone number needs digits, and an email address an "@". */
export function isValid({ mandatory, type, displayType }: CreateField, value: unknown): boolean {
  if (typeof value === 'string' && value.trim() !== '') {
    if (displayType === 'phone') return /\d/.test(value);
    if (displayType === 'email') return emailPattern.test(value.trim());
  }
  if (!mandatory) return true;
  const text = typeof value === 'string' ? value.trim() : value;
  if (displayType === 'url') {
    return typeof text === 'string' && urlPattern.test(/^(?:https?:\/\/|www\.)/i.test(text) ? text : `http://${text}`);
  }
  if (numberTypes.includes(type)) return text === undefined || text === null || !Number.isNaN(Number(text));
  return text !== undefined && text !== null && text !== '' && text !== '(none)';
}
