import { expect, test } from 'vitest';
import { type Answer, judgeAnswer, type Sources } from './judgeAnswer.ts';

const both = { device: true, server: true };
const offline = { device: true, server: false };
const none = { rows: [], querySuccessful: true };

test.each<[string, Answer, Sources, boolean, ReturnType<typeof judgeAnswer>]>([
  ['the device is being read', { isLoading: true }, both, false, 'device'],
  ['a device that may never have seen the records finds none', { page: none }, both, false, 'server'],
  ['and the server fails', { page: none, error: 'No answer' }, both, false, 'failed'],
  ['and there is no server', { page: none }, offline, false, 'notKept'],
  ['the server last found none either', { page: none }, offline, true, 'show'],
  ['but the device has lost that answer', { page: { rows: [] } }, offline, true, 'notKept'],
  ['a second try runs', { error: 'No answer', isRemoteLoading: true }, both, false, 'server'],
  ['a device that keeps nothing', { isLoading: true }, { device: false, server: true }, false, 'server'],
  ['nobody will ever answer', { isLoading: true }, { device: false, server: false }, false, 'notKept'],
])('%s', (_, answer, sources, isKnownEmpty, verdict) => {
  expect(judgeAnswer(answer, sources, isKnownEmpty)).toBe(verdict);
});
