import type { Found } from './notation.ts';
import type { Sentence } from './sentence.ts';
import type { ReadSpan } from './values/dates/readSpan.ts';
import { type Clock, momentOf } from './values/times.ts';

const mealtimes: Readonly<Record<string, Clock>> = {
  breakfast: { hours: 8, minutes: 0, half: 'am' },
  lunch: { hours: 13, minutes: 0, half: 'pm' },
  dinner: { hours: 7, minutes: 0, half: 'pm' },
};

/** Adds the usual time of a meal to its day, as in "lunch with Helen on Friday", unless the user says another one. */
export function addMealtime({ words, context: { time } }: Sentence, found: readonly Found[]): readonly Found[] {
  const type = found.find(({ slot, value }) => slot === 'type' && /^(?:appointments|callReports)$/.test(String(value)));
  const day = found.find(({ slot }) => slot === 'day');
  const hasTime = found.some(({ slot }) => /^(?:clock|exactTime|endTime|delay|partOfDay|length)$/.test(slot));
  // "A meeting about the lunch" isn't a meal, but "met Gerard for lunch" is.
  const ranges = found.filter((each) => each === type || (each.slot === 'text' && each.to === each.from + 1));
  const meal = words.findIndex(
    ({ text }, at) => mealtimes[text] !== undefined && ranges.some(({ from, to }) => from <= at && at < to),
  );
  const value = mealtimes[words[meal]?.text ?? ''];
  if (!type || !day || hasTime || !value) return found;
  // A report on today's lunch is written after it.
  const isToday = (day.value as ReadSpan)(time, true).endDate > time.now.getTime();
  const isAhead = type.value === 'callReports' && isToday && momentOf(value, time) > time.now.getTime();
  return isAhead ? found : [...found, { slot: 'clock', value, from: day.from, to: day.to }];
}

/** Appointments with a name of their own that are with customers, unlike "dentist" and "team lunch". */
const customerEvents =
  /^(?:breakfast|lunch|dinner|coffee|(?:.+ )?(?:installation|demonstration|survey|measurements?|(?:quote|offer|contract|annual) review))$/;

/**
 * Adds that these are meetings if the user doesn't say with whom. The app links a new meeting to the customer whom the
 * conversation is about.
 */
export function addMeeting(sentence: Sentence, found: readonly Found[]): readonly Found[] {
  const isAppointment = found.some(({ slot, value }) => slot === 'type' && value === 'appointments');
  const isClear = found.some(({ slot }) => /^(?:listValue|parent|pronoun|town)$/.test(slot));
  const event = found.find(({ slot, from, to }) => slot === 'text' && customerEvents.test(sentence.wordsOf(from, to)));
  const value = sentence.context.names.listValues.find(
    ({ phrases, resources }) => phrases.includes('meeting') && resources.includes('appointments'),
  );
  return isAppointment && !isClear && event && value ? [...found, { ...event, slot: 'listValue', value }] : found;
}
