import { expect, test } from 'vitest';
import { findLack, type ReadEntry } from './partReading.ts';

const none = { rows: [] };
const some = { rows: [{}] };

test.each<[string, ReadEntry, string, string]>([
  ['nobody has answered', {}, 'loading', 'loading'],
  ['the device finds none, and the server is still to answer', { stage: 'device', data: none }, 'loading', 'loading'],
  ['the device finds some', { stage: 'device', data: some }, '', ''],
  ['the server has none', { stage: 'final', data: none, isFromServer: true }, '', ''],
  ['the server fails where the device finds none', { stage: 'failed', data: none }, 'failed', 'offline'],
  ['the server fails where the device finds some', { stage: 'failed', data: some }, '', ''],
  ['the device alone finds none', { stage: 'final', data: none }, '', 'offline'],
  ['the server once had none', { stage: 'final', data: { ...none, isKeptAnswer: true } }, '', ''],
])('%s', (_what, entry, online, offline) => {
  expect([findLack(entry, true, false), findLack(entry, false, false)]).toEqual([online, offline]);
});

test('a record that only the device has lacks nothing offline', () => {
  expect(findLack({ stage: 'final', data: none }, false, true)).toBe('');
});
