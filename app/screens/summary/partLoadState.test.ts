import { expect, test } from 'vitest';
import { type state, util } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { PartLoadState } from './partLoadState.ts';

const none = { rows: [] };
const app = useOfflineApp();

function getLack(findings: state.Findings, recordKey: unknown): string {
  const loadState = new PartLoadState();
  loadState.take(findings, recordKey);
  return loadState.lack.value;
}

test('offline, an empty list may have records on the server, unless its record exists only on the device', () => {
  const findings = { stage: 'final', data: none } as const;
  const localKey = util.Utility.getPrimaryKeyFromObjectId(7);
  expect([getLack(findings, 7), getLack(findings, localKey)]).toEqual(['unknown', '']);
  app.phone.network.goOnline();
  expect(getLack(findings, 7)).toBe('');
});

test('keeps what is known about a list while it is loaded again', () => {
  const loadState = new PartLoadState();
  loadState.take({ stage: 'final', data: none, isFromServer: true });
  loadState.take({ stage: 'asked', data: none });
  expect([loadState.lack.value, loadState.isAwaited.value]).toEqual(['', false]);
});
