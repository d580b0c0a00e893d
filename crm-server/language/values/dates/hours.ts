import { type Slots, valueSlot } from '../../notation.ts';
import { type Clock, momentOf } from '../times.ts';
import type { UserTime } from '../userTime.ts';
import { away, type DateValues, HOUR, onlyPart, type ReadSpan } from './readSpan.ts';

/** "This afternoon", from the next full hour if it has begun. Undefined if it's nearly over. */
function readRestOf([from, to]: readonly [number, number], time: UserTime): ReadSpan | undefined {
  const hours = Math.ceil((time.now.getTime() - time.dayAway(0).startDate) / HOUR);
  return hours < to ? onlyPart(away(0), [Math.max(from, hours), to]) : undefined;
}

const onAnyDay =
  (read: ReadSpan): ReadSpan =>
  (time, isPast) => ({ ...read(time, isPast), repeats: 'day' });

/** "In the morning", which is tomorrow's in the afternoon. */
const nextPart = (hours: readonly [number, number]): ReadSpan =>
  onAnyDay((time, isPast) => {
    const isToday = time.now.getTime() < time.momentOf(time.today, hours[1]);
    return onlyPart(away(isToday ? 0 : 1), hours)(time, isPast);
  });

/** Returns the hours of a day that begin or end at a time of today. Without a day, they can be those of any. */
const readHours =
  (day: ReadSpan | undefined, hoursOfToday: (time: UserTime) => readonly [from: number, to: number]): ReadSpan =>
  (time, isPast) => {
    const distance = (day?.(time, isPast).startDate ?? time.dayAway(0).startDate) - time.dayAway(0).startDate;
    const [startDate, endDate] = hoursOfToday(time).map((moment) => moment + distance);
    return { startDate: startDate ?? 0, endDate: endDate ?? 0, ...(!day && { repeats: 'day' }) };
  };

const readHoursBetween = ({ clock, endClock, day }: Partial<DateValues>): ReadSpan | undefined =>
  clock && endClock && readHours(day, (time) => [momentOf(clock, time), momentOf(endClock, time) - 1]);

const readMinute =
  (read: ReadSpan, clock: Clock): ReadSpan =>
  (time, isPast) => {
    const startDate = momentOf(clock, time) - time.dayAway(0).startDate + read(time, isPast).startDate;
    return { startDate, endDate: startDate + 60 * 1000 - 1 };
  };

const readStart =
  (day: ReadSpan | undefined, clock: Clock): ReadSpan =>
  (time, isPast) => ({
    ...readMinute(day ?? away(0), clock)(time, isPast),
    isStart: true,
    ...(!day && { repeats: 'day' }),
  });

const besideThat =
  (side: 'before' | 'after'): ReadSpan =>
  (time) => ({ ...time.dayAway(0), fromList: { side } });

/** Parts of a day, and times on it. */
export const hourSlots: Slots = {
  ...valueSlot<ReadSpan, DateValues>('tonight', [['tonight', () => onlyPart(away(0), [18, 24])]]),
  ...valueSlot<readonly [number, number], DateValues>('hours', [
    ['morning', () => [0, 12]],
    ['afternoon', () => [12, 18]],
    ['evening|night', () => [18, 24]],
  ]),
  /** "Tomorrow morning", in searches. */
  ...valueSlot<ReadSpan, DateValues>('partOfDay', [
    ['(this|my) {hours}', ({ hours }) => hours && onlyPart(away(0), hours)],
    ['[on] {day} [in the] {hours}|the {hours} of {day}', ({ day, hours }) => day && hours && onlyPart(day, hours)],
    ['first thing [on] {day} [morning]|{day} [morning] first thing', ({ day }) => day && onlyPart(day, [0, 12])],
    ['last night', () => onlyPart(away(-1), [18, 24])],
    // In the evening, that's tomorrow.
    [
      '[first thing] in the morning|first thing',
      (_, { time }) => onAnyDay(onlyPart(away(time.now.getTime() < time.momentOf(time.today, 6) ? 0 : 1), [0, 12])),
    ],
  ]),
  /** After "what do I have on Friday", the one of that day. */
  ...valueSlot<ReadSpan, DateValues>('partOfThatDay', [
    [
      '[in] (the|that) {hours}',
      ({ hours }) => hours && ((time, isPast) => ({ ...nextPart(hours)(time, isPast), isOfLastDays: true })),
    ],
  ]),
  /** "Anything before that", on the day of the last appointment. */
  ...valueSlot<ReadSpan, DateValues>('beforeThat', [
    ['before (that|it|this|then)|beforehand', () => besideThat('before')],
  ]),
  ...valueSlot<ReadSpan, DateValues & { readonly beforeThat: ReadSpan }>('besideThat', [
    ['{beforeThat}', ({ beforeThat }) => beforeThat],
    ['after (that|it|this)|afterwards', () => besideThat('after')],
  ]),
  /** "A visit on Monday morning" begins at nine. */
  ...valueSlot<readonly [number, number], DateValues>('workHours', [
    ['morning', () => [9, 12]],
    ['afternoon', () => [14, 18]],
    ['evening', () => [18, 22]],
  ]),
  ...valueSlot<ReadSpan, DateValues & { readonly workHours: readonly [number, number] }>('halfDay', [
    ['{day} [in the] {workHours}', ({ day, workHours }) => day && workHours && onlyPart(day, workHours)],
    ['this {workHours}', ({ workHours }, { time }) => workHours && readRestOf(workHours, time)],
    ['first thing [on] {day} [morning]|{day} [morning] first thing', ({ day }) => day && onlyPart(day, [9, 10])],
    ['first thing [in the morning]', () => nextPart([9, 10])],
  ]),
  /** The start of an appointment, as in "my 2 o'clock" or "tomorrow's 2 o'clock meeting" */
  ...valueSlot<ReadSpan, DateValues>('startTime', [
    ["[{day} 's] {exactTime}|{exactTime} [on] {day}", ({ day, exactTime }) => exactTime && readStart(day, exactTime)],
  ]),
  /** The same after "the one" */
  ...valueSlot<ReadSpan, DateValues>('startAt', [
    ['at {clock} [[on] {day}]|[on] {day} at {clock}', ({ day, clock }) => clock && readStart(day, clock)],
  ]),
  /** "Tomorrow's 2 o'clock" */
  ...valueSlot<ReadSpan, DateValues>('timeOfThatDay', [
    ["{day} 's {exactTime}", ({ day, exactTime }) => day && exactTime && readStart(day, exactTime)],
  ]),
  /** "And tomorrow at 11". Without a day, it can also correct the time of a new record. */
  ...valueSlot<ReadSpan, DateValues>('timeOnDay', [
    [
      '[on] {day} (at {clock}|{exactTime})',
      ({ day, clock, exactTime = clock }) => day && exactTime && readMinute(day, exactTime),
    ],
  ]),
  ...valueSlot<ReadSpan, DateValues>('timeOfDay', [
    [
      "[{day} 's] {exactTime}|{exactTime} [on] {day}",
      ({ day = away(0), exactTime }) => exactTime && readMinute(day, exactTime),
    ],
    [
      'at ({clock}|{clock=mealtime}) [[on] {day}]|[on] {day} at ({clock}|{clock=mealtime})',
      ({ day = away(0), clock }) => clock && readMinute(day, clock),
    ],
  ]),
  /** Only for questions such as "am I free from 2 to 4", since "a meeting from 2 to 4" is new */
  ...valueSlot<ReadSpan, DateValues>('fromHours', [
    [
      'from {clock} (to|until|till) {endClock=clock} [[on] {day}]|[on] {day} from {clock} (to|until|till) {endClock=clock}',
      readHoursBetween,
    ],
  ]),
  /** "Appointments after 3 on Monday" */
  ...valueSlot<ReadSpan, DateValues>('openHours', [
    [
      '(in|within|over) the next ({count} hours|hour)',
      ({ count = 1 }) =>
        ({ now }) => ({ startDate: now.getTime(), endDate: now.getTime() + count * HOUR }),
    ],
    [
      '(after|from) ({clock}|{clock=mealtime}) [[on] {day}]|[on] {day} (after|from) ({clock}|{clock=mealtime})',
      ({ clock, day }) => clock && readHours(day, (time) => [momentOf(clock, time), time.dayAway(0).endDate]),
    ],
    [
      '(this|[on] {day}) [in the] {hours} (after|from) {clock}',
      ({ clock, day = away(0) }) => clock && readHours(day, (time) => [momentOf(clock, time), time.dayAway(0).endDate]),
    ],
    [
      'between {clock} and {endClock=clock} [[on] {day}]|[on] {day} between {clock} and {endClock=clock}',
      readHoursBetween,
    ],
    [
      '(before|until) ({clock}|{clock=mealtime}) [[on] {day}]|[on] {day} (before|until) ({clock}|{clock=mealtime})',
      ({ clock, day }) => clock && readHours(day, (time) => [time.dayAway(0).startDate, momentOf(clock, time) - 1]),
    ],
  ]),
};
