/*
 * Checks in a table which verdict a card gets from the state of its request: show the answer, wait
 * for the device or the server, or say why nothing can be shown. Each row also sets whether there
 * is a connection and whether the server's last answer is known to have been empty.
 */
import { expect, test } from 'vitest';
import { type Answer, judgeAnswer } from './judgeAnswer.ts';

const online = true;
const offline = false;
/**
 * Empty but successful: offline, this is shown only together with a known empty answer, and
 * without querySuccessful not even then.
 */
const none = { rows: [], querySuccessful: true };

test.each<[string, Answer, boolean, boolean, ReturnType<typeof judgeAnswer>]>([
  ['the device is being read', { stage: 'asked' }, online, false, 'device'],
  [
    'a device that may never have seen the records finds none',
    { stage: 'device', page: none },
    online,
    false,
    'server',
  ],
  ['and the server finds none either', { stage: 'final', page: none, isFromServer: true }, online, false, 'show'],
  ['and the server fails', { stage: 'failed', page: none }, online, false, 'failed'],
  ['and there is no server', { stage: 'final', page: none }, offline, false, 'notKept'],
  ['the server last found none either', { stage: 'final', page: none }, offline, true, 'show'],
  ['but the device has lost that answer', { stage: 'final', page: { rows: [] } }, offline, true, 'notKept'],
  ['a second try runs', { stage: 'device', error: 'No answer' }, online, false, 'server'],
  ['a device that keeps nothing', { stage: 'asked', isRemoteLoading: true }, online, false, 'server'],
  ['nobody will ever answer', { stage: 'failed' }, offline, false, 'notKept'],
])('%s', (_, answer, isOnline, isKnownEmpty, verdict) => {
  expect(judgeAnswer(answer, isOnline, isKnownEmpty)).toBe(verdict);
});
