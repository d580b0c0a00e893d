/*
 * Checks, in an app without a connection, which types can have shared items and what the list
 * reports when it finds no records.
 */
import { expect, test } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { RecordSelection } from '../../records/list/recordSelection.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import { canHaveSharedItems, FoundRecords } from './foundRecords.ts';

useOfflineApp();

test('offers shared items only to types that can contain them', async () => {
  const types = ['accounts', 'salesOrders', 'resources'];
  const withFiles = await Promise.all(types.map((type) => canHaveSharedItems(type, false)));
  const withNotes = await Promise.all(types.map((type) => canHaveSharedItems(type, true)));
  // Sales orders can have files but no notes, so they drop out once notes are needed too.
  expect({ withFiles, withNotes }).toEqual({ withFiles: [true, true, false], withNotes: [true, false, false] });
});

test('offline, shows "empty" if no records have been opened, but "unknown" if a search finds none', async () => {
  const visit = new ScreenVisit('shareList-1');
  const found = new FoundRecords(visit, new RecordSelection('multi'), false);
  found.search('', undefined);
  await expect.poll(() => found.status.value).toBe('empty');
  found.search('acme', undefined);
  // Offline, a search can't rule out matches that only the server has, whereas the list of opened
  // records is complete on the device.
  await expect.poll(() => found.status.value).toBe('unknown');
  visit.end();
});
