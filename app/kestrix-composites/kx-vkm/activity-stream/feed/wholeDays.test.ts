/*
 * Checks that all-day appointments are sorted into the two feeds by the user's clock, and that an
 * item taken from one feed lands at the right place in the other. The clock is fixed, so that 10
 * March 2026 is today in each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { addInOrder, isMisplaced } from './wholeDays.ts';

// This is local time. In a zone at UTC-7, 17:00 is already 00:00 UTC on 11 March, so by UTC the
// 10th is over.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 2, 10, 17), toFake: ['Date'] }));
afterEach(() => void vi.useRealTimers());

const makeAppointment = (from: string, to: string) => ({
  object: {
    type: 'Appointment',
    payloadAttributes: Object.entries({ ActivityStartDate: from, ActivityEndDate: to }).map(
      ([name, valueDateTime]) => ({
        name,
        valueDateTime,
      }),
    ),
  },
});
const makeAllDay = (day: string) => makeAppointment(`${day}T00:00:00+00:00`, `${day}T23:59:59+00:00`);
const makeTask = (day: string) => ({
  object: { type: 'Task', payloadAttributes: [{ name: 'DueDate', valueDate: day }] },
  published: `${day}T09:00:00Z`,
});

test('lists an all-day appointment as past only after its day has ended for the user', () => {
  const feeds = ['todo', 'history'] as const;
  const placesOf = (item: object) => feeds.filter((kind) => !isMisplaced(item, kind));
  expect(placesOf(makeAllDay('2026-03-10'))).toEqual(['todo']);
  expect(placesOf(makeAllDay('2026-03-09'))).toEqual(['history']);
  // Only all-day appointments can be misplaced, so a timed one stays in whichever feed the server
  // chose.
  expect(placesOf(makeAppointment('2026-03-09T10:00:00Z', '2026-03-09T11:00:00Z'))).toEqual(feeds);
  expect(placesOf(makeTask('2026-03-09'))).toEqual(feeds);
});

test('inserts an item from the other feed in order of time', () => {
  const [before, allDay, after] = [makeTask('2026-03-08'), makeAllDay('2026-03-10'), makeTask('2026-03-12')];
  expect(addInOrder([before, after], [allDay], 'todo')).toEqual([before, allDay, after]);
  expect(addInOrder([after, before], [allDay], 'history')).toEqual([after, allDay, before]);
  // No item is later than the 10th, so `findIndex` returns -1 and the appointment goes to the end.
  expect(addInOrder([before], [allDay], 'todo')).toEqual([before, allDay]);
});
