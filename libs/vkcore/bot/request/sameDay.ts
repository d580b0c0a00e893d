import type { Row } from '../../model/row.ts';
import { toInstant } from '../../util/dates.ts';
import { Mentions } from '../context/mentions.ts';
import type { FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { isSameDay } from '../language/pronouns.ts';
import { getSelectedRow } from './references.ts';

const { DATE_ENTITY, DURATION_ENTITY, STOPWORDS_ENTITY, TIME_ENTITY, VK_PRONOUNS } = BotEntity;
const dateAttributes = ['ActivityStartDate', 'DueDate', 'EffectiveDate'];

/** Returns the time at which a record begins or is due. */
export const dateOf = (row: Row | undefined): number | undefined =>
  dateAttributes.map((name) => toInstant(row?.get(name))).find((time) => time > 0);

/**
 * Returns the time of the appointment that the user has just saved if they want another one on the same day, as in
 * "another one with Helen at 10".
 */
function findDateOfSaved({ fullEntityMatches }: IBotResponse): number | undefined {
  const textsOf = (name: string) => (fullEntityMatches[name] ?? []).map(({ originalString }) => originalString);
  const hasOnlyTime = textsOf(TIME_ENTITY).length > 0 && [DATE_ENTITY, DURATION_ENTITY].flatMap(textsOf).length === 0;
  const isAnother = hasOnlyTime && textsOf(STOPWORDS_ENTITY).some((word) => /^another$/i.test(word.trim()));
  const row = isAnother && Mentions.getInstance().isJustSaved ? getSelectedRow() : undefined;
  const date = row?._getResourceName() === 'appointments' ? dateOf(row) : undefined;
  return date !== undefined && date > Date.now() ? date : undefined;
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

/** Replaces "that day" by the day of the selected record, as in "what else do I have on that day". */
export function nameDay(answer: IBotResponse): IBotResponse {
  const { entityMatches, fullEntityMatches } = answer;
  const [pronoun] = fullEntityMatches[VK_PRONOUNS] ?? [];
  const [time] = fullEntityMatches[TIME_ENTITY] ?? [];
  const dateOfSaved = findDateOfSaved(answer);
  if (time && dateOfSaved !== undefined) return addDay(answer, dateOfSaved, time);
  if (!pronoun || !isSameDay(pronoun.originalString.trim())) return answer;
  const date = dateOf(getSelectedRow());
  if (date === undefined) return { ...answer, unknownWords: [pronoun.originalString] };
  const others = {
    entityMatches: { ...entityMatches, [VK_PRONOUNS]: [] },
    fullEntityMatches: { ...fullEntityMatches, [VK_PRONOUNS]: [] },
  };
  return addDay({ ...answer, ...others }, date, pronoun);
}
