/*
 * Checks which rows of one sample day count as next or current at a fixed moment, passed in so
 * that the real clock plays no part.
 */
import { expect, test } from 'vitest';
import { useCore } from '../../definition/server.testing.ts';
import { sampleShape } from '../../model/library.testing.ts';
import { Row } from '../../model/row.ts';
import { processCurrentAppointment, processNextAppointment } from './appointments.ts';

useCore();

const at = (time: string) => `2026-12-28T${time}:00.000Z`;
const appointment = (from: string, to: string, values = {}) =>
  new Row(sampleShape(), { ActivityStartDate: at(from), ActivityEndDate: at(to), ...values });

/**
 * The order matters, because the expected results are indexes into this array, and the search for
 * the next appointment relies on ascending start times.
 */
const day = [
  appointment('09:00', '11:00'),
  appointment('10:30', '11:00'),
  appointment('10:30', '12:00'),
  appointment('14:00', '15:00'),
  appointment('00:00', '23:59', { AllDayFlag: true }),
];

// The first appointment's middle is 10:00, so it's left out at 10:10 but still included at 09:50.
test.each([
  // The first appointment is in progress, but more than half over.
  ['10:10', [1, 2]],
  ['09:50', [0, 1, 2]],
  ['13:00', [3]],
  ['16:00', []],
])('finds the next appointment at %s', (time, expectedIndexes) => {
  const rows = processNextAppointment(day, Date.parse(at(time)));
  expect(rows.map((row) => day.indexOf(row))).toEqual(expectedIndexes);
});

test('finds all appointments in progress as the current ones', () => {
  const rows = processCurrentAppointment(day, Date.parse(at('10:40')));
  expect(rows.map((row) => day.indexOf(row))).toEqual([0, 1, 2]);
});
