/*
 * Combines two days or periods into one span, or counts days from today or the current moment.
 * Most of the work is in choosing matching ends, since each one is read on its own and may land in
 * a different week or year. One helper moves an end that falls shortly before its start, and the
 * other accepts only neighbours. Phrases with two day numbers check their order before they build
 * a range.
 */
import { type Slots, valueSlot } from '../../notation.ts';
import type { UserTime } from '../userTime.ts';
import { readDate, readDayOfMonth } from './calendar.ts';
import { readDaysFromToday } from './periods.ts';
import { away, DAY, type DateValues, daysUntil, type ReadSpan } from './readSpan.ts';

/** On a Thursday, the Friday in "from Monday to Friday" is the one after the next Monday. */
const readRange =
  (first: ReadSpan, last: ReadSpan): ReadSpan =>
  (time, isPast) => {
    const { startDate } = first(time, isPast);
    const end = last(time, isPast);
    // On a Thursday, the next Monday is 4 days away but Friday only 1, so the end is moved to day
    // 8.
    const isNextWeek = end.endDate < startDate && startDate - end.endDate < 7 * DAY;
    // Counting in days rather than adding milliseconds keeps the end at the end of a day when the
    // clocks change.
    return { startDate, endDate: isNextWeek ? time.dayAway(daysUntil(end, time) + 7).endDate : end.endDate };
  };

/** "December and January". Undefined if there are days between these. */
function readJoined(first: ReadSpan, last: ReadSpan, now: UserTime): ReadSpan | undefined {
  const join = (time: UserTime, isPast: boolean) => {
    const [{ startDate, endDate }, end] = [first(time, isPast), last(time, isPast)];
    // Spans end a millisecond before the next day, so neighbours differ by exactly 1.
    return endDate + 1 === end.startDate ? { startDate, endDate: end.endDate } : undefined;
  };
  // In January, "December and January" are first read as this year's, which don't touch. The
  // opposite reading finds last December and this January.
  const read = (time: UserTime, isPast: boolean) => join(time, isPast) ?? join(time, !isPast);
  // This tries both readings at once, so a pair that never touches is refused here. The fallback
  // to the first span covers a later call with another time.
  return read(now, false) && ((time, isPast) => read(time, isPast) ?? first(time, isPast));
}

/** Days from one to another. */
export const rangeSlots: Slots = {
  /** Only for searches, since new records begin on a single day. */
  ...valueSlot<ReadSpan, DateValues>('dayRange', [
    [
      '(within|in (less than|under)) [the next] {count} {unit}',
      ({ count = 1, unit = 'day' }) => readDaysFromToday(count, unit),
    ],
    // Users don't mean exactly three days.
    ['[the] next (few|couple of) {unit}', ({ unit = 'day' }) => readDaysFromToday(5, unit)],
    ['[the] (last|past) (few|couple of) {unit}', ({ unit = 'day' }) => readDaysFromToday(-5, unit)],
    ['[the] (last|past) fortnight', () => readDaysFromToday(-14, 'day')],
    ['[the] next fortnight', () => readDaysFromToday(14, 'day')],
    [
      '[the] (rest|remainder) of ((the|this) {unit}|<unit=day: today>)',
      ({ unit = 'week' }) =>
        (time) => ({ startDate: time.now.getTime(), endDate: time.spanOf(unit, 0).endDate }),
    ],
    [
      'later (this {unit}|<unit=day: today>)',
      ({ unit = 'week' }) =>
        (time) => ({ startDate: time.now.getTime(), endDate: time.spanOf(unit, 0).endDate }),
    ],
    [
      '(earlier|so far) (this {unit}|<unit=day: today>)',
      ({ unit = 'week' }) =>
        (time) => ({ startDate: time.spanOf(unit, 0).startDate, endDate: time.now.getTime() }),
    ],
    ['(from|between) (now|today) (to|until|till|and) {day}', ({ day }) => day && readRange(away(0), day)],
    [
      '[from|between] [the] {firstNumber=dayNumber} (to|until|till|and|-) [the] {dayNumber} [of] {month} [{year=itsYear}]|' +
        '[from|between] {month} [the] {firstNumber=dayNumber} (to|until|till|and|-) [the] {dayNumber} [{year=itsYear}]',
      ({ firstNumber = 0, dayNumber = 0, month = 0, year }) => {
        const [first, last] = [readDate(firstNumber, month, year), readDate(dayNumber, month, year)];
        // Without the check of the order, "12 to 10 March" could have its end moved a week, to the
        // 17th.
        return first && last && firstNumber < dayNumber ? readRange(first, last) : undefined;
      },
    ],
    [
      '[from] {first=day} (to|until|till|-) {day}|between {first=day} and {day}',
      ({ first, day }) => first && day && readRange(first, day),
    ],
    [
      '[from] the {firstNumber=nth} (and|or|to|until|till|-) [the] {nth}',
      ({ firstNumber = 0, nth = 0 }) => {
        const [first, last] = [readDayOfMonth(firstNumber), readDayOfMonth(nth)];
        // "And" also gives the whole stretch, so "the 5th and 7th" includes the 6th. "The 30th to
        // the 2nd" is undefined, as the numbers must rise.
        return first && last && firstNumber < nth ? readRange(first, last) : undefined;
      },
    ],
    // "On Monday and Tuesday". Other days would need two requests.
    [
      '{first=day} (and|or) {day}|{first=period} (and|or) {day=period}',
      ({ first, day }, { time }) => first && day && readJoined(first, day, time),
    ],
    [
      'this {unit} (and|or) next',
      ({ unit = 'week' }) =>
        (time) => ({ startDate: time.spanOf(unit, 0).startDate, endDate: time.spanOf(unit, 1).endDate }),
    ],
  ]),
};
