import { expect, test } from 'vitest';
import { followMove, handleEditEvents, keepTimesTogether, moveToDay, validateTimes } from './activityTimes.ts';

const [ActivityStartDate, ActivityEndDate] = ['2026-02-27T09:00:00+00:00', '2026-02-27T10:30:00+00:00'];
const hours = { ActivityStartDate, ActivityEndDate };
const day = { ActivityStartDate: '2026-02-27T00:00:00+00:00', ActivityEndDate: '2026-02-27T23:59:59+00:00' };
const onMonday = (...time: [hour: number, minute: number]) => new Date(2026, 2, 2, ...time).toISOString();
const later = onMonday(11, 0);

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
    'moves only the start if the user has entered the end on another day first',
    'ActivityStartDate',
    onMonday(14, 0),
    { ActivityStartDate, ActivityEndDate: onMonday(14, 45) },
    [onMonday(14, 0), undefined],
  ],
  [
    'moves an end that is too early to the new day',
    'ActivityStartDate',
    later,
    { ActivityStartDate, ActivityEndDate: '2026-02-27T08:00:00+00:00' },
    [later, onMonday(new Date('2026-02-27T08:00:00Z').getHours(), 0)],
  ],
  [
    'ends before midnight if the user enters such a time for an end after midnight',
    'ActivityEndDate',
    onMonday(47, 50),
    { ActivityStartDate: onMonday(23, 15), ActivityEndDate: onMonday(24, 15) },
    [undefined, onMonday(23, 50)],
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
  const changes = handleEditEvents('appointments', name, value, values);
  expect([changes.ActivityStartDate, changes.ActivityEndDate]).toEqual([from, to]);
});

type Time = [hour: number, minute: number];

test.each<[string, Time, Time, Time]>([
  ['keeps an end after the new start', [14, 0], [15, 0], [15, 0]],
  // The end was typed as "10.30" while the proposed start was in the evening.
  ['finds the end on the new day', [33, 0], [22, 30], [34, 30]],
  ['finds the end on the new day, in the same half of the day', [39, 0], [17, 0], [41, 0]],
])('if the user has entered only the end, a new start %s', (_, start, entered, expected) => {
  const values = { ActivityStartDate: onMonday(13, 0), ActivityEndDate: onMonday(...entered) };
  expect(handleEditEvents('appointments', 'ActivityStartDate', onMonday(...start), values, true)).toEqual({
    ActivityStartDate: onMonday(...start),
    ActivityEndDate: onMonday(...expected),
  });
});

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

const at = (day: number, from: string, to: string) => ({
  ActivityStartDate: new Date(`2026-02-${day}T${from}`).toISOString(),
  ActivityEndDate: new Date(`2026-02-${day}T${to}`).toISOString(),
});
const nineToTen = at(25, '09:00', '10:00');
const wholeDay = (day: number, last = day) => ({
  ActivityStartDate: `2026-02-${day}T00:00:00+00:00`,
  ActivityEndDate: `2026-02-${last}T23:59:59+00:00`,
});

test.each([
  ['the start', at(25, '11:30', '12:30'), nineToTen, at(26, '15:00', '16:00'), at(26, '11:30', '12:30')],
  ['the end', at(25, '09:00', '12:00'), nineToTen, at(26, '15:00', '16:00'), at(26, '15:00', '18:00')],
  ['the last day', wholeDay(25, 26), wholeDay(25), wholeDay(27), wholeDay(27, 28)],
  ['the day', at(27, '09:00', '10:00'), nineToTen, at(26, '15:00', '16:00'), {}],
  ['the start', at(25, '11:30', '12:30'), nineToTen, nineToTen, {}],
])("keeps the user's change of %s when a colleague moves the appointment: %#", (_, own, before, newer, expected) => {
  expect(followMove('appointments', own, before, newer)).toEqual(expected);
});

test('keeps start and end of other record types independent', () => {
  expect(handleEditEvents('tasks', 'ActivityStartDate', later, hours)).toEqual({ ActivityStartDate: later });
});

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
  const now = new Date(2026, 2, 1, 23, 50);
  expect(moveToDay('appointments', chosenDay, values, now).ActivityStartDate).toBe(from);
});
