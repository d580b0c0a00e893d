/*
 * Checks the conversion of raw log text to labelled export entries. The level picks the label, but
 * the start of the message can change it: ERROR gives ApplicationError, or CoreError for a
 * VKCoreError. Warnings are dropped, and so is text before the first dated entry. A log without
 * any date is kept as it is.
 */
import { expect, test } from 'vitest';
import { exportText } from './exportText.ts';

const date = '12/19/2026, 2:36:17 PM';

// Each row holds a title, the log and the expected text. Output that isn't empty ends with one
// line break, even if the log has none.
test.each([
  ['an error', `${date} ERROR Save failed\n`, `ApplicationError - ${date} - Message: Save failed\n`],
  [
    'an error with its stack trace',
    `${date} ERROR Error: No room STACK_TRACE: Error: No room\n    at save (a.js:1)\n`,
    `ApplicationError - ${date} - Message: Error: No room - StackTrace: Error: No room\n    at save (a.js:1)\n`,
  ],
  [
    'an error whose message contains "ERROR"',
    `${date} ERROR The server said ERROR 500`,
    `ApplicationError - ${date} - Message: The server said ERROR 500\n`,
  ],
  [
    'a core error',
    `${date} ERROR VKCoreError VK-412 Changed STACK_TRACE: Error`,
    `CoreError - ${date} - Message: VKCoreError VK-412 Changed - StackTrace: Error\n`,
  ],
  ['a message about memory use', `${date} INFO CRAMU 12 MB`, `MemoryUsage - ${date} - Message: CRAMU 12 MB\n`],
  ['an information', `${date} INFO Started`, `Information - ${date} - Message: Started\n`],
  ['a warning, which is left out', `${date} WARN Slow\n`, ''],
  [
    'several entries after the end of an earlier one',
    `at save (a.js:1)\n${date} ERROR {"a":1}\n${date} WARN Slow\n${date} ERROR Two\nlines\n`,
    `ApplicationError - ${date} - Message: {"a":1}\nApplicationError - ${date} - Message: Two\nlines\n`,
  ],
  ['an error without a date', 'ERROR Save failed', 'ERROR Save failed\n'],
])('converts a log that contains %s', (_case, log, text) => {
  expect(exportText(log)).toBe(text);
});
