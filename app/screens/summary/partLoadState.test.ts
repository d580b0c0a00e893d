/*
 * Checks which reason `PartLoadState` gives for an empty list, depending on the connection and the
 * record's key, and that reloading keeps a known result.
 */
import { expect, test } from 'vitest';
import { type state, util } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { PartLoadState } from './partLoadState.ts';

const none = { rows: [] };
const app = useOfflineApp();

/**
 * Uses a new instance for each call, because `update` may keep the result of an earlier one.
 */
function getMissingReason(findings: state.Findings, recordKey: unknown): string {
  const loadState = new PartLoadState();
  loadState.update(findings, recordKey);
  return loadState.missingReason.value;
}

test('offline, an empty list is "unknown", unless the record that it belongs to exists only on the device', () => {
  const findings = { stage: 'final', data: none } as const;
  const localKey = util.Utility.getPrimaryKeyFromObjectId(7);
  expect([getMissingReason(findings, 7), getMissingReason(findings, localKey)]).toEqual(['unknown', '']);
  app.phone.network.goOnline();
  expect(getMissingReason(findings, 7)).toBe('');
});

test('an empty list stays known to be empty while it is loaded again', () => {
  const loadState = new PartLoadState();
  loadState.update({ stage: 'final', data: none, isFromServer: true });
  // The first update has ended the wait with an empty reason, so a `waiting` verdict here returns
  // early and changes neither value.
  loadState.update({ stage: 'asked', data: none });
  expect([loadState.missingReason.value, loadState.isAwaited.value]).toEqual(['', false]);
});
