import { wholeWords } from '../phrases/words.ts';
import { findRequestAfterNews } from '../requestsAfterNews.ts';
import { amountWords, measureWords, percentageWords, readAmount, unitPriceWords } from '../spokenAmounts.ts';
import {
  dayInWeekWords,
  dayWords,
  deadlineWords,
  durationWords,
  endTimeWords,
  holidayWords,
  hourAfterDayWords,
  hourLimitWords,
  lengthWords,
  mealTimeWords,
  questionPeriodWords,
  readDay,
  readDuration,
  readReferredDay,
  readTime,
  referredDayWords,
  repeatedDayWords,
  type Span,
  timeWords,
  type UserTime,
} from '../spokenTimes.ts';
import type { EntityFinder } from './entityFinder.ts';
import { reportRequest } from './ownText.ts';

const comparison =
  '(?:(?:more|less|fewer|higher|lower|greater|bigger|smaller) than|over|under|above|below|at least|at most|up to|between \\d+ (?:and|to)|between|or)';
/** The "50" in "more than 50 employees" or "a win probability over 50%". */
const comparedNumberWords =
  `(?<=\\b${comparison} )\\d+(?= (?:(?:and|to|or) \\d+ )?(?:or more |or less )?(?:employees|staff|people)\\b)|` +
  `\\d+(?=\\+? (?:or more |or less )?(?:employees|staff)\\b)|` +
  `(?<=\\b(?:probability|chance)(?: is| of)?(?: ${comparison})? )\\d+(?= ?%| percent| per cent)|` +
  `(?<=\\b${comparison} )\\d+(?=(?: ?%| percent| per cent) (?:win )?(?:probability|chance)\\b)`;

const patterns = {
  length: wholeWords(lengthWords),
  repeatedDay: wholeWords(repeatedDayWords),
  referredDay: wholeWords(referredDayWords),
  sameDay: wholeWords('(?:on )?(?:that|the same) day'),
  questionPeriod: wholeWords(questionPeriodWords),
  dayInWeek: wholeWords(dayInWeekWords),
  duration: wholeWords(durationWords),
  holiday: wholeWords(holidayWords),
  // "Order the Christmas cards" has no date.
  holidayInRequest: wholeWords(`(?<=\\b(?:on|for|by|before|until) )(?:${holidayWords})`),
  day: wholeWords(dayWords),
  endTime: wholeWords(endTimeWords),
  time: wholeWords(timeWords),
  hourLimit: wholeWords(hourLimitWords),
  mealTime: wholeWords(mealTimeWords),
  deadline: wholeWords(deadlineWords),
  hourAfterDay: wholeWords(hourAfterDayWords),
  measure: wholeWords(measureWords),
  unitPrice: wholeWords(unitPriceWords),
  amount: wholeWords(amountWords),
  percentage: wholeWords(percentageWords),
  comparedNumber: wholeWords(comparedNumberWords),
};

/** Matches words of which each period contains one. The pattern of all periods is slow. */
const periodHint = /day|week|month|quarter|year|q[1-4]|from|between|jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec/i;

const yearLength = 365 * 24 * 60 * 60 * 1000;

/** Finds days and periods. `isPast` says whether "November" is the last one. */
function takeDays(finder: EntityFinder, time: UserTime, isPast: boolean): void {
  const { isQuestion } = finder;
  const readPeriod = (words: string) => readDuration(words, time, isPast);
  const readDate = (words: string) => readDay(words, time, isPast);
  if (isQuestion) {
    finder.take('VK_Unsupported', patterns.repeatedDay);
    finder.take('DATE', patterns.referredDay, (words) => readReferredDay(words, time));
    finder.take('DURATION', patterns.questionPeriod, readPeriod);
  }
  if (finder.isNew) finder.take('DATE', patterns.sameDay, () => readReferredDay('that day', time));
  finder.take('DATE', patterns.dayInWeek, readDate);
  if (periodHint.test(finder.text)) finder.take('DURATION', patterns.duration, readPeriod);
  finder.take('DATE', isQuestion ? patterns.holiday : patterns.holidayInRequest, readDate);
  finder.take('DATE', patterns.day, (words, from) => {
    // In "when is the first", the word refers to a list.
    if (/^the \w+$/.test(words) && /\b(?:when|where|who|what)(?:.s| is| was) $/i.test(finder.query.slice(0, from)))
      return undefined;
    if (isQuestion && words === 'tonight') return { ...readDay('today evening', time), originalString: words };
    const day = readDate(words);
    // On December 30, "my meetings on 25 December" doesn't mean those in a year.
    const isFar = isQuestion && Number(day.startDate) > time.momentIn(0) + 0.8 * yearLength;
    return isFar ? readDay(words, time, true) : day;
  });
  moveWeekdays(finder, time);
}

/** Finds times, after the days. */
function takeTimes(finder: EntityFinder, time: UserTime): void {
  finder.take('TIME', patterns.endTime, (words) => readTime(words, time));
  const endTime = finder.matches.findLast(({ entity }) => entity === 'TIME')?.words.toLowerCase();
  finder.take('TIME', patterns.time, (words) =>
    // "From one o'clock" is when a new appointment starts.
    /^(?:from|between)/.test(words) && !endTime && finder.isQuestion ? undefined : readTime(words, time, endTime),
  );
  if (finder.isNew) {
    finder.take('TIME', patterns.deadline, (words) => readTime(words, time));
    finder.take('TIME', patterns.mealTime, (words) => readTime(words, time));
    finder.take('TIME', patterns.hourAfterDay, (words) => readTime(words, time, endTime));
  }
  if (!finder.isQuestion) return;
  const hasDay = finder.has('DATE') || finder.has('DURATION');
  finder.take('TIME', patterns.hourLimit, (words) => readTime(words, time));
  // After "am I free on Friday at 2", "and at 4" means Friday, too.
  const hour = finder.matches.find(({ entity }) => entity === 'TIME');
  const day = hour && !hasDay && time.isContinuation ? readReferredDay('that day', time) : undefined;
  if (hour && day) finder.matches.push({ ...hour, entity: 'DATE', value: day });
}

/** Whether a period has seven days. In the weeks when the clocks change, it's an hour shorter or longer. */
const isWeek = ({ startDate, endDate }: Span) => Math.round((endDate - startDate) / (24 * 60 * 60 * 1000)) === 7;

/**
 * Moves "Wednesday" to the week that users name elsewhere, as in "the week after next, a visit to Una on Wednesday".
 */
function moveWeekdays({ matches, isNew }: EntityFinder, time: UserTime): void {
  const weeks = matches.filter(({ entity, value }) => entity === 'DURATION' && isWeek(Object(value)));
  const [week] = weeks;
  const days = matches.filter(({ entity, words }) => entity === 'DATE' && /^\p{L}+day(?: \p{L}+)?$/iu.test(words));
  const [day] = days.filter(({ words }) => !/^(?:to|yester)day/i.test(words));
  if (!week || !day || weeks.length + days.length > 2) return;
  const value = readDay(day.words.toLowerCase(), time.inWeek(Object(week.value)));
  matches.splice(matches.indexOf(day), 1, { ...day, value });
  matches.splice(
    matches.indexOf(week),
    1,
    isNew ? { ...week, entity: 'DATE', value } : { ...week, entity: 'STOPWORDS' },
  );
}

/** Whether a day after this text belongs to what was said, as in "met Eoin, he wants a quote by". */
const isOfRemark = (textBefore: string) =>
  /(?:\b(?:by|until|till|before)\s*$|\S{3}.*[\s,](?:he|she|they|we|it)(?:['’]\p{L}+)? (?!(?:rang|called|phoned|met|came|visited)\b)\p{L})/iu.test(
    textBefore,
  );

/**
 * Keeps only the moment of a call or visit that the user reports. In "Una rang on Tuesday, she wants it by Friday, log
 * a call", the others belong to what was said.
 */
function setOtherMomentsAside({ matches, query }: EntityFinder): void {
  const found = matches
    .filter(({ entity }) => ['DATE', 'DURATION', 'TIME'].includes(entity))
    .sort((one, other) => one.from - other.from);
  const [earliest] = found;
  const first = earliest && isOfRemark(query.slice(0, earliest.from)) ? undefined : earliest;
  let end = first ? first.from + first.words.length : 0;
  for (const match of found) {
    // "Yesterday at ten", "on Tuesday from 2 to 4"
    if (
      /^[\s,]*(?:(?:at|on|from|to|until|till|and|around|in the|–|-)\s*)*$/i.test(query.slice(end, match.from)) ||
      match === first
    )
      end = Math.max(end, match.from + match.words.length);
    else matches.splice(matches.indexOf(match), 1, { ...match, entity: 'STOPWORDS', value: match.words });
  }
}

/**
 * Keeps only the moments of a request after news. In "I was with Una this morning, book a visit on Monday", the others
 * belong to the news.
 */
function setEarlierMomentsAside({ matches, query }: EntityFinder): void {
  const start = findRequestAfterNews(query) ?? 0;
  const moments = matches.filter(({ entity }) => ['DATE', 'DURATION', 'TIME'].includes(entity));
  if (!moments.some(({ from }) => from > start)) return;
  for (const match of moments.filter(({ from }) => from < start))
    matches.splice(matches.indexOf(match), 1, { ...match, entity: 'STOPWORDS', value: match.words });
}

/** Finds days, periods, times and amounts. With `isPast`, "November" is the last one. */
export function takeMomentsAndAmounts(finder: EntityFinder, time: UserTime, isPast: boolean): void {
  const { isNew, isQuestion, query } = finder;
  if (isNew) finder.take('STOPWORDS', patterns.length);
  takeDays(finder, time, isPast);
  if (isQuestion) {
    finder.take('NUMBER', patterns.comparedNumber, (words) => readAmount(words));
    finder.take('VK_Unsupported', patterns.measure);
  }
  finder.take('VK_Unsupported', patterns.unitPrice);
  finder.take('NUMBER', patterns.amount, (words, from) => readAmount(words, query.slice(from + words.length)));
  if (isNew) finder.take('NUMBER', patterns.percentage, (words) => readAmount(words));
  takeTimes(finder, time);
  if (/^log an?\b/i.test(query) || reportRequest.test(query)) setOtherMomentsAside(finder);
  else if (isNew) setEarlierMomentsAside(finder);
}
