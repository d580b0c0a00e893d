/*
 * Checks the message that `reportOverruledChanges` shows for changed fields and for a deletion.
 * Each case gives the other user's values, the user's own edits and the expected reason, which
 * follows the record's name in the message.
 */
import { expect, test } from 'vitest';
import { actions, Runtime } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import { PageMessages } from '../dialogs/pageMessages.ts';
import { reportOverruledChanges } from './overruledChanges.ts';

useOfflineApp();

// The empty value in the second case is falsy, so the text "Empty" takes its place. The third case
// needs no other values, because a deletion compares no fields.
test.for<[object, object, string]>([
  [
    { NextStep: 'Visit' },
    { NextStep: { change: 'updated', value: 'Call at noon' } },
    'Another user has changed Next step. Your value wasn’t saved: Call at noon',
  ],
  [
    { NextStep: 'Visit' },
    { NextStep: { change: 'updated', value: '' } },
    'Another user has changed Next step. Your value wasn’t saved: Empty',
  ],
  [{}, { change: 'delete' }, 'Another user has changed this record, so it wasn’t deleted.'],
])('tells the user what was lost if the server has kept %o', async ([otherValues, edits, reason]) => {
  const row = await sampleRecord('accounts', { OrganizationName: 'Adare Creamery' });
  row.setConflictValues({ ...otherValues });
  reportOverruledChanges(Runtime.current);
  actions.reportOverruled.current(row, { ...edits });
  await expect
    .poll(() => PageMessages.getInstance().shown.value.map(({ message }) => message))
    .toContain(`Adare Creamery: ${reason}`);
});
