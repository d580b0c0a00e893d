import { expect, test } from 'vitest';
import { handleEditEvents, validateTimes } from './activityTimes.ts';

const [ActivityStartDate, ActivityEndDate] = ['2026-02-27T09:00:00+00:00', '2026-02-27T10:30:00+00:00'];
const hours = { ActivityStartDate, ActivityEndDate };
const day = { ActivityStartDate: '2026-02-27T00:00:00+00:00', ActivityEndDate: '2026-02-27T23:59:59+00:00' };
const onMonday = (...time: [hour: number, minute: number]) => new Date(2026, 2, 2, ...time).toISOString();
const later = onMonday(11, 0);

test.each([
  ['the end follows the start', 'ActivityStartDate', later, hours, [later, onMonday(12, 30)]],
  ['the start stays where it is', 'ActivityEndDate', later, hours, [undefined, later]],
  ['there is no end yet', 'ActivityStartDate', later, { ActivityStartDate }, [later, undefined]],
  ['a day stays one', 'ActivityStartDate', later, day, ['2026-03-02T00:00:00+00:00', '2026-03-02T23:59:59+00:00']],
])('%s', (_case, name, value, values, [from, to]) => {
  const written = handleEditEvents('appointments', name, value, values);
  expect([written.ActivityStartDate, written.ActivityEndDate]).toEqual([from, to]);
});

test('other records keep their times apart', () => {
  expect(handleEditEvents('tasks', 'ActivityStartDate', later, hours)).toEqual({ ActivityStartDate: later });
});

test.each([
  ['appointments', '2026-02-28T02:30:00+02:00', undefined],
  ['appointments', ActivityStartDate, undefined],
  ['appointments', '2026-02-27T10:30:00+02:00', 'errorMessages.ENDS_BEFORE_START'],
  ['tasks', '2026-02-27T10:30:00+02:00', undefined],
])('%s that begin at nine and end at %s', (type, to, fault) => {
  const values = { ActivityStartDate, ActivityEndDate: to };
  expect(validateTimes(type, { name: 'ActivityEndDate', readonly: false }, values)).toBe(fault);
});
