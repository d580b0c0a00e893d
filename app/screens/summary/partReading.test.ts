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

test('offline, a list without records may have some on the server, unless only the device has its record', () => {
  const findings = { stage: 'final', data: none } as const;
  const localKey = util.Utility.getPrimaryKeyFromObjectId(7);
  expect([lackOf(findings, 7), lackOf(findings, localKey)]).toEqual(['unknown', '']);
  app.phone.network.goOnline();
  expect(lackOf(findings, 7)).toBe('');
});

test('what is known of a list stays while it is read again', () => {
  const reading = new PartReading();
  reading.take({ stage: 'final', data: none, isFromServer: true });
  reading.take({ stage: 'asked', data: none });
  expect([reading.lack.value, reading.isAwaited.value]).toEqual(['', false]);
});
