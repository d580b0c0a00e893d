/*
 * Runs the record files and the usage store on a simulated phone with simulated time. Each test
 * gets a new phone and runtime, so files and queues don't carry over. Records are mostly added
 * with `delayedWrite`, then the clock is moved past the write interval before the file or the
 * returned records are checked.
 */
import { FileError } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Runtime } from '../runtime/runtime.ts';
import { startCore } from '../start.ts';
import { PerformanceLogFileWriter, UsageArchiveFileWriter, UsageFileWriter } from './recordFiles.ts';
import { UsageLogStore } from './recordStores.ts';

let phone: SimulatedPhone;
let runtime: Runtime;
const place = (name: string) => ({ root: 'data', path: `usage/${name}` }) as const;
const read = (name: string) => runtime.platform.files.readText(place(name));
const line = (value: number) => `{"value":${value}}\n`;

beforeEach(async () => {
  // Comes before the core starts, so that timers it sets are already simulated.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  phone = new SimulatedPhone();
  runtime = startCore(await phone.start());
});

afterEach(() => {
  runtime.end();
  vi.useRealTimers();
});

test('writes all records of a second to the file at once', async () => {
  const append = vi.spyOn(runtime.platform.files, 'append');
  const log = new UsageFileWriter();
  for (let value = 0; value < 10; value++) log.delayedWrite(line(value));
  await vi.advanceTimersByTimeAsync(1000);
  // Ten records that each end with a line break split into ten texts and an empty one, so 11.
  expect((await read('usageLog.log')).split('\n')).toHaveLength(11);
  expect(append).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1000);
  expect(vi.getTimerCount()).toBe(0);
});

test('ignores broken lines in logs, but refuses to read an archive that contains one', async () => {
  // The NUL characters leave an empty line, which both logs skip. The cut-off `{"value":` is what
  // only the archive refuses.
  const text = `${line(1)}\0\0\0\n{"value":\n${line(2)}`;
  await runtime.platform.files.write(place('usageLog.log'), text);
  await runtime.platform.files.write(place('usageArchiveLog.log'), text);
  const log = new UsageFileWriter();
  expect(await log.readUsageLogs()).toEqual([{ value: 1 }, { value: 2 }]);
  expect(await log.readForServerSync()).toEqual([line(1).trim(), line(2).trim()]);
  await expect(new UsageArchiveFileWriter().readUsageLogs()).rejects.toThrow(SyntaxError);
});

test.each([
  ['files', () => new UsageFileWriter(), undefined],
  ['documents', () => new UsageLogStore(), []],
])('keeps records in %s on the device until the server has them', async (_kind, make, noRecords) => {
  const log = make();
  // Reduces text and parsed records to their digits, so that one expectation fits both kinds of
  // log: records 1 and 2 give "1,2".
  const values = async () =>
    (await log.readForServerSync())?.map((record) => JSON.stringify(record).replace(/\D/g, '')).join();
  expect(await log.readForServerSync()).toEqual(noRecords);
  await log.endSync(false);

  log.delayedWrite(line(1));
  await vi.advanceTimersByTimeAsync(1000);
  expect(await values()).toBe('1');
  // Records that were already handed out aren't returned again before `endSync`.
  expect(await log.readForServerSync()).toEqual(noRecords);
  await log.endSync(false);

  log.delayedWrite(line(2));
  await vi.advanceTimersByTimeAsync(1000);
  // Record 1 wasn't received, so it comes back ahead of the new one.
  expect(await values()).toBe('1,2');
  await log.endSync(false);
  expect(await values()).toBe('1,2');
  log.delayedWrite(line(3));
  await vi.advanceTimersByTimeAsync(1000);
  // Record 3 was added after the last read, so this deletes only records 1 and 2.
  await log.endSync(true);
  expect(await values()).toBe('3');
});

test('a log that the server never accepts does not fill the device', async () => {
  const log = new UsageFileWriter();
  // One line has 12 bytes, so 450,000 of them make 5,400,000, above the limit of 5,000,000 at
  // which `endSync(false)` still keeps the file.
  await runtime.platform.files.write(place('usageLog.log'), line(1).repeat(450_000));
  expect(await log.readForServerSync()).toHaveLength(450_000);
  await log.endSync(false);
  expect(await log.readForServerSync()).toBeUndefined();
});

test('keeps performance records in the queue while flushing is off', async () => {
  const log = PerformanceLogFileWriter.getInstance();
  log.setLogFlush(false);
  log.delayedWrite(line(1));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await log.getFileEntry()).toBeUndefined();
  log.setLogFlush(true);
  log.delayedWrite(line(2));
  await vi.advanceTimersByTimeAsync(1000);
  expect(await read('performanceLog.log')).toBe(line(1) + line(2));
});

test('writes pending records when the app moves to the background, where a phone may end it', async () => {
  new UsageFileWriter().delayedWrite(line(1));
  phone.appLife.toBack();
  // Moves the clock by nothing, so the write can't come from the interval of 1000 ms.
  await vi.advanceTimersByTimeAsync(0);
  expect(await read('usageLog.log')).toBe(line(1));
});

test('continues the log after a failed write', async () => {
  const printed = vi.spyOn(console, 'error').mockReturnValue();
  const log = new UsageFileWriter();
  phone.fail('files.append', new FileError('no-room', 'The device is full'));
  log.delayedWrite(line(1));
  await vi.advanceTimersByTimeAsync(1000);
  expect(printed).toHaveBeenCalledWith(' Unable to write log message to log file: ', expect.any(FileError));
  log.delayedWrite(line(2));
  await vi.advanceTimersByTimeAsync(1000);
  // The failed batch is dropped, not repeated: `#append` catches the error and only prints it, so
  // record 1 is missing here.
  expect(await read('usageLog.log')).toBe(line(2));
  printed.mockRestore();
});
