import { expect, test } from 'vitest';
import { removeDuplicatePtqAndSort } from './appointmentRows.ts';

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
  expect(subjects(sorted)).toEqual(['Nine', 'New at 09:30', 'Ten', 'New at 10:00', 'New at 12:00']);
});
