/*
 * Checks which messages the shared logger hands to its writer, and how its options are read and
 * set. The writer used here records each call in `written` with the operation's name first. Since
 * `Logger` is one object with lasting options, they are set anew before each test and put back
 * after it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { Logger, type LogWriter } from '../ids/kxlogger.ts';

/**
 * `option()` returns a copy, so this keeps the settings from before the first test, whose level is
 * checked below.
 */
const initial = Logger.option();
let written: unknown[][];
const record =
  (operation: string) =>
  (...message: unknown[]) =>
    void written.push([operation, ...message]);
const writer: LogWriter = { error: record('error'), warn: record('warn'), info: record('info'), log: record('log') };

beforeEach(() => {
  written = [];
  Logger.option({ ...initial, writer });
});

afterEach(() => Logger.option(initial));

/**
 * Logs once per operation and names those that reached the writer: level 2 gives "error,warn".
 */
function writeAll(): string {
  for (const operation of ['error', 'warn', 'info', 'log'] as const) Logger[operation]('%s', 'x');
  return written.map(([operation]) => operation).join();
}

test.each([
  [Logger.LEVEL_NONE, ''],
  [Logger.LEVEL_ERROR, 'error'],
  [Logger.LEVEL_WARN, 'error,warn'],
  [Logger.LEVEL_INFO, 'error,warn,info'],
  [Logger.LEVEL_LOG, 'error,warn,info,log'],
])('writes these messages at level %d: %s', (level, expected) => {
  Logger.option('level', level);
  expect(writeAll()).toBe(expected);
});

test('writes only errors by default, and passes them on unchanged', () => {
  expect(initial.level).toBe(Logger.LEVEL_ERROR);
  const cause = new Error('why');
  Logger.error('no answer: %o', cause);
  expect(written).toEqual([['error', 'no answer: %o', cause]]);
});

test('calls a function for a message only if the message is written', () => {
  // The level is still LEVEL_ERROR, so this function would fail the test if it were called.
  Logger.warn(() => {
    throw new Error('made in vain');
  });
  Logger.error(() => 'made');
  expect(written).toEqual([['error', 'made']]);
});

test('drops messages if the writer has no method for them', () => {
  // LEVEL_LOG lets all four operations through, so only the missing methods can drop the other
  // three.
  Logger.option({ level: Logger.LEVEL_LOG, writer: { error: record('error') } });
  expect(writeAll()).toBe('error');
});

test('reads and sets options by name, and returns all of them as a copy', () => {
  Logger.option({ level: 4, colour: 'red' });
  // Changes the returned copy only, so the level read next is still 4.
  Object.assign(Logger.option(), { level: 0 });
  expect([Logger.option('level'), Logger.option('colour'), Logger.option('never')]).toEqual([4, 'red', undefined]);
});
