/*
 * Checks how the start and end of a record influence each other while a user edits, saves or
 * receives a colleague's move. Most tests pass plain values to one function and compare only the
 * changes it returns, where a missing attribute means that the old value stays. Local clock times
 * are built with helpers, so that the expectations hold in the time zone of whoever runs them.
 * All-day values are written out as text instead, because their exact format counts.
 */
import { expect, test } from 'vitest';
import { followMove, handleEditEvents, keepTimesTogether, moveToDay, validateTimes } from './activityTimes.ts';

/**
 * The zero offset is written as "+00:00", while toISOString writes "Z". The tests of saving need
 * this difference, since only the text tells a changed time from an unchanged one.
 */
const [ActivityStartDate, ActivityEndDate] = ['2026-02-27T09:00:00+00:00', '2026-02-27T10:30:00+00:00'];
const hours = { ActivityStartDate, ActivityEndDate };
const day = { ActivityStartDate: '2026-02-27T00:00:00+00:00', ActivityEndDate: '2026-02-27T23:59:59+00:00' };
/**
 * Months count from zero, so 2 is March. Hours above 23 roll over to the following days:
 * onMonday(24, 30) is 0:30 on Tuesday.
 */
const onMonday = (...time: [hour: number, minute: number]) => new Date(2026, 2, 2, ...time).toISOString();
const later = onMonday(11, 0);

// Each last column holds the returned start and end, with undefined for one that the handler
// leaves out. From 9:00 to 10:30 is 90 minutes, so a start at 11:00 gives an end at 12:30. The
// all-day appointment from February 27 to March 1 has two further days, so it then lasts from
// March 2 to March 4. Clearing the start first must give the same result, which works because the
// handler keeps the cleared start in an attribute of its own.
test.each([
  ['moves the end together with the start', 'ActivityStartDate', later, hours, [later, onMonday(12, 30)]],
  ['keeps the start when the end changes', 'ActivityEndDate', later, hours, [undefined, later]],
  [
    'moves only the start if the user has entered the end first',
    'ActivityStartDate',
    onMonday(7, 0),
    { ActivityStartDate: onMonday(12, 0), ActivityEndDate: onMonday(8, 0) },
    [onMonday(7, 0), undefined],
  ],
  [
    'moves an end that is too early to the new day',
    'ActivityStartDate',
    later,
    { ActivityStartDate, ActivityEndDate: '2026-02-27T08:00:00+00:00' },
    [later, onMonday(new Date('2026-02-27T08:00:00Z').getHours(), 0)],
  ],
  [
    'moves the end together with a start that was cleared first',
    'ActivityStartDate',
    later,
    { ...hours, ...handleEditEvents('appointments', 'ActivityStartDate', null, hours) },
    [later, onMonday(12, 30)],
  ],
  [
    'keeps an all-day appointment all-day if the start was cleared first',
    'ActivityStartDate',
    later,
    { ...day, ...handleEditEvents('appointments', 'ActivityStartDate', null, day) },
    ['2026-03-02T00:00:00+00:00', '2026-03-02T23:59:59+00:00'],
  ],
  ['changes only the start if there is no end', 'ActivityStartDate', later, { ActivityStartDate }, [later, undefined]],
  [
    'keeps an all-day appointment all-day',
    'ActivityStartDate',
    later,
    day,
    ['2026-03-02T00:00:00+00:00', '2026-03-02T23:59:59+00:00'],
  ],
  [
    'moves the last day together with the first',
    'ActivityStartDate',
    later,
    { ...day, ActivityEndDate: '2026-03-01T23:59:59+00:00' },
    ['2026-03-02T00:00:00+00:00', '2026-03-04T23:59:59+00:00'],
  ],
  ['makes an all-day appointment longer', 'ActivityEndDate', later, day, [undefined, '2026-03-02T23:59:59+00:00']],
])('%s', (_case, name, value, values, [from, to]) => {
  // No entered times are passed here, so only a negative duration makes the handler treat the end
  // as entered first.
  const changes = handleEditEvents('appointments', name, value, values);
  expect([changes.ActivityStartDate, changes.ActivityEndDate]).toEqual([from, to]);
});

type Time = [hour: number, minute: number];

// Hours from 24 on are on the next day. The appointment was from 13:00 to 16:00.
test.each<[string, end: Time, isHalfOpen: boolean, start: Time, expectedEnd: Time, hasEndDay?: boolean]>([
  ['stays', [17, 0], false, [15, 0], [17, 0]],
  ['stays even if the appointment takes the whole day', [21, 0], false, [8, 0], [21, 0]],
  ['stays on another day', [38, 45], false, [38, 0], [38, 45]],
  ['stays on another day, even if it is too early', [35, 0], false, [35, 30], [35, 0]],
  ['moves to the day of the start', [17, 0], false, [39, 0], [41, 0]],
  ['moves to the day of the start, even if that takes the whole day', [21, 0], false, [32, 0], [45, 0]],
  ['stays after midnight on the new day', [24, 30], false, [46, 0], [48, 30]],
  ['becomes noon again', [24, 0], true, [10, 0], [12, 0]],
  ['becomes the first such time after the start', [22, 30], true, [33, 0], [34, 30]],
  ['stays in the morning if it is too early', [21, 0], true, [9, 30], [9, 0]],
  ['follows a start in the evening', [23, 30], false, [46, 0], [47, 30]],
  ['moves to the night after the start', [0, 30], false, [22, 0], [24, 30]],
  ['becomes the next midnight', [12, 0], true, [20, 0], [24, 0]],
  ['stays on its typed day', [24, 30], false, [10, 0], [24, 30], true],
  ['becomes the morning of its typed day', [65, 0], true, [44, 30], [53, 0], true],
  ['becomes the evening of its typed day', [30, 30], true, [41, 45], [42, 30], true],
])(
  'an end that was entered before the start %s: %j',
  (_, entered, isEndHalfOpen, start, expected, hasEndDay = false) => {
    // The previous start at 13:00 decides whether the end keeps its day. An end at 24:30 is within
    // twelve hours of it, so it counts as the same night and follows the start, unless its day was
    // typed. An end at 38:45 is further away and stays on Tuesday.
    const values = { ActivityStartDate: onMonday(13, 0), ActivityEndDate: onMonday(...entered) };
    const times = { isOnlyEnd: true, isEndHalfOpen, hasEndDay };
    // The changes are laid over the old values as in a form, so an end that the handler leaves out
    // still counts as the expected one.
    expect({
      ...values,
      ...handleEditEvents('appointments', 'ActivityStartDate', onMonday(...start), values, times),
    }).toEqual({
      ActivityStartDate: onMonday(...start),
      ActivityEndDate: onMonday(...expected),
    });
  },
);

test('an all-day appointment keeps a last day that was entered before the first', () => {
  // The last day is five days after the old first day. Without isOnlyEnd, the appointment would
  // keep this length and end on March 7.
  const values = { ...day, ActivityEndDate: '2026-03-04T23:59:59+00:00' };
  const times = { isOnlyEnd: true };
  expect(handleEditEvents('appointments', 'ActivityStartDate', later, values, times)).toEqual({
    ActivityStartDate: '2026-03-02T00:00:00+00:00',
    ActivityEndDate: '2026-03-04T23:59:59+00:00',
  });
});

// The added time is the same moment in another notation, "Z" instead of "+00:00". This is enough
// for it to differ from the earlier value and be saved.
test.each([
  [
    'sends the start, too, if only the end has changed',
    { ...hours, ActivityEndDate: later },
    { ActivityStartDate: '2026-02-27T09:00:00Z' },
  ],
  [
    'sends the end, too, if only the start has changed',
    { ...hours, ActivityStartDate: later },
    { ActivityEndDate: '2026-02-27T10:30:00Z' },
  ],
  ['adds no time if both have changed', { ActivityStartDate: later, ActivityEndDate: later }, {}],
  ['adds no time if neither has changed', hours, {}],
])('saving an appointment %s', (_case, values, expected) => {
  expect(keepTimesTogether('appointments', values, hours)).toEqual(expected);
});

/**
 * Text without an offset is read as local time, so the hours here are those on the user's clock.
 * The day needs two digits to give a valid date.
 */
const at = (day: number, from: string, to: string) => ({
  ActivityStartDate: new Date(`2026-02-${day}T${from}`).toISOString(),
  ActivityEndDate: new Date(`2026-02-${day}T${to}`).toISOString(),
});
const nineToTen = at(25, '09:00', '10:00');
const wholeDay = (day: number, last = day) => ({
  ActivityStartDate: `2026-02-${day}T00:00:00+00:00`,
  ActivityEndDate: `2026-02-${last}T23:59:59+00:00`,
});

// The columns are the user's times, those before the edit, the colleague's and the expected
// changes. In the second row, the user has extended the end to three hours, so the colleague's
// start at 15:00 leads to an end at 18:00. The last two rows expect nothing, since the user has
// chosen another day or the colleague has not moved anything.
test.each([
  ['the start', at(25, '11:30', '12:30'), nineToTen, at(26, '15:00', '16:00'), at(26, '11:30', '12:30')],
  ['the end', at(25, '09:00', '12:00'), nineToTen, at(26, '15:00', '16:00'), at(26, '15:00', '18:00')],
  ['the last day', wholeDay(25, 26), wholeDay(25), wholeDay(27), wholeDay(27, 28)],
  ['the day', at(27, '09:00', '10:00'), nineToTen, at(26, '15:00', '16:00'), {}],
  ['the start', at(25, '11:30', '12:30'), nineToTen, nineToTen, {}],
])("keeps the user's change of %s when a colleague moves the appointment: %#", (_, own, before, newer, expected) => {
  expect(followMove('appointments', own, before, newer)).toEqual(expected);
});

// The same edit of an appointment would also return a new end, 90 minutes after the start.
test('keeps start and end of other record types independent', () => {
  expect(handleEditEvents('tasks', 'ActivityStartDate', later, hours)).toEqual({ ActivityStartDate: later });
});

// Moments are compared, not their text: 10:30 at +02:00 is 8:30 UTC and so before nine, while 2:30
// on the next day is 0:30 UTC and after it. An end equal to the start is valid.
test.each([
  ['appointments', '2026-02-28T02:30:00+02:00', undefined],
  ['appointments', ActivityStartDate, undefined],
  ['appointments', '2026-02-27T10:30:00+02:00', 'errorMessages.ENDS_BEFORE_START'],
  ['tasks', '2026-02-27T10:30:00+02:00', undefined],
])('validates %s that begin at nine and end at %s', (type, to, expectedError) => {
  const values = { ActivityStartDate, ActivityEndDate: to };
  expect(validateTimes(type, { name: 'ActivityEndDate', readonly: false }, values)).toBe(expectedError);
});

test.each([
  ['interactions', 'StartTime', -60_000, undefined],
  ['interactions', 'StartTime', 3_600_000, 'errorMessages.IN_FUTURE'],
  ['conversationMessages', 'SentDate', 3_600_000, 'errorMessages.IN_FUTURE'],
  ['callReports', 'ActivityStartDate', 3_600_000, 'errorMessages.IN_FUTURE'],
  ['appointments', 'ActivityStartDate', 3_600_000, undefined],
])('validates complete %s whose %s is %i ms from now', (type, name, distance, expectedError) => {
  // The status only matters for callReports, which may lie in the future until they are complete.
  // The other past types are checked whatever their status.
  const values = { [name]: new Date(Date.now() + distance).toISOString(), StatusCode: 'COMPLETE' };
  expect(validateTimes(type, { name, readonly: false }, values)).toBe(expectedError);
});

test.each([
  ['moves to another day at the same time', '2026-03-05', new Date(2026, 2, 5, 0, 0).toISOString()],
  [
    'that is created shortly before midnight begins tomorrow, even if the user has chosen today',
    '2026-03-01',
    undefined,
  ],
])('a new appointment %s', (_case, chosenDay, from) => {
  const values = { ActivityStartDate: onMonday(0, 0), ActivityEndDate: onMonday(1, 0) };
  // A fixed time ten minutes before midnight makes the result independent of the real clock. The
  // appointment at 0:00 on Monday is then already tomorrow's, and choosing today returns no
  // changes.
  const now = new Date(2026, 2, 1, 23, 50);
  expect(moveToDay('appointments', chosenDay, values, now).ActivityStartDate).toBe(from);
});
