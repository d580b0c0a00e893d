import { expect, test } from 'vitest';
import { type Answer, evaluateAnswer } from './evaluateAnswer.ts';

const online = true;
const offline = false;
const none = { rows: [], querySuccessful: true };

test.each<[string, Answer, boolean, boolean, ReturnType<typeof evaluateAnswer>]>([
  ['waits while the device is being read', { stage: 'asked' }, online, false, 'device'],
  ['waits for the server if the device finds nothing', { stage: 'device', page: none }, online, false, 'server'],
  ['shows an empty answer of the server', { stage: 'final', page: none, isFromServer: true }, online, false, 'show'],
  [
    'reports a failure if the device finds nothing and the server fails',
    { stage: 'failed', page: none },
    online,
    false,
    'failed',
  ],
  [
    'reports missing data if the device finds nothing offline',
    { stage: 'final', page: none },
    offline,
    false,
    'notKept',
  ],
  [
    'shows an empty answer offline if the server’s last one was empty too',
    { stage: 'final', page: none },
    offline,
    true,
    'show',
  ],
  [
    'reports missing data offline if the device has lost the server’s last, empty answer',
    { stage: 'final', page: { rows: [] } },
    offline,
    true,
    'notKept',
  ],
  ['waits for the server during a retry', { stage: 'device', error: 'No answer' }, online, false, 'server'],
  [
    'waits for the server if the device stores no records',
    { stage: 'asked', isRemoteLoading: true },
    online,
    false,
    'server',
  ],
  ['reports missing data if nobody answers', { stage: 'failed' }, offline, false, 'notKept'],
])('%s', (_, answer, isOnline, isKnownEmpty, verdict) => {
  expect(evaluateAnswer(answer, isOnline, { isKnownEmpty, isCountable: false })).toBe(verdict);
});
