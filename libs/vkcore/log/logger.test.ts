/*
 * Tests the logger together with its real writers on a simulated phone or browser, from the
 * logging call to the text in the file or on the console. `start` creates a new runtime for each
 * test, so no writer, level or pending message carries over. Time is simulated: messages stay in a
 * queue until its timer fires, so the tests must advance the clock before they look at the output.
 */
import { SimulatedPhone, type SimulatedPhoneOptions } from 'platform/simulated';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RestError } from '../errors/restError.ts';
import { RestResponse } from '../errors/restResponse.ts';
import { VKCoreError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { Runtime } from '../runtime/runtime.ts';
import { ApplicationLogFileWriter } from './applicationLogFileWriter.ts';
import { VKCoreLogger } from './vkCoreLogger.ts';

let runtime: Runtime;

async function start(options?: SimulatedPhoneOptions) {
  runtime = new Runtime(await new SimulatedPhone(options).start()).start();
  return VKCoreLogger.getLogger();
}

const place = { root: 'data', path: 'logs/application_12192026.log' } as const;

const logFile = async () => {
  await vi.advanceTimersByTimeAsync(1000);
  return runtime.platform.files.readText(place);
};

beforeEach(() => {
  // Months count from 0, so 11 is December. The hour 14 is printed as 14 % 12 = 2 with "PM", and
  // the date also appears in the name of the log file.
  vi.useFakeTimers({ now: new Date(2026, 11, 19, 14, 36, 17) });
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
});

afterEach(() => {
  // Ends the runtime while the timers are still simulated, so that its queues clear the timers
  // that they have set.
  runtime.end();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("a phone writes each value to a line of the day's log file, in the same format in every locale", async () => {
  const logger = await start({ locale: 'de-DE' });
  logger.warn('Not at this level');
  // An object without a prototype has no `toString`, so `String` throws, and the entry falls back
  // to "[object Object]".
  logger.error('Save failed', Object.create(null), 7);

  expect(logger.getWriteToTarget()).toBe('file');
  expect(await logFile()).toBe(
    ['Save failed', '[object Object]', '7'].map((text) => `12/19/2026, 2:36:17 PM ERROR ${text}\n`).join(''),
  );
  await vi.advanceTimersByTimeAsync(1000);
  // The timer fires once more after a batch, finds the queue empty and isn't set again.
  expect(vi.getTimerCount()).toBe(0);
});

test('the log file contains the code and the causes of a core error', async () => {
  const logger = await start();
  logger.error(new VKCoreError(VKCoreErrorCode.REMOTE_FETCH_FAILED, 'Remote Fetch Failed', new Error('No answer')));
  const log = await logFile();
  expect(log).toContain('PM ERROR VKCoreError REMOTE_FETCH_FAILED Remote Fetch Failed STACK_TRACE: ');
  expect(log).toContain('ChildError: Message: No answer');
});

test('the log file contains no customer names from messages of the server', async () => {
  const logger = await start();
  // The parentheses would form a group in a regular expression, and the message wouldn't match
  // itself. It has to be replaced as plain text.
  const refused = new RestError(VKCoreErrorCode.REMOTE_FETCH_FAILED, 'Ballymore Cream (Dublin) owes 3 €');
  refused.setRestResponse(new RestResponse(false, 400, 'Bad Request'));
  // The second error isn't a `RestError` but repeats the message of its cause, so the text is only
  // removed if the whole chain of causes is searched.
  logger.error(refused, new VKCoreError(VKCoreErrorCode.REMOTE_FETCH_FAILED, refused.message, refused));
  const log = await logFile();
  expect(log).toContain('VKCoreError REMOTE_FETCH_FAILED The server answered 400 STACK_TRACE: ');
  expect(log).not.toContain('Ballymore');
});

test('removes log files after two weeks, but no other files', async () => {
  const logger = await start();
  const { files } = runtime.platform;
  // Seen from December 19, the first file is 15 days old and is removed, while the second is
  // exactly 14 days old and remains. The third is as old as the first, but has another kind of
  // name.
  for (const name of ['application_12042026.log', 'application_12052026.log', 'export_12042026.txt']) {
    await files.write({ root: 'data', path: `logs/${name}` }, 'old');
  }
  logger.error('New');
  await vi.advanceTimersByTimeAsync(1000);
  const remainingFiles = await files.list({ root: 'data', path: 'logs' });
  expect(remainingFiles.map(({ name }) => name)).toEqual([
    'application_12052026.log',
    'application_12192026.log',
    'export_12042026.txt',
  ]);
});

test('writes pending messages when the app ends', async () => {
  const logger = await start();
  logger.error('Last words');
  runtime.end();
  // The end of the runtime clears the timer and starts the write itself, so the entry can't come
  // from a later tick.
  expect(vi.getTimerCount()).toBe(0);
  expect(await logFile()).toContain('Last words');
});

test('flushing waits for messages that are already being written', async () => {
  const logger = await start();
  logger.error('Save failed');
  // The synchronous variant fires the timer without waiting for promises. The queue is then empty
  // but its write is unfinished, and `flush` has to return the promise of that write.
  vi.advanceTimersByTime(1000);
  await ApplicationLogFileWriter.getInstance().flush();
  expect(await runtime.platform.files.readText(place)).toContain('Save failed');
});

test('a browser prints all messages of a second together', async () => {
  const logger = await start({ platform: 'web' });
  // The writer is chosen at the first message, so there's no target before it.
  expect(logger.getWriteToTarget()).toBe('unknown');
  const error = new Error('No room');
  logger.error(error);
  // The second message joins the batch of the first and doesn't restart the timer: 900 + 100 ms
  // complete the period. The clock shows second 17 at both calls but 18 when the batch is printed,
  // so the entries carry the time of logging.
  await vi.advanceTimersByTimeAsync(900);
  logger.error('Again');
  expect(logger.getWriteToTarget()).toBe('console');
  expect(vi.mocked(console.log).mock.calls).toEqual([
    ['Unable to create log file. Redireting log message(s) to console'],
  ]);

  await vi.advanceTimersByTimeAsync(100);
  expect(vi.mocked(console.log).mock.calls.slice(1)).toEqual([
    [error],
    ['12/19/2026, 2:36:17 PM ERROR Error: No room'],
    ['12/19/2026, 2:36:17 PM ERROR Again'],
  ]);
  expect(console.error).toHaveBeenCalledExactlyOnceWith(error.stack);
  await vi.advanceTimersByTimeAsync(1000);
  expect(vi.getTimerCount()).toBe(0);
});

test.each([
  ['TRACE', ['trace', 'info', 'warn', 'error']],
  ['info', ['info', 'warn', 'error']],
  ['warn', ['warn', 'error']],
  ['log', ['error']],
  ['none', []],
])('keeps level "%s" when the writer changes, and writes %s', async (name, written) => {
  const logger = await start();
  logger.setLogLevel(name);
  // `setLogLevel` has set up the file writer by now. The console writer starts at its own default,
  // "error", so the level has to be passed on when the writer changes.
  logger.enableConsoleLogging();
  for (const level of ['trace', 'info', 'warn', 'error'] as const) logger[level](level);
  await vi.advanceTimersByTimeAsync(1000);
  // The message is the last word of a line, after the date, time and level.
  expect(vi.mocked(console.log).mock.calls.map(([line]) => String(line).split(' ').at(-1))).toEqual(written);
});
