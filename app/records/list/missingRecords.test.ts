/*
 * Checks which message explains an empty search, by connection and by the records shown.
 */
import { expect, test } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { explainMissing } from './missingRecords.ts';

const app = useOfflineApp();

// If just the phone's records are shown, the connection makes no difference to the message.
test.each([
  [false, false, 'errorMessages.NO_SEARCH_RESULT_MESSAGE'],
  [false, true, 'list.NOT_STORED_MESSAGE'],
  [true, false, 'list.NOT_FOUND_OFFLINE_MESSAGE'],
  [true, true, 'list.NOT_STORED_MESSAGE'],
])('offline %s, on this phone only %s: an empty search explains %s', (isOffline, showsStored, message) => {
  // The app starts offline.
  if (!isOffline) app.phone.network.goOnline();
  expect(explainMissing({ status: 'empty', isSearch: true, showsStored })?.message).toBe(message);
});
