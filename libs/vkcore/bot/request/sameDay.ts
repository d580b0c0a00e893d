import { toInstant } from '../../util/dates.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { isSameDay } from '../language/pronouns.ts';
import { getSelectedRow } from './references.ts';

const dateAttributes = ['ActivityStartDate', 'DueDate', 'EffectiveDate'];

/** Replaces "that day" by the day of the selected record, as in "what else do I have on that day". */
export function nameDay(answer: IBotResponse): IBotResponse {
  const [pronoun] = answer.fullEntityMatches[BotEntity.VK_PRONOUNS] ?? [];
  if (!pronoun || !isSameDay(pronoun.originalString.trim())) return answer;
  const row = getSelectedRow();
  const date = dateAttributes.map((name) => toInstant(row?.get(name))).find((time) => time > 0);
  if (date === undefined) return { ...answer, unknownWords: [pronoun.originalString] };
  const [startDate, endDate] = [new Date(date).setHours(0, 0, 0, 0), new Date(date).setHours(24, 0, 0, -1)];
  const entityName = BotEntity.DATE_ENTITY;
  const day = { originalString: pronoun.originalString, entityName, startDate, endDate, date };
  const withoutPronoun = { [BotEntity.VK_PRONOUNS]: [] };
  return {
    ...answer,
    entityMatches: { ...answer.entityMatches, ...withoutPronoun, [entityName]: [day] },
    fullEntityMatches: {
      ...answer.fullEntityMatches,
      ...withoutPronoun,
      [entityName]: [{ ...pronoun, entityName, value: day, primaryLanguageValue: day }],
    },
  };
}
