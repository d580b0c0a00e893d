/*
 * Tests what PartReading concludes from the findings about a list, depending on the network, the
 * record's key and what it knew before.
 */
import { expect, test } from 'vitest';
import { type state, util } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { PartReading } from './partReading.ts';

const none = { rows: [] };
const app = useOfflineApp();

function lackOf(findings: state.Findings, recordKey: unknown): string {
  const reading = new PartReading();
  reading.take(findings, recordKey);
  return reading.lack.value;
}

test('offline, an empty list may have records on the server, unless its record exists only on the device', () => {
  const findings = { stage: 'final', data: none } as const;
  const localKey = util.Utility.getPrimaryKeyFromObjectId(7);
  expect([lackOf(findings, 7), lackOf(findings, localKey)]).toEqual(['unknown', '']);
  // The findings are the same as before, so only the connection can turn "unknown" into an empty
  // list.
  app.phone.network.goOnline();
  expect(lackOf(findings, 7)).toBe('');
});

test('keeps what is known about a list while it is loaded again', () => {
  const reading = new PartReading();
  reading.take({ stage: 'final', data: none, isFromServer: true });
  // The first answer has set `isAwaited` to false, and `take` never sets it back to true. A
  // repeated request therefore doesn't make the page wait again.
  reading.take({ stage: 'asked', data: none });
  expect([reading.lack.value, reading.isAwaited.value]).toEqual(['', false]);
});
