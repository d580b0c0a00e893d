/*
 * Checks how appointments are sorted and freed of duplicates, and how a new series is spread over
 * its days. The rows hold just the values that these functions need, with the subject as the ID
 * unless a test replaces it.
 */
import { expect, test } from 'vitest';
import { arrangeByDay, removeDuplicatePtqAndSort } from './appointmentRows.ts';

const row = (Subject: string, ActivityStartDate: string, ActivityEndDate?: string, others = {}) => ({
  currentValues: { ActivityId: Subject, Subject, ActivityStartDate, ActivityEndDate, ...others },
});
const subjects = (rows: readonly ReturnType<typeof row>[]) => rows.map(({ currentValues }) => currentValues.Subject);

const nine = '2026-03-10T09:00:00+00:00';
const ten = '2026-03-10T10:00:00+00:00';
test('lists each pending appointment once, sorted by its start', () => {
  // Until the server knows a record, its key begins with "((".
  const pending = (time: string) =>
    row(`New at ${time}`, `2026-03-10T${time}:00+00:00`, '', { ActivityId: `((${time}` });
  const rows = [
    row('Nine', nine),
    row('Ten', ten),
    pending('09:30'),
    pending('09:30'),
    pending('12:00'),
    pending('10:00'),
  ];
  const sorted = removeDuplicatePtqAndSort(rows);
  // At 10:00, the appointment that the server knows comes before the pending one.
  expect(subjects(sorted)).toEqual(['Nine', 'New at 09:30', 'Ten', 'New at 10:00', 'New at 12:00']);
});

test('a new series takes place on all its days, before the server has created its appointments', () => {
  // Every second day from March 10, so the next days are March 12 and 14.
  const rule = { RecurRecType: 'S', RecurTypeCode: 'DAILY', RecurEveryOptionFlag: true, RecurFrequency: 2 };
  const arrange = (others: object) => {
    const rows = [row('Depot check', nine, ten, { ...rule, ...others }), row('Call', '2026-03-12T08:00:00+00:00')];
    return arrangeByDay(rows, '2026-03-17').map((entry) => `${entry.day.slice(8)} ${entry.row?.currentValues.Subject}`);
  };
  // On March 12, the call at 8:00 comes before the depot check at 9:00.
  const firstDays = ['10 Depot check', '12 Call', '12 Depot check', '14 Depot check'];
  expect(arrange({ RecurNumberOfInstances: 3 })).toEqual(firstDays);
  // Without a number of instances, the series goes on until the end of the range. March 16 is its
  // last day, since March 17 is excluded.
  expect(arrange({})).toEqual([...firstDays, '16 Depot check']);
  // Neither a row of another record type nor this weekly rule is spread, so the first day remains.
  expect(arrange({ RecurRecType: 'I' })).toEqual(['10 Depot check', '12 Call']);
  expect(arrange({ RecurTypeCode: 'WEEKLY' })).toEqual(['10 Depot check', '12 Call']);
});
