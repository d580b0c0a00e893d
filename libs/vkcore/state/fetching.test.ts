/*
 * Checks the verdict on a fetch for combinations of stage, rows and source. Each row of the table
 * is judged twice, so it shows where the chance to ask the server changes the outcome.
 */
import { expect, it } from 'vitest';
import { type Findings, getVerdict, type Verdict } from './fetching.ts';

const none = { rows: [] };
/**
 * The verdict depends on the number of rows and not on their content, so an empty object will do
 * as a record.
 */
const some = { rows: [{}] };

it.each<[string, Findings, whereServerCanTell: Verdict, elsewhere: Verdict]>([
  ['no answer yet', {}, 'waiting', 'waiting'],
  ['records found earlier are requested again', { stage: 'asked', data: some }, 'shown', 'shown'],
  ['the device finds none, and the server has yet to answer', { stage: 'device', data: none }, 'waiting', 'waiting'],
  ['the device finds some', { stage: 'device', data: some }, 'shown', 'shown'],
  ['the server has none', { stage: 'final', data: none, isFromServer: true }, 'empty', 'empty'],
  ['the server fails, and the device finds none', { stage: 'failed', data: none }, 'failed', 'unknown'],
  ['the server fails, but the device finds some', { stage: 'failed', data: some }, 'shown', 'shown'],
  ['neither could read anything', { stage: 'failed' }, 'failed', 'unknown'],
  ['only the device answers, and finds none', { stage: 'final', data: none }, 'empty', 'unknown'],
  [
    'a stored answer of the server has none',
    { stage: 'final', data: { ...none, isCachedAnswer: true } },
    'empty',
    'empty',
  ],
])('%s', (_what, findings, ...verdicts) => {
  // The rest parameter collects the last two columns in order, so the call with true must come
  // first.
  expect([getVerdict(findings, true), getVerdict(findings, false)]).toEqual(verdicts);
});
