/*
 * Checks that `CurrentFirst` puts open or coming records before the others, and that a second call
 * with the same instance keeps this order after the records have been closed. The sort order comes
 * from `findLatestFirst`, as it does for real lists.
 */
import { expect, it } from 'vitest';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import { CurrentFirst, findLatestFirst } from './relatedOrder.ts';

useOfflineApp();

/**
 * Dates are relative to the moment of the run, because `arrange` compares appointments with the
 * current time. Negative numbers lie in the past.
 */
const inDays = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString();

/** Records of a customer, as the server sorts them: the latest first. */
const records = {
  tasks: [
    { Subject: 'Next month', DueDate: inDays(30), StatusCode: 'NOT_STARTED' },
    { Subject: 'Done early', DueDate: inDays(9), StatusCode: 'COMPLETE' },
    { Subject: 'Overdue', DueDate: inDays(-3), StatusCode: 'IN_PROGRESS' },
    { Subject: 'Old', DueDate: inDays(-90), StatusCode: 'COMPLETE' },
    { Subject: 'Someday', DueDate: null, StatusCode: 'NOT_STARTED' },
  ],
  appointments: [
    { Subject: 'Canceled', ActivityStartDate: inDays(40), ActivityEndDate: inDays(41), StatusCode: 'CANCELED' },
    { Subject: 'Next month', ActivityStartDate: inDays(30), ActivityEndDate: inDays(31) },
    { Subject: 'Now', ActivityStartDate: inDays(-1), ActivityEndDate: inDays(1) },
    { Subject: 'Last week', ActivityStartDate: inDays(-7), ActivityEndDate: inDays(-6) },
    { Subject: 'Last month', ActivityStartDate: inDays(-30), ActivityEndDate: inDays(-29) },
  ],
} as const;

// Of the tasks, those at -3 and 30 days are open and sorted by date. "Someday" has no date and
// follows them, as "~" sorts after digits. The completed ones at 9 and -90 keep their given order.
it.for([
  ['tasks', ['Overdue', 'Next month', 'Someday', 'Done early', 'Old']],
  ['appointments', ['Now', 'Next month', 'Canceled', 'Last week', 'Last month']],
] as const)('shows the current %s of a customer before the old ones', async ([objectName, subjects]) => {
  const rows = await Promise.all(records[objectName].map((values) => sampleRecord(objectName, values)));
  const order = new CurrentFirst(objectName, await findLatestFirst(objectName));
  const arrange = () => order.arrange(rows).map((row) => row.get('Subject'));
  expect(arrange()).toEqual(subjects);
  // The next tap must not hit another record.
  for (const row of rows) row.set('StatusCode', 'COMPLETE');
  // The answers remembered from the first call still count. A new `CurrentFirst` would find no
  // open task now and leave "Next month" in front.
  expect(arrange()).toEqual(subjects);
});
