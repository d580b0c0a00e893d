import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { toInstant } from '../../util/dates.ts';
import { type BotContext, Mentions, rowsOf } from '../context/mentions.ts';
import type { FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { valuesOf } from '../language/entities.ts';
import { isSameDay } from '../language/pronouns.ts';
import { getSelectedRow } from './references.ts';

const { DATE_ENTITY, DURATION_ENTITY, STOPWORDS_ENTITY, TIME_ENTITY, VK_PRONOUNS, VK_STANDARD_OBJECT_ENTITY } =
  BotEntity;
const dateAttributes = ['ActivityStartDate', 'DueDate', 'EffectiveDate'];

/** Returns the time at which a record begins or is due. */
export const dateOf = (row: Row | undefined): number | undefined =>
  dateAttributes.map((name) => toInstant(row?.get(name))).find((time) => time > 0);

const APPOINTMENTS = 'appointments';
const DAY = 24 * 60 * 60 * 1000;

/**
 * Returns the day that the last answer was about, as in "am I free on Tuesday". Undefined for longer periods, and if the
 * question was about other types than `resource`.
 */
function findAskedDay(resource?: string): number | undefined {
  const { missing, selected, lists } = Mentions.getInstance();
  const answered = missing.length > 0 ? missing : (selected?.contexts ?? lists);
  const isMeant = ({ response }: BotContext) => !resource || response.resource === resource;
  const [day] = answered
    .filter(isMeant)
    .flatMap(({ request }) => valuesOf(request.values, DATE_ENTITY, DURATION_ENTITY));
  const [start, end] = isObject(day) ? [Number(day.startDate), Number(day.endDate)] : [];
  return start !== undefined && end !== undefined && end - start <= DAY ? start : undefined;
}

/**
 * Returns the day of a new appointment if the user only says its time: that of the last question, as in "am I free on
 * Tuesday" and "book a visit at 10". After an appointment was saved, only "another one at 10" is on the same day.
 */
function findImpliedDay({ fullEntityMatches, intentMatches }: IBotResponse): number | undefined {
  const wordsOf = (name: string) => (fullEntityMatches[name] ?? []).map(({ originalString }) => originalString);
  const hasOnlyTime = wordsOf(TIME_ENTITY).length > 0 && [DATE_ENTITY, DURATION_ENTITY].flatMap(wordsOf).length === 0;
  if (!hasOnlyTime) return undefined;
  const isAnother = wordsOf(STOPWORDS_ENTITY).some((word) => /^another$/i.test(word.trim()));
  const row = isAnother && Mentions.getInstance().isJustSaved ? getSelectedRow() : undefined;
  const isNew = /^create/i.test(intentMatches?.summary?.[0]?.intent ?? '');
  const types = (fullEntityMatches[VK_STANDARD_OBJECT_ENTITY] ?? []).map(({ value }) => value);
  const askedDay = isNew && types.includes(APPOINTMENTS) ? findAskedDay(APPOINTMENTS) : undefined;
  const date = row?._getResourceName() === APPOINTMENTS ? dateOf(row) : askedDay;
  return date !== undefined && date > Date.now() ? date : undefined;
}

/** Returns the time of a record on the day of all records that the user can mean. Undefined if there are several days. */
function findDayOfRecords(): number | undefined {
  const selected = getSelectedRow();
  const rows = selected ? [selected] : Mentions.getInstance().lists.flatMap(rowsOf);
  const dates = rows.map(dateOf);
  return new Set(dates.map((date) => new Date(date ?? 0).setHours(0, 0, 0, 0))).size === 1 ? dates[0] : undefined;
}

/** Adds the day of this time to the analysis, in the place of other words. */
function addDay(answer: IBotResponse, date: number, match: FullMatch): IBotResponse {
  const [startDate, endDate] = [new Date(date).setHours(0, 0, 0, 0), new Date(date).setHours(24, 0, 0, -1)];
  const entityName = DATE_ENTITY;
  const day = { originalString: match.originalString, entityName, startDate, endDate, date };
  return {
    ...answer,
    entityMatches: { ...answer.entityMatches, [entityName]: [day] },
    fullEntityMatches: {
      ...answer.fullEntityMatches,
      [entityName]: [{ ...match, entityName, value: day, primaryLanguageValue: day }],
    },
  };
}

/**
 * Replaces "that day" by the day of the last question or of the selected record, as in "what else do I have on that day",
 * and adds the day of a new appointment if the user only says its time.
 */
export function nameDay(answer: IBotResponse): IBotResponse {
  const { entityMatches, fullEntityMatches } = answer;
  const [time] = fullEntityMatches[TIME_ENTITY] ?? [];
  const pronouns = fullEntityMatches[VK_PRONOUNS] ?? [];
  const at = pronouns.findIndex(({ originalString }) => isSameDay(originalString.trim()));
  const pronoun = pronouns[at];
  if (!pronoun) {
    const impliedDay = time && findImpliedDay(answer);
    return impliedDay ? addDay(answer, impliedDay, time) : answer;
  }
  const date = findAskedDay() ?? findDayOfRecords();
  if (date === undefined) return { ...answer, unknownWords: [pronoun.originalString] };
  const values = entityMatches[VK_PRONOUNS];
  const others = {
    entityMatches: { ...entityMatches, [VK_PRONOUNS]: Array.isArray(values) ? values.toSpliced(at, 1) : [] },
    fullEntityMatches: { ...fullEntityMatches, [VK_PRONOUNS]: pronouns.toSpliced(at, 1) },
  };
  return addDay({ ...answer, ...others }, date, pronoun);
}
