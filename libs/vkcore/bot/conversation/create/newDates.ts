import dayjs from 'dayjs';
import type { Row } from '../../../model/row.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { addClockDuration, formatInstant, getClockDuration, toInstant } from '../../../util/dates.ts';
import { Mentions, rowsOf } from '../../context/mentions.ts';
import type { BotEntities } from '../../contract/botResponse.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import { toLastDays, valuesOf } from '../../language/entities.ts';
import { directionOf, moveToRecord } from '../../language/recordDays.ts';
import { readMoment } from './readValue.ts';
import { createFieldFinder, dateFields, formatDay, readEnd } from './spokenValues.ts';

const { DURATION_ENTITY, TIME_ENTITY, SHIFT_ENTITY } = BotEntity;
const HALF_DAY = 12 * 60 * 60 * 1000;
const WEEK = 7 * 24 * 60 * 60 * 1000;

const spanUnits = ['minute', 'day', 'week', 'month'] as const;

/** Moves a time, as in "push it back a month". A month after January 31 is the last day of February. */
function shiftTime(time: number, { count, unit }: Readonly<Record<string, unknown>>): Date | undefined {
  const spanUnit = spanUnits.find((each) => each === unit);
  return Number.isNaN(time) || !spanUnit ? undefined : dayjs(time).add(Number(count), spanUnit).toDate();
}

/** Returns the field that "make it Friday" changes. */
export const findMainDate = async (row: Row): Promise<string | undefined> =>
  (await createFieldFinder(row._getResourceName()))(...dateFields);

/** Whether the user has created the record in this conversation. "No, Friday" then corrects the day that they said. */
const isCreatedInChat = (row: Row): boolean =>
  row.isNewRow() ||
  Mentions.getInstance().contexts.some(
    (context) => context.request.method === 'CREATE' && rowsOf(context)[0]?.getUniqueKey() === row.getUniqueKey(),
  );

/** Whether the new time is on the wrong side of the present one, as in "postpone it to Monday" for a Tuesday. */
function isContradiction(values: BotEntities, moment: Date, previous: number, hasTime: boolean): boolean {
  const direction = directionOf(values);
  const [from, to] = [previous, moment.getTime()].map((time) =>
    hasTime ? time : dayjs(time).startOf('day').valueOf(),
  );
  return direction !== 0 && !(((to ?? 0) - (from ?? 0)) * direction > 0);
}

/**
 * Returns the new dates for a change such as "make it Friday" or "move it to 3pm". Days, times and durations that the
 * user doesn't mention stay the same. With `isEnd`, only the end changes. Returns "unclear" if the user could mean
 * several days. Undefined if the record has no field for the values.
 */
export async function readNewDates(
  row: Row,
  spokenValues: BotEntities,
  isEnd = false,
): Promise<Readonly<Record<string, string>> | 'unclear' | undefined> {
  const findField = await createFieldFinder(row._getResourceName());
  const [start, end] = [findField('StartDate'), findField('EndDate')];
  const firstDate = findField(...dateFields);
  if (!firstDate) return undefined;
  const previous = toInstant(row.get(firstDate));
  const isReport = row._getResourceName() === 'callReports';
  const datedValues = isReport ? toLastDays(spokenValues) : spokenValues;
  // "I'll do it on Friday" is about this Friday, whenever the task is due. Appointments stay in their week.
  const isFromToday = !start && !isCreatedInChat(row);
  const values = Number.isNaN(previous) ? datedValues : moveToRecord(datedValues, previous, isFromToday);
  if (!values) return 'unclear';
  const [shift] = valuesOf(values, SHIFT_ENTITY);
  if (isEnd && !isObject(shift)) {
    const newEnd = end && readMoment(values, new Date(toInstant(row.get(end))));
    const [time] = valuesOf(values, TIME_ENTITY);
    // A visit at half past five in the morning ends at a quarter to seven, and not in the evening.
    const earlier = newEnd && isObject(time) && time.isAfternoonAssumed ? newEnd.getTime() - HALF_DAY : Number.NaN;
    if (end && earlier > previous) return { [end]: formatInstant(new Date(earlier)) };
    return newEnd && newEnd.getTime() > previous ? { [end]: formatInstant(newEnd) } : undefined;
  }
  // Tasks have no time that could move by half an hour.
  if (isObject(shift) && shift.unit === 'minute' && !start) return undefined;
  if (isObject(shift) && (shift.isDuration || shift.isOfEnd)) {
    const previousEnd = toInstant(row.get(end ?? ''));
    const newEnd = shiftTime(shift.isOfEnd ? previousEnd : previous, shift);
    if (!start || !end || !newEnd) return undefined;
    // A visit that is over has begun earlier if it was longer.
    if (!isReport || newEnd.getTime() <= Date.now()) return { [end]: formatInstant(newEnd) };
    return { [start]: formatInstant(new Date(previousEnd - (newEnd.getTime() - previous))) };
  }
  const moment = isObject(shift)
    ? shiftTime(previous, shift)
    : readMoment(values, Number.isNaN(previous) ? undefined : new Date(previous));
  if (!moment) return undefined;
  const [period] = valuesOf(values, DURATION_ENTITY);
  // No appointment takes place in "March".
  const isLong = isObject(period) && Number(period.endDate) - Number(period.startDate) > WEEK;
  const isAhead = isReport && moment.getTime() > Date.now();
  if ((start && isLong) || isAhead || isContradiction(values, moment, previous, start !== undefined)) return 'unclear';
  if (!start) {
    const day = formatDay(moment, values, firstDate === findField('CloseDate'));
    return valuesOf(values, TIME_ENTITY).length > 0 ? undefined : { [firstDate]: day };
  }
  const duration = end ? getClockDuration(new Date(previous), new Date(toInstant(row.get(end)))) : Number.NaN;
  const newEnd = readEnd(values, moment) ?? (duration > 0 ? addClockDuration(moment, duration) : undefined);
  return { [start]: formatInstant(moment), ...(end && newEnd && { [end]: formatInstant(newEnd) }) };
}
