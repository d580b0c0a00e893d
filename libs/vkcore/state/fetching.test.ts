import { expect, it } from 'vitest';
import { type Findings, judge, type Verdict } from './fetching.ts';

const none = { rows: [] };
const some = { rows: [{}] };

it.each<[string, Findings, whereServerCanTell: Verdict, elsewhere: Verdict]>([
  ['nobody has answered', {}, 'waiting', 'waiting'],
  ['it is asked for again what was found before', { stage: 'asked', data: some }, 'shown', 'shown'],
  ['the device finds none, and the server is still to answer', { stage: 'device', data: none }, 'waiting', 'waiting'],
  ['the device finds some', { stage: 'device', data: some }, 'shown', 'shown'],
  ['the server has none', { stage: 'final', data: none, isFromServer: true }, 'empty', 'empty'],
  ['the server fails where the device finds none', { stage: 'failed', data: none }, 'failed', 'unknown'],
  ['the server fails where the device finds some', { stage: 'failed', data: some }, 'shown', 'shown'],
  ['nobody could read anything', { stage: 'failed' }, 'failed', 'unknown'],
  ['the device alone finds none', { stage: 'final', data: none }, 'empty', 'unknown'],
  ['the server once had none', { stage: 'final', data: { ...none, isKeptAnswer: true } }, 'empty', 'empty'],
])('%s', (_what, findings, ...verdicts) => {
  expect([judge(findings, true), judge(findings, false)]).toEqual(verdicts);
});
