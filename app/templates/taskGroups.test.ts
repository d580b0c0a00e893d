/*
 * Checks which group a task falls into for a fixed time, and which groups the home card's settings
 * show. Each case lists the names of the expected groups, so an empty list means that the task is
 * left out or all groups are hidden.
 */
import { expect, test } from 'vitest';
import { groupTasks } from './taskGroups.ts';

/**
 * Month 2 is March, as months count from 0. One minute before local midnight, a day taken from UTC
 * would already be March 11 in time zones west of Greenwich.
 */
const lateEvening = new Date(2026, 2, 10, 23, 59);
const task = (values: Readonly<Record<string, unknown>>) => ({ get: (name: string) => values[name] });

test.each([
  [{ DueDate: '2026-03-10' }, ['today']],
  [{ DueDate: '2026-03-10T08:00:00+00:00', StatusCode: 'IN_PROGRESS' }, ['today']],
  [{ DueDate: '2026-03-09T23:59:00' }, ['past']],
  [{ DueDate: '2026-03-11' }, ['future']],
  [{ DueDate: '2026-03-10', StatusCode: 'COMPLETE' }, []],
  [{ DueDate: '2026-03-01', StatusCode: 'CANCELED' }, []],
  [{ DueDate: null }, []],
  [{ DueDate: '' }, []],
])('puts the task %j into the groups %j', (values, names) => {
  const groups = groupTasks([task(values)], undefined, lateEvening);
  expect(groups.filter(({ tasks }) => tasks.length > 0).map(({ name }) => name)).toEqual(names);
});

// A missing flag leaves its group shown; false, 0, "0" and an empty text hide it.
test.each([
  [{}, ['today', 'past', 'future']],
  [{ renderDueToday: true, renderDuePast: false }, ['today', 'future']],
  [{ renderDueToday: 0, renderDuePast: '0', renderDueFuture: '' }, []],
])('with the card settings %j, shows the groups %j', (flags, names) => {
  const groups = groupTasks([], { resource: 'tasks', ...flags });
  expect(groups.filter(({ isShown }) => isShown).map(({ name }) => name)).toEqual(names);
});
