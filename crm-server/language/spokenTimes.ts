import type { JsonObject } from '../route.ts';

const DAY = 24 * 60 * 60 * 1000;
const weekdays = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'];
const months = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec'];
const numberNames = 'one two three four five six seven eight nine ten eleven twelve'.split(' ');
const periodNames = ['day', 'week', 'month', 'quarter', 'year'];
const firstOrdinals =
  'first second third fourth fifth sixth seventh eighth ninth tenth eleventh twelfth thirteenth fourteenth fifteenth sixteenth seventeenth eighteenth nineteenth twentieth';
/** Days of the month as words, in their order. */
const ordinals = firstOrdinals.split(' ');
ordinals.push(...ordinals.slice(0, 9).map((name) => `twenty-${name}`), 'thirtieth', 'thirty-first');

/** A day such as "12th". */
const numberedDay = '(?:0?[1-9]|[12]\\d|3[01])(?:st|nd|rd|th)';
const number = `(?:\\d{1,3}|an?|${numberNames.join('|')}|a couple of)`;
const weekday = `(?:${weekdays.join('|')})`;
const month =
  '(?:january|february|march|april|may|june|july|august|september|october|november|december|jan|feb|mar|apr|jun|jul|aug|sept?|oct|nov|dec)';
const isMonth = new RegExp(`^${month}$`);
const ordinal = `(?:${ordinals.toReversed().join('|').replaceAll('-', '[- ]')})`;
const dayOfMonth = `(?:the )?(?:\\d{1,2}(?:st|nd|rd|th|\\.)?|${ordinal})`;
const year = '(?:,? (?:19|20)\\d\\d)?';
const partOfDay = '(?:,? in the (?:morning|afternoon|evening))?';

/** All ways to say a day. The longer ones come first. */
const dayPatterns = [
  '\\d{4}-\\d\\d-\\d\\d',
  '\\d{1,2}/\\d{1,2}(?:/\\d{2,4})?',
  '\\d{1,2}\\.(?:0?[1-9]|1[0-2])\\.(?:\\d{4})?',
  // In "at half 10 Jan 14th", the first number is a time.
  `(?:${weekday},? )?${dayOfMonth}(?: of)? ${month}(?! ${numberedDay}\\b)${year}${partOfDay}`,
  `(?:${weekday},? )?${month} ${dayOfMonth}${year}${partOfDay}`,
  `mid[- ]${month}${year}`,
  `${weekday},? (?:the )?(?:${numberedDay}|${ordinal})(?! one)`,
  `(?<=\\b(?:on|due|by|for|to) )the ${numberedDay} in the (?:morning|afternoon|evening)`,
  `(?<=\\b(?:on|due|by|before|after|until|till|since|for|to|it|book|block|keep|reserve) |^(?:no|nah|sorry|actually),? )the ${numberedDay}(?! one)`,
  // "And the 9th?" after "what's on tomorrow"
  `(?<=^(?:(?:and|or|ok|so)[\\s,]+)*(?:and|or|(?:what|how) about) )the ${numberedDay}(?=[\\s.?!]*$)|(?<=^)${numberedDay}(?=\\?)`,
  // But "for the second" and "the second deal" refer to an item of a list, not to a day.
  `(?<=\\b(?:on|by|before|after|until|till|since|(?:make|move|push) it(?: to| back to)?|^(?:no|nah|sorry|actually),?) )the ${ordinal}(?=[.,!?]*$|,? (?:at|about|for|from|to|with)\\b)`,
  `(?<=\\b(?:on|to|by|due|before|after|until|till|since|book|block|keep|reserve) )the (?!first|second|third)${ordinal}(?! (?:one|task|deal|lead|floor|visit|meeting|time|of)\\b)`,
  // "A visit for the twentieth at ten". The first ones are rather items of a list.
  `(?<=\\bfor )the (?!first|second|third)${ordinal}(?=[\\s.,!]*$| (?:at|from|around|about|with|to)\\b)`,
  // "A visit with Una the 20th half two"
  `the ${numberedDay}(?=,? (?:at|from|half|quarter|noon|\\d))`,
  'the day after tomorrow|the day before yesterday',
  `(?:the )?${weekday} after next`,
  `${number} (?:weeks?|days?) (?:from|after|on) (?:today|tomorrow|(?:next )?${weekday})|a week tomorrow|tomorrow week`,
  `(?:this|today|tomorrow|yesterday|(?:(?:next|this|this coming|last|coming) )?${weekday}) (?:morning|afternoon|evening)|(?:tomorrow|${weekday}),? in the (?:morning|afternoon|evening)`,
  `(?:the )?(?:end|last day) of (?:(?:the|this|next) (?:week|month|quarter|year)|${month}${year})`,
  `in (?:${number} (?:days?|weeks?|months?)|a fortnight)(?:['’]?s?['’]? time)?`,
  `${number} (?:days?|weeks?|months?) ago`,
  `${weekday} week`,
  `(?:next|this coming|this|last|coming) ${weekday}|${weekday}`,
  'yesterday|today|tomorrow|tonight',
];
export const dayWords = dayPatterns.join('|');
const holidays: Readonly<Record<string, string>> = {
  "new year['’]?s eve": '31 december',
  "new year(?:['’]?s day)?": '1 january',
  "(?:saint |st\\.? )?valentine['’]?s day": '14 february',
  'christmas eve': '24 december',
  'christmas(?: day)?': '25 december',
  "(?:saint|st\\.?) stephen['’]?s day|boxing day": '26 december',
  "(?:saint|st\\.?) patrick['’]?s day|paddy['’]?s day": '17 march',
};
const easterWords = 'easter(?: sunday| monday)?|good friday';
const holidayNames = `${Object.keys(holidays).join('|')}|${easterWords}`;
/**
 * Names of days in questions. In other requests, they can be a part of the text, as in "prepare the Christmas party".
 */
export const holidayWords = `(?:the day (?:after|before) )?(?:the )?(?:${holidayNames})(?!['’])`;
/** Periods in questions. In other requests, they can be a part of a name, as in "Service plan for 2027". */
export const questionPeriodWords = [
  '(?:q[1-4]|quarter [1-4]|(?:the )?(?:first|second|third|fourth) quarter),? (?:of )?20\\d\\d',
  '(?<=\\b(?:in|during|for|of|from|since|before|after|until|by|closing) )20\\d\\d(?![\\d.,/-]*\\d)',
  '(?<=\\b(?:on|at|over|during|for|before|by|after|until|till) )the weekend(?! of\\b)',
  `(?:the )?(?:first|second|third|fourth|last) (?:week|half) (?:of|in) ${month}`,
  "(?<=\\b(?:how(?:['’]s| is| does)|what does|what(?:['’]?s| is)|for|during) )(?:my|the) (?:week|day|month)(?= look| like|[\\s.?!]*$)(?!.*\\b(?:today|tomorrow|next|this|\\w+day|on (?:the )?(?:\\d+(?:st|nd|rd|th)?|" +
    ordinal +
    '))\\b)',
].join('|');
/** Repeated days, as in "deals closing on a Friday". Searches can't filter by them. */
export const repeatedDayWords = `(?:on )?(?:an?|any|every|each) (?:${weekday}|weekend|weekday)(?! (?:morning|afternoon|evening))|(?:on )(?:${weekday}|weekend|weekday)s`;
/**
 * "Thursday next week", "the end of next week" and "the last Friday of January" are single days. Read it before periods
 * such as "next week".
 */
export const dayInWeekWords = `(?:the )?(?:${Object.keys(holidays).join('|')}) next year|(?:the )?(?:first|second|third|fourth|last) ${weekday} (?:of|in) (?:(?:the|this|next) month|${month})|(?:this day|today) week|${weekday}(?: morning| afternoon| evening)?,? (?:of |in )?(?:next|this|last) week|(?:next|this|last) week,? (?:on )?${weekday}(?: morning| afternoon| evening)?|(?:the )?(?:end|last day) of (?:this|next) (?:week|month|quarter|year)|(?<=\\b(?:since|from|after|before|until|till|by) )(?:the )?(?:start|beginning|first day) of (?:(?:the|this|next|last) (?:week|month|quarter|year)|${month}${year})`;
/** Days that refer to the last question, as in "and the day after?" or "am I free then". */
export const referredDayWords =
  `(?:the )?${weekday} (?:after|before)(?: that)?(?=[\\s?.!]*$)|the following ${weekday}|` +
  '(?<=^(?:(?:and|or|ok|so|anything|(?:what|how) about)[\\s,]+)+)(?:in )?the (?:morning|afternoon|evening)(?=[\\s?.!]*$)|' +
  '(?:the )?(?:next|following) day|the day (?:after|before)(?: that)?(?=[\\s?.!]*$)|' +
  '(?:on )?(?:that|the same) day|(?<=\\b(?:free|busy|available|on|planned|booked|meeting|seeing|due) )then(?=[\\s?.!]*$)';
export const durationWords = [
  "between christmas and (?:the )?new year(?:[’']s)?",
  "(?<!\\b(?:after|since|from) (?:the )?)(?:the )?new year(?!['’]?s)",
  'this (?:week|month|quarter|year) (?:and|or) (?:the )?next(?: one)?(?=[\\s.!?]*$)',
  `(?:from|between) ${month} (?:to|until|till|and) ${month}(?: \\d{4})?`,
  `(?:from|between) (?:${dayOfMonth}|${dayWords}|now) (?:to|until|till|and) (?:${dayWords})`,
  `(?<=\\b(?:in|over|during|within) )the (?:last|past) (?:week|month|year)(?! of\\b)`,
  `(?:the )?week (?:of|beginning|starting|commencing) (?:the )?(?:${numberedDay}|${dayWords})`,
  `(?:last|past|this|next) (?:${periodNames.join('|')}|weekend)(?! of\\b)`,
  'the (?:week|month|quarter|year) (?:after(?: next| that|(?=[?.!]*$))|before(?: last| that|(?=[?.!]*$)))',
  'the following (?:week|month|quarter|year)',
  `(?:last|past|next|within) ${number} (?:days|weeks|months|years)`,
  `(?<=\\b(?:in|to|from|this|next|last|for|during|until|by|before|after|since|about|closing|closes?|just|only|show|show me|my|early|late|(?:half|part|beginning|start|weeks?|days) of) |^and |${month} (?:and|or) )${month}(?: \\d{4})?(?! (?:\\d|${dayOfMonth}\\b))`,
  `(?<=\\bfrom )${month}(?= on(?:wards?)?\\b)`,
  // "A deal for Mallow, 80k, March"
  `(?<=, )${month}(?=[\\s.!]*$|,)`,
  '(?:the )?(?:first|second|third|fourth) quarter|q[1-4]|quarter [1-4]',
  // In "customers I haven't seen in three months", the period is the last three months.
  `(?<=(?:\\b(?:have|has|had|did|was|were)(?:n['’]t| not)|\\b(?:i|we)['’]?ve not|\\bnot (?:been|seen|met|visited|called|contacted)|\\bnever)\\b.* )(?:in|for) ${number} (?:days?|weeks?|months?)`,
].join('|');

const tens = 'twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety';
const shiftNumber = `(?:half an|\\d+[.,]\\d+|(?:(?:${tens})[- ])?${number}|fifteen|${tens})`;
/** How long an appointment takes, as in "for two hours" or "a 90-minute meeting". */
export const lengthWords = `(?<!\\b(?:in|after|within|half|at) )(?:(?:for|lasting) (?:about |around |roughly )?)?${shiftNumber}(?: and a half)?[- ]?(?:min(?:ute)?s?|h(?:ou)?rs?)(?: and a half)?(?! (?:ago|later|earlier)\\b)`;
/** How far to move a date, as in "push it back an hour" or "by an hour and a half". */
export const shiftWords = `(?<!\\b(?:in|next|last) )(?:by )?${shiftNumber}(?: and a half)? (?:min(?:ute)?s?|h(?:ou)?rs?|days?|weeks?|months?)(?: and a half)?(?! (?:time|ago|from|after|today|tomorrow|on ${weekday})\\b)`;

const hour = `(?:\\d{1,2}|${numberNames.join('|')})`;
const minutes = '(?:half|quarter|five|ten|twenty(?:[- ]five)?|\\d{1,2})';
/** Words after a time, such as "o'clock" or "in the morning". */
const afterTime = `(?: ?[ap]\\.?m\\b\\.?| o['’]?clock| hours?\\b|ish\\b)?(?: sharp\\b)?(?: in the (?:morning|afternoon|evening)\\b)?`;
// "9 to 12" is a period.
const relativeTime = `(?:half|(?:a )?(?!(?!(?:5|10|20|25) )\\d+ to )${minutes}(?: minutes?)? (?:past|to)) ${hour}${afterTime}`;
const numericTime = `(?:\\d{1,2}[:.]\\d\\d|\\d{1,2}h(?:\\d\\d)?|(?:[01]?\\d|2[0-4])(?!\\d))${afterTime}`;
const clockTime = `(?:${relativeTime}|(?:[01]\\d|2[0-3])[0-5]\\d|${numericTime}|(?:${numberNames.join('|')})(?: (?:thirty|fifteen|forty[- ]five))?${afterTime}|noon|midday)`;
/**
 * Text that can follow a time. Without it, the "20" in "about 20 pallets" would be a time. Days have already been
 * replaced with spaces.
 */
const clauseEnd = `(?=[\\s,.!?]*$|\\s{3}|,? (?:to|on|with|for|about|in|if|instead|please|thanks)\\b)`;
/** The "to 4pm" in "from 2 to 4pm". */
export const endTimeWords = `(?<=(?:\\b(?:from|between|(?:make|move|change|push) (?:it|this|that)(?: to)?) |\\s{3}(?:, )?)${numericTime}\\s*)(?:to|until|till|and|-|–) ?${clockTime}`;
/** The "10" in "a call on Friday 10". Other entities before it, such as the day, have been replaced with spaces. */
export const hourAfterDayWords = `(?<=\\s{3}(?:, )?)\\d{1,2}(?:[:.]\\d\\d)?(?=[\\s,.!?]*$|\\s{3}|,? +(?:to|until|till|for|with|about|at|in|sharp)\\b| ?[-–])`;
/** The "two" in "after two", for questions. */
export const hourLimitWords = `(?<=\\b(?:after|before|until|till|by) )${hour}(?:[:.]\\d\\d)?${clauseEnd}|(?<=\\b(?:my|the) )\\d{1,2}[.:]\\d\\d`;
/** The "5" in "finish the report by 5", for new records. */
export const deadlineWords = `(?<=\\b(?:before|by) )${hour}(?:[:.]\\d\\d)?(?=[\\s.!]*$|\\s{3})`;
/** The "after lunch" in "remind me to call him after lunch", for new records. */
export const mealTimeWords = '(?:after|before) lunch|at lunch(?:time)?';
const movedTo =
  '\\b(?:move|push|shift|put|change|reschedule|postpone) (?:it|this|that)(?: back| forward| out)? (?:to|for) |' +
  "^(?:move|push|shift|bring|reschedule|postpone) +(?:(?!\\bto\\b)[\\p{L}\\d:.’']+ +){1,8}to ";
export const timeWords = [
  `(?:from|between) ${clockTime}(?=\\s*$|\\s)`,
  `in (?:half an|${number}) (?:minutes?|hours?)`,
  // In "met Una an hour ago, remind me to call her", it isn't the time of the task.
  `(?:half an|${number}) (?:minutes?|hours?) ago(?:(?<=^log an? .*)|(?=.*\\blog an? ))`,
  `(?:at|@)(?: about| around)? ?${clockTime}`,
  `(?:about|around) ${clockTime}${clauseEnd}`,
  // "Make it 4"
  `(?<=${movedTo}|\\bmake (?:it|this|that) )${clockTime}(?=[\\s.!?]*$|,\\s|,? (?:instead|please|on|and)\\b|\\s{3}|\\s(?:to|until|till) )`,
  // "No, 4", "no wait ten", but not "no one"
  `(?<=^(?:(?:no|nah|sorry|actually|wait|oh|ah|hang on|hold on),? )+)(?:${numericTime}|(?!one(?!\\p{L}))(?:${numberNames.join('|')}))(?=[\\s.!]*$)`,
  relativeTime,
  `(?:${numberNames.join('|')}) ?(?:[ap]\\.?m\\b\\.?|o['’]?clock)`,
  `\\d{1,2}:\\d\\d${afterTime}|\\d{1,2}(?:[.]\\d\\d)? ?[ap]\\.?m\\b\\.?|\\d{1,2}(?: o['’]?clock|ish)|noon|midday`,
].join('|');

export interface Span {
  readonly startDate: number;
  readonly endDate: number;
}

/** The user's local date and time. Without a time zone, the server's is used. */
export class UserTime {
  /** The user's local time, stored as if it were UTC. */
  readonly #wall: Date;

  constructor(
    private readonly now: Date,
    private readonly zone?: string,
    /** The period of the user's last question, for "the week after". */
    readonly lastPeriod?: Span,
    /** Whether the utterance continues the last question, as in "and on Friday?". */
    readonly isContinuation = false,
  ) {
    this.#wall = new Date(now.getTime() + this.#offsetAt(now.getTime()));
  }

  get today(): readonly [year: number, month: number, day: number] {
    return [this.#wall.getUTCFullYear(), this.#wall.getUTCMonth(), this.#wall.getUTCDate()];
  }

  get weekday(): number {
    return this.#wall.getUTCDay();
  }

  /** Returns the same time after a question about a week, in which "Wednesday" is a day of that week. */
  inWeek(week: Span): UserTime {
    return new UserTime(this.now, this.zone, week, true);
  }

  /** Returns the moment at which the user's clock shows this time. Days and months that are out of range roll over. */
  momentOf(year: number, month: number, day: number, hour = 0, minute = 0): number {
    const wall = Date.UTC(year, month, day, hour, minute);
    // The first offset can be wrong in the night when the clocks change, so it's calculated again for the result.
    return wall - this.#offsetAt(wall - this.#offsetAt(wall));
  }

  /** Returns the time in a number of minutes from now, without seconds. */
  momentIn(minutes: number): number {
    return this.momentOf(...this.today, this.#wall.getUTCHours(), this.#wall.getUTCMinutes() + minutes);
  }

  #offsetAt(moment: number): number {
    const wall = new Date(moment).toLocaleString('sv', { timeZone: this.zone });
    return Date.parse(`${wall.replace(' ', 'T')}Z`) - Math.floor(moment / 1000) * 1000;
  }
}

type Day = readonly [year: number, month: number, day: number];

/** Returns the span from midnight of `from` to the last millisecond before `to`. */
const spanOf = (from: Day, to: Day, time: UserTime): Span => ({
  startDate: time.momentOf(...from),
  endDate: time.momentOf(...to) - 1,
});

function spanAround(unit: string, offset: number, time: UserTime): Span {
  const [year, month, day] = time.today;
  const monday = day - ((time.weekday + 6) % 7);
  const quarter = month - (month % 3);
  switch (unit) {
    case 'week':
      return spanOf([year, month, monday + 7 * offset], [year, month, monday + 7 * (offset + 1)], time);
    case 'month':
      return spanOf([year, month + offset, 1], [year, month + offset + 1, 1], time);
    case 'quarter':
      return spanOf([year, quarter + 3 * offset, 1], [year, quarter + 3 * (offset + 1), 1], time);
    case 'year':
      return spanOf([year + offset, 0, 1], [year + offset + 1, 0, 1], time);
    default:
      return spanOf([year, month, day + offset], [year, month, day + offset + 1], time);
  }
}

const offsets: Readonly<Record<string, number>> = { last: -1, past: -1, this: 0, next: 1 };

/** Reads a number such as "3", "three" or "a". */
function readCount(words: string): number {
  if (words.startsWith('a couple')) return 2;
  return /^an?$/.test(words) ? 1 : numberNames.indexOf(words) + 1 || Number(words);
}

/**
 * Adds the year to a day and month. If the user didn't say it, returns the next such day, or the last one if `isPast`
 * is true.
 */
function findDate(day: number, monthIndex: number, year: string | undefined, time: UserTime, isPast: boolean): Day {
  if (year) return [Number(year) + (year.length === 2 ? 2000 : 0), monthIndex, day];
  const [thisYear, thisMonth, today] = time.today;
  const difference = monthIndex - thisMonth || day - today;
  if (isPast) return [difference > 0 ? thisYear - 1 : thisYear, monthIndex, day];
  return [difference < 0 ? thisYear + 1 : thisYear, monthIndex, day];
}

/** Replaces a spelled-out day of the month with its number: "the second of January" becomes "the 2 of January". */
const withDigits = (words: string): string =>
  words
    .replace(/^mid[- ]/, '15 ')
    .replace(new RegExp(`\\b${ordinal}\\b`, 'g'), (name) => String(ordinals.indexOf(name.replace(' ', '-')) + 1));

const indexOfMonth = (words: string) => months.findIndex((name) => new RegExp(`(?<!\\p{L})${name}`, 'u').test(words));

/** Returns the calendar date in words such as "8 January" or "2027-01-04". Undefined if there is none. */
function readDate(words: string, time: UserTime, isPast: boolean): Day | undefined {
  const [, isoYear, isoMonth, isoDay] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(words) ?? [];
  if (isoYear) return [Number(isoYear), Number(isoMonth) - 1, Number(isoDay)];
  const [, day, monthNumber, shortYear] = /^(\d{1,2})[./](\d{1,2})[./]?(\d{2,4})?$/.exec(words) ?? [];
  // "12/25" can only be American.
  const [dayNumber, monthIndexOfNumber] =
    Number(monthNumber) > 12 ? [Number(monthNumber), Number(day) - 1] : [Number(day), Number(monthNumber) - 1];
  if (day) return findDate(dayNumber, monthIndexOfNumber, shortYear, time, isPast);
  const [, dayInText] = /(?<!\d)(\d{1,2})(?:st|nd|rd|th)?(?!\d)/.exec(words) ?? [];
  const [yearInText] = /\d{4}/.exec(words) ?? [];
  const monthIndex = indexOfMonth(words.replace(new RegExp(weekday), ''));
  if (dayInText && monthIndex >= 0) return findDate(Number(dayInText), monthIndex, yearInText, time, isPast);
  if (!dayInText || !new RegExp(`^(?:the|${weekday},?) (?:the )?\\d|^${numberedDay}$`).test(words)) return undefined;
  // After "the 2nd of February", "and the 3rd" is in February, too.
  const lastDay = time.isContinuation && !isPast ? time.lastPeriod?.startDate : undefined;
  const distance = lastDay ? Math.round((lastDay - dayAway(0, 'day', time).startDate) / DAY) : 0;
  const [thisYear, thisMonth, today] = time.today;
  const first = new Date(Date.UTC(thisYear, thisMonth, today + Math.max(distance, 0)));
  // After "18 January", "and on the 17th" is the day before, but after "30 January", "and on the 2nd" is in February.
  const sameMonth = Date.UTC(first.getUTCFullYear(), first.getUTCMonth(), Number(dayInText));
  const isNear = distance > 0 && first.getTime() - sameMonth < 15 * DAY;
  const isOver = sameMonth < Date.UTC(thisYear, thisMonth, today);
  const isNextMonth = !isPast && Number(dayInText) < first.getUTCDate() && (isOver || !isNear);
  return [first.getUTCFullYear(), first.getUTCMonth() + (isNextMonth ? 1 : 0), Number(dayInText)];
}

/** Returns the day that is a number of days, weeks or months away from today. */
function dayAway(count: number, unit: string, time: UserTime): Span {
  const [year, month, day] = time.today;
  const days = unit.startsWith('week') ? 7 * count : unit.startsWith('day') ? count : 0;
  const months = unit.startsWith('month') ? count : unit.startsWith('year') ? 12 * count : 0;
  return spanOf([year, month + months, day + days], [year, month + months, day + days + 1], time);
}

const relativeDays: Readonly<Record<string, number>> = {
  'the day before yesterday': -2,
  yesterday: -1,
  today: 0,
  tonight: 0,
  tomorrow: 1,
  'the day after tomorrow': 2,
};

/** Returns the number of days until a weekday. "Next Friday" is in the next week. */
function daysUntil(weekdayIndex: number, which: string | undefined, time: UserTime, isPast: boolean): number {
  const ahead = (weekdayIndex - time.weekday + 7) % 7;
  const sinceMonday = (day: number) => (day + 6) % 7;
  const inThisWeek = sinceMonday(weekdayIndex) - sinceMonday(time.weekday);
  if (which === 'next') return inThisWeek + 7;
  if (which === 'this') return inThisWeek;
  const lastPeriod = which || !time.isContinuation ? undefined : time.lastPeriod;
  const daysToPeriod = lastPeriod && Math.round((lastPeriod.startDate - dayAway(0, 'day', time).startDate) / DAY);
  // After "next week", "and on Friday?" means the one in that week, and after "next Thursday", the day after it.
  if (daysToPeriod && daysToPeriod > 0 && lastPeriod.endDate - lastPeriod.startDate < 8 * DAY)
    return daysToPeriod + ((weekdayIndex - time.weekday - daysToPeriod + 7 * 100) % 7);
  return which === 'last' || isPast ? ahead - 7 : ahead || 7;
}

/** First and last hour of the parts of a day. */
const dayParts: Readonly<Record<string, readonly [number, number]>> = {
  morning: [0, 12],
  afternoon: [12, 18],
  evening: [18, 24],
};

/** Returns Easter Sunday of a year as a day of March, which can be greater than 31. */
function findEaster(year: number): number {
  const century = Math.floor(year / 100);
  const moon = (19 * (year % 19) + century - Math.floor(century / 4) - Math.floor((8 * century + 13) / 25) + 15) % 30;
  const fullMoon =
    moon - Math.floor(moon / 28) * (1 - Math.floor(29 / (moon + 1)) * Math.floor((21 - (year % 19)) / 11));
  const weekday = (year + Math.floor(year / 4) + fullMoon + 2 - century + Math.floor(century / 4)) % 7;
  return fullMoon - weekday + 28;
}

/** Returns a day such as "the last Friday of January". */
function weekdayOfMonth(place: string, weekdayIndex: number, monthName: string, time: UserTime, isPast: boolean): Span {
  const { startDate, endDate } = /month$/.test(monthName)
    ? spanAround('month', monthName.startsWith('next') ? 1 : 0, time)
    : daysOf(monthName, time, isPast);
  const days = Array.from({ length: 31 }, (_, index) => {
    const distance = Math.round((startDate - dayAway(0, 'day', time).startDate) / DAY) + index;
    return { distance, ...dayAway(distance, 'day', time) };
  }).filter((day) => day.endDate <= endDate && (time.weekday + day.distance + 700) % 7 === weekdayIndex);
  const day = place === 'last' ? days.at(-1) : days[['first', 'second', 'third', 'fourth'].indexOf(place)];
  return dayAway(day?.distance ?? 0, 'day', time);
}

/** Returns the day that the words refer to, or a part of it. */
function dayOf(spokenWords: string, time: UserTime, isPast: boolean): Span {
  const [, side, neighbor] =
    new RegExp(`^the day (after|before) ((?:the )?(?:${holidayNames}))$`).exec(spokenWords) ?? [];
  if (neighbor) {
    const { startDate } = dayOf(neighbor, time, isPast);
    const distance = Math.round((startDate - dayAway(0, 'day', time).startDate) / DAY);
    return dayAway(distance + (side === 'after' ? 1 : -1), 'day', time);
  }
  if (new RegExp(`^(?:the )?(?:${easterWords})$`).test(spokenWords)) {
    const [thisYear] = time.today;
    const distance = spokenWords.includes('friday') ? -2 : spokenWords.includes('monday') ? 1 : 0;
    const days = [thisYear - 1, thisYear, thisYear + 1].map((year) => {
      const day = findEaster(year) + distance;
      return spanOf([year, 2, day], [year, 2, day + 1], time);
    });
    const now = time.momentIn(0);
    const found = isPast
      ? days.findLast(({ startDate }) => startDate <= now)
      : days.find(({ endDate }) => endDate > now);
    return found ?? dayAway(0, 'day', time);
  }
  const isNextYear = / next year$/.test(spokenWords);
  const holidayName = spokenWords.replace(/^the | next year$/g, '');
  const holiday = Object.entries(holidays).find(([name]) => new RegExp(`^(?:${name})$`).test(holidayName));
  const words = holiday ? `${holiday[1]}${isNextYear ? ` ${time.today[0] + 1}` : ''}` : spokenWords;
  const [, part = ''] = /\b(morning|afternoon|evening)\b/.exec(words) ?? [];
  const day =
    part &&
    words
      .replace(part, '')
      .replace(/[\s,]+/g, ' ')
      .trim()
      .replace(/ in the$/, '');
  const hours = dayParts[part];
  if (day && hours) {
    const { startDate } = dayOf(day === 'this' ? 'today' : day, time, isPast);
    const [from, to] = hours.map((hour) => startDate + (hour * DAY) / 24);
    return { startDate: from ?? startDate, endDate: (to ?? startDate) - 1 };
  }
  const [, place = '', nameOfDay = '', monthName = ''] =
    new RegExp(`^(?:the )?(\\w+) (${weekday}) (?:of|in) (.+)$`).exec(words) ?? [];
  if (place) return weekdayOfMonth(place, weekdays.indexOf(nameOfDay), monthName, time, isPast);
  const [, dayAfterNext = ''] = /^(?:the )?(\w+) after next$/.exec(words) ?? [];
  if (dayAfterNext) return dayAway(daysUntil(weekdays.indexOf(dayAfterNext), 'next', time, false) + 7, 'day', time);
  if (/^(?:this day|today) week$/.test(words)) return dayAway(7, 'day', time);
  const relativeDay = relativeDays[words];
  if (relativeDay !== undefined) return dayAway(relativeDay, 'day', time);
  const date = readDate(withDigits(words), time, isPast);
  if (date) return spanOf(date, [date[0], date[1], date[2] + 1], time);
  const [, which = '', period] =
    /(?:end|last day|start|beginning|first day) of (?:(the|this|next|last) )?(.+)/.exec(words) ?? [];
  if (period) {
    const { startDate, endDate } = which ? spanAround(period, offsets[which] ?? 0, time) : daysOf(period, time, isPast);
    const isStart = /\b(?:start|beginning|first day) of\b/.test(words);
    return isStart ? { startDate, endDate: startDate + DAY - 1 } : { startDate: endDate + 1 - DAY, endDate };
  }
  const [, whichWeek] = /\b(next|this|last) week\b/.exec(words) ?? [];
  const spokenWeekday = weekdays.findIndex((name) => words.includes(name));
  if (whichWeek && spokenWeekday >= 0)
    return dayAway(daysUntil(spokenWeekday, 'this', time, false) + 7 * (offsets[whichWeek] ?? 0), 'day', time);
  const [, laterDay] = /^(\w+) week$/.exec(words) ?? [];
  const [, distance = 'a', distanceUnit = 'week', firstDay = laterDay] =
    /^(.+?) (week|day)s? (?:(?:from|after|on) )?(?:next )?(\w+)$/.exec(words) ?? [];
  const daysToFirst =
    firstDay && (relativeDays[firstDay] ?? daysUntil(weekdays.indexOf(firstDay), undefined, time, false));
  if (typeof daysToFirst === 'number' && !words.endsWith(' ago') && !words.endsWith(' time')) {
    return dayAway(daysToFirst + readCount(distance) * (distanceUnit === 'week' ? 7 : 1), 'day', time);
  }
  const [, count, unit, ago] =
    /^(?:in )?(.+?) (days?|weeks?|months?)( ago)?(?:['’]?s?['’]? time)?$/.exec(
      words.replace('a fortnight', 'two weeks'),
    ) ?? [];
  if (count && unit) return dayAway(readCount(count) * (ago ? -1 : 1), unit, time);
  const [, position, name = ''] = /^(?:(next|this|last) )?(\w+)$/.exec(words.replace(/^(?:this )?coming /, '')) ?? [];
  const days = daysUntil(weekdays.indexOf(name), position, time, isPast);
  // On a Thursday, "make it this Monday" means the next one.
  return dayAway(position === 'this' && days < 0 && !isPast ? days + 7 : days, 'day', time);
}

/** Returns how many weeks, months, quarters or years the last question's period is away. Undefined if it's far away. */
function findOffset(unit: string, time: UserTime): number | undefined {
  const lastDay = time.lastPeriod?.startDate;
  if (lastDay === undefined) return undefined;
  const offsets = Array.from({ length: 25 }, (_, index) => index - 12);
  return offsets.find((offset) => {
    const { startDate, endDate } = spanAround(unit, offset, time);
    return startDate <= lastDay && lastDay <= endDate;
  });
}

/** Returns the week, from Monday to Sunday, that contains a moment. */
function daysOfWeek(moment: number, time: UserTime): Span {
  const thisWeek = spanAround('week', 0, time);
  return spanAround('week', Math.floor((moment - thisWeek.startDate) / (7 * DAY) + 0.01), time);
}

/** Returns the days of a period. */
function daysOf(spokenWords: string, time: UserTime, isPast: boolean): Span {
  const [, spokenQuarterYear] = /(20\d\d)$/.exec(spokenWords) ?? [];
  if (/^20\d\d$/.test(spokenWords)) return spanOf([Number(spokenWords), 0, 1], [Number(spokenWords) + 1, 0, 1], time);
  const words = withDigits(spokenWords)
    .replace(/^(?:in|for) /, 'last ')
    .replace(/^within /, isPast ? 'last ' : 'next ');
  // "In the last month" means the last 30 days or so, and "last month" means the previous calendar month.
  const [, rollingPeriod] = /^the (?:last|past) (\w+)$/.exec(words) ?? [];
  if (rollingPeriod) return daysOf(`last 1 ${rollingPeriod}s`, time, isPast);
  const [, period, side, isFixed] =
    /^the (\w+) (after|before)( next| last)?/.exec(words.replace(/^the following (\w+)/, 'the $1 after')) ?? [];
  if (period) {
    const lastOffset = isFixed ? undefined : findOffset(period, time);
    const direction = side === 'after' ? 1 : -1;
    return spanAround(period, (lastOffset ?? direction) + direction, time);
  }
  const [, dayOfWeek] = /^(?:the )?week (?:of|beginning|starting|commencing) (?:the )?(.+)$/.exec(words) ?? [];
  if (dayOfWeek) {
    const { startDate } = dayOf(/^\d+\w\w$/.test(dayOfWeek) ? `the ${dayOfWeek}` : dayOfWeek, time, isPast);
    return daysOfWeek(startDate, time);
  }
  if (words.startsWith('between christmas and')) {
    const [thisYear, month, day] = time.today;
    const isOver = (month === 0 && day === 1) || (isPast && !(month === 11 && day > 24));
    const christmas = isOver ? thisYear - 1 : thisYear;
    return spanOf([christmas, 11, 25], [christmas + 1, 0, 2], time);
  }
  if (words.endsWith('new year')) return spanAround('year', 1, time);
  const [, part, partUnit, monthOfPart = ''] = /^(?:the )?(\d|last) (week|half) (?:of|in) (.+)$/.exec(words) ?? [];
  if (part) {
    const start = new Date(daysOf(monthOfPart, time, isPast).startDate + DAY / 2);
    const [partYear, partMonth] = [start.getUTCFullYear(), start.getUTCMonth()];
    const lastDay = new Date(Date.UTC(partYear, partMonth + 1, 0)).getUTCDate();
    const length = partUnit === 'half' ? 15 : 7;
    const first = part === 'last' ? lastDay - length + 1 : length * (Number(part) - 1) + 1;
    const end = partUnit === 'half' && part === '2' ? lastDay + 1 : first + length;
    return spanOf([partYear, partMonth, first], [partYear, partMonth, end], time);
  }
  const [, unitOfBoth] = /^this (\w+) (?:and|or)/.exec(words) ?? [];
  if (unitOfBoth) {
    const { startDate } = spanAround(unitOfBoth, 0, time);
    return { startDate, endDate: spanAround(unitOfBoth, 1, time).endDate };
  }
  const quarterNumber = Number(/^q(?:uarter )?(\d)|^(?:the )?(\d) quarter/.exec(words)?.slice(1).join(''));
  if (quarterNumber) {
    const [thisYear, thisMonth] = time.today;
    const difference = quarterNumber - 1 - Math.floor(thisMonth / 3);
    const quarterYear = spokenQuarterYear
      ? Number(spokenQuarterYear)
      : thisYear + (isPast ? (difference > 0 ? -1 : 0) : difference < 0 ? 1 : 0);
    return spanOf([quarterYear, 3 * quarterNumber - 3, 1], [quarterYear, 3 * quarterNumber, 1], time);
  }
  const [, from, to] = /^(?:from|between) (.+?) (?:to|until|till|and) (.+)$/.exec(words) ?? [];
  if (from && to && isMonth.test(from)) {
    const end = daysOf(to, time, isPast).endDate;
    const start = daysOf(`${from}${/ \d{4}$/.exec(to)?.[0] ?? ''}`, time, isPast).startDate;
    const [year, monthIndex] = [new Date(start).getUTCFullYear(), indexOfMonth(from)];
    // "From November to January" begins in the year before.
    return { startDate: start < end ? start : time.momentOf(year - 1, monthIndex, 1), endDate: end };
  }
  if (from && to) {
    const last = dayOf(to, time, isPast);
    if (from === 'now') return { startDate: dayAway(0, 'day', time).startDate, endDate: last.endDate };
    // In "between 4 and 8 January", only the last day has a month.
    const isDayOnly = /^(?:the )?\d{1,2}(?:st|nd|rd|th)?$/.test(from);
    const first = dayOf(isDayOnly ? to.replace(/\d{1,2}(?!\d)/, /\d+/.exec(from)?.[0] ?? '') : from, time, isPast);
    // On a Tuesday, "from Monday to Wednesday" means the next Monday and the Wednesday after it.
    const extraDays = weekdays.includes(to) && last.startDate < first.startDate ? 7 : 0;
    return { startDate: first.startDate, endDate: last.endDate + extraDays * DAY };
  }
  const [which = '', ...rest] = words.split(/\s+/);
  const unit = rest.at(-1) ?? '';
  const [year, month, day] = time.today;
  if (unit === 'weekend') {
    const saturday = day - ((time.weekday + 6) % 7) + 5 + 7 * (offsets[which] ?? 0);
    return spanOf([year, month, saturday], [year, month, saturday + 2], time);
  }
  if (rest.length > 1 && which in offsets) {
    const count = readCount(rest.slice(0, -1).join(' '));
    const away = dayAway(which === 'next' ? count : -count, unit, time);
    const today = dayAway(0, 'day', time);
    return which === 'next'
      ? { startDate: today.startDate, endDate: away.endDate }
      : { startDate: away.startDate, endDate: today.endDate };
  }
  const monthIndex = which in offsets ? -1 : indexOfMonth(words);
  if (monthIndex >= 0) {
    const isOver = monthIndex < month;
    const impliedYear = isPast ? year - (monthIndex > month ? 1 : 0) : year + (isOver ? 1 : 0);
    const spokenYear = Number(/\d{4}/.exec(words)?.[0] ?? impliedYear);
    return spanOf([spokenYear, monthIndex, 1], [spokenYear, monthIndex + 1, 1], time);
  }
  return spanAround(unit, offsets[which] ?? 0, time);
}

export const readDuration = (words: string, time: UserTime, isPast = false): JsonObject => ({
  originalString: words,
  entityName: 'DURATION',
  ...daysOf(words, time, isPast),
});

export function readDay(words: string, time: UserTime, isPast = false): JsonObject {
  const days = dayOf(words, time, isPast);
  return { originalString: words, entityName: 'DATE', date: days.startDate + DAY / 2, ...days };
}

/** Reads a day that refers to the last question. Undefined if that question had no period. */
export function readReferredDay(words: string, time: UserTime): JsonObject | undefined {
  if (!time.lastPeriod) return undefined;
  const { startDate, endDate } = time.lastPeriod;
  const isLater = /\b(?:next|following|after)\b/.test(words);
  const isEarlier = /\bbefore\b/.test(words);
  // After "next week", "that day" is a day of an answer, which the service doesn't know.
  if (/^(?:on )?(?:that|the same) day$/.test(words) && endDate - startDate > DAY) return undefined;
  const dayFrom = (moment: number, days: number) => {
    const distance = Math.floor((moment - dayAway(0, 'day', time).startDate) / DAY);
    // Days on which the clocks change have 23 or 25 hours.
    const index = [distance - 1, distance, distance + 1].find((each) => dayAway(each, 'day', time).endDate >= moment);
    return dayAway((index ?? distance) + days, 'day', time);
  };
  const [part] = Object.keys(dayParts).filter((name) => words.endsWith(name));
  const hours = part && dayParts[part];
  // After "Sunday and Monday", it isn't clear which morning is meant.
  if (hours && endDate - startDate > 1.5 * DAY) return undefined;
  if (hours) {
    const { startDate: midnight } = dayFrom(startDate, 0);
    const [from, to] = hours.map((hour) => midnight + (hour * DAY) / 24);
    const span = { startDate: from ?? midnight, endDate: (to ?? midnight) - 1 };
    return { originalString: words, entityName: 'DATE', date: span.startDate, ...span };
  }
  const spokenWeekday = weekdays.findIndex((name) => words.includes(name));
  if (spokenWeekday >= 0) {
    const lastDay = isEarlier ? startDate : endDate;
    const lastWeekday = (time.weekday + Math.floor((lastDay - dayAway(0, 'day', time).startDate) / DAY) + 700) % 7;
    const daysAhead = ((spokenWeekday - lastWeekday + 6) % 7) + 1;
    const next = dayFrom(lastDay, isEarlier && daysAhead < 7 ? daysAhead - 7 : isEarlier ? -7 : daysAhead);
    return { originalString: words, entityName: 'DATE', date: next.startDate + DAY / 2, ...next };
  }
  const day = isLater ? dayFrom(endDate, 1) : isEarlier ? dayFrom(startDate, -1) : time.lastPeriod;
  return { originalString: words, entityName: 'DATE', date: day.startDate + DAY / 2, ...day };
}

const minuteNames: Readonly<Record<string, number>> = {
  five: 5,
  ten: 10,
  fifteen: 15,
  quarter: 15,
  twenty: 20,
  'twenty-five': 25,
  half: 30,
  thirty: 30,
  'forty-five': 45,
};

/** Returns hours and minutes, and "a" or "p" if the user said whether it's morning or afternoon. */
function readClock(words: string) {
  const text = words.replace(/^(?:(?:from|between|to|until|till|and|at|around|about|a)\b|[@–-]|\s)+/, '');
  const [, amOrPm = undefined] = /(?<=[\d\s])([ap])\.?m\b/.exec(text) ?? [];
  const [, partOfDay] = /in the (morning|afternoon|evening)/.exec(text) ?? [];
  const half = amOrPm ?? (partOfDay && (partOfDay === 'morning' ? 'a' : 'p'));
  if (/^(?:after )?lunch/.test(text)) return { hours: 13, minutes: 0, amOrPm: 'p' };
  if (/^(?:noon|midday|before lunch)/.test(text)) return { hours: 12, minutes: 0, amOrPm: 'p' };
  const readMinutes = (name = '0') => minuteNames[name.replace(' ', '-')] ?? Number(name);
  const readHour = (name = '') => numberNames.indexOf(name) + 1 || Number(name);
  const [, part, direction = 'past', nextHour] =
    /^(half|[\w-]+(?: five)?)(?: minutes?)? (past|to) (\d+|[a-z]+)/.exec(text) ??
    /^(half)()? (\d+|[a-z]+)/.exec(text) ??
    [];
  if (part) {
    const minutes = readMinutes(part);
    const hours = readHour(nextHour);
    return direction === 'to'
      ? { hours: hours - 1, minutes: 60 - minutes, amOrPm: half }
      : { hours, minutes, amOrPm: half };
  }
  const [, digits, digitsAfter] = /^(\d{1,2})(?:[:.h]?(\d\d))?/.exec(text) ?? [];
  if (digits) return { hours: Number(digits), minutes: Number(digitsAfter ?? 0), amOrPm: half };
  const [, name, minuteName] = /^(\w+)(?: (thirty|fifteen|forty[- ]five))?/.exec(text) ?? [];
  return { hours: readHour(name), minutes: readMinutes(minuteName), amOrPm: half };
}

/**
 * Reads a time. `end` contains the words for the end of a period: in "from 2 to 4pm", both times are in the afternoon.
 */
export function readTime(words: string, time: UserTime, end = ''): JsonObject {
  const [, count, unit] = /^in (.+?) (minute|hour)/.exec(words) ?? /^(.+?) (minute|hour)s? ago/.exec(words) ?? [];
  if (count && unit) {
    const distance = (count === 'half an' ? 0.5 : readCount(count)) * (unit === 'hour' ? 60 : 1);
    const minutes = words.endsWith(' ago') ? -distance : distance;
    return { originalString: words, entityName: 'TIME', date: time.momentIn(minutes), hasTime: true };
  }
  const { hours, minutes, amOrPm } = readClock(words);
  const last = readClock(end);
  const isSameHalf = last.amOrPm !== undefined && hours % 12 <= last.hours % 12;
  const half = amOrPm ?? (isSameHalf ? last.amOrPm : undefined);
  // Early hours mean the afternoon, since nobody calls a customer at three in the morning.
  const isAfternoon = half ? half === 'p' : hours < 7;
  const date = time.momentOf(...time.today, (half ? hours % 12 : hours) + (isAfternoon ? 12 : 0), minutes);
  return { originalString: words, entityName: 'TIME', date, hasTime: true };
}
