/*
 * Runs log exports from end to end on a simulated phone and checks the files or archives that
 * result. Each test first calls `start`, which replaces the shared `phone` and `runtime` and
 * returns the exporter. The other helpers build paths in the log folder, list it and unpack
 * archives. The clock starts at December 19, 2026, and the expected file names and dates follow
 * from it.
 */
import { strFromU8, unzipSync } from 'fflate';
import { FileError } from 'platform';
import { SimulatedPhone, type SimulatedPhoneOptions } from 'platform/simulated';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { CoreSession } from '../../model/coreSession.ts';
import type { Runtime } from '../../runtime/runtime.ts';
import { startCore } from '../../start.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';
import { PerformanceLogSyncProvider } from '../performanceLogSyncProvider.ts';
import { LogCategorize } from './logCategorize.ts';

let phone: SimulatedPhone;
let runtime: Runtime;

/**
 * Called by the tests instead of `beforeEach`, because some need their own locale or platform.
 * `getInstance` looks the exporter up in `Runtime.current`, so `startCore` has to run first.
 */
async function start(options?: SimulatedPhoneOptions) {
  phone = new SimulatedPhone({ model: 'Phone 7', ...options });
  runtime = startCore(await phone.start());
  CoreSession.current.definition = { applicationId: 'sales' };
  return LogCategorize.getInstance();
}

const place = (name: string) => ({ root: 'data', path: `logs/${name}` }) as const;
const names = async () => (await runtime.platform.files.list({ root: 'data', path: 'logs' })).map(({ name }) => name);

async function unzip(archive: Blob) {
  const files = unzipSync(new Uint8Array(await archive.arrayBuffer()));
  return Object.fromEntries(Object.entries(files).map(([path, bytes]) => [path, strFromU8(bytes)]));
}

beforeEach(() => {
  // Months count from 0, so 11 is December. Promises aren't faked and still settle by themselves.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: new Date(2026, 11, 19, 14, 36, 17) });
});

afterEach(() => {
  runtime.end();
  vi.useRealTimers();
});

test('exports the latest error and the state of the app on a German phone', async () => {
  const exporter = await start({ locale: 'de-DE' });
  VKCoreLogger.getLogger().error('Save failed');
  PerformanceLogSyncProvider.getInstance().logNetworkRequest('https://crm.example/ping', undefined, 30, 'GET');
  await (await DocumentStoreRegistry.getDescibeStore())?.upsert('entities/all', undefined, { items: [] });

  // With 0 days, `findApplicationLogs` looks for today's file alone. The German locale must not
  // change the month/day/year dates in the log, because `exportText` finds the start of an entry
  // by them.
  const { url, exportError } = await exporter.exportApplicationLog(0);
  expect(exportError).toBe('');
  expect(url).toEqual({ file: 'file:///data/logs/export_12192026.zip', devicePath: 'logs/export_12192026.zip' });
  expect(await unzip(await runtime.platform.files.readBlob(place('export_12192026.zip')))).toEqual({
    'export_12192026/export_12192026.txt': 'ApplicationError - 12/19/2026, 2:36:17 PM - Message: Save failed',
    'export_12192026/performanceLog.log': expect.stringContaining('"path":"/ping"'),
    'export_12192026/appDefinition': '{"applicationId":"sales"}',
    'export_12192026/describeStore/entities%2Fall': '{"items":[]}',
    'export_12192026/deviceInfo': expect.stringContaining('Phone 7'),
  });
});

test('exports the logs of earlier days first, and replaces the previous export', async () => {
  const exporter = await start();
  for (const day of ['12152026', '12162026', '12182026']) {
    await runtime.platform.files.write(
      place(`application_${day}.log`),
      `${day.slice(0, 2)}/${day.slice(2, 4)}/2026, 1:00:00 PM ERROR ${day}\n`,
    );
  }
  VKCoreLogger.getLogger().error('Today');
  // Three days back from the 19th is the 16th, so the log of the 15th is left out, and the 17th
  // has no file. This export leaves an archive, which the next one must delete although it is from
  // the same day.
  await exporter.exportApplicationLog(3);
  const { url } = await exporter.exportApplicationLog(3, false);
  expect(url.devicePath).toBe('logs/export_12192026.txt');
  const text = await runtime.platform.files.readText(place('export_12192026.txt'));
  expect(text.match(/(?<=Message: ).*/g)).toEqual(['12162026', '12182026', 'Today']);
  expect(await names()).not.toContain('export_12192026.zip');
});

test('deletes old archives at once and exported texts after a week, but never deletes the logs', async () => {
  const exporter = await start();
  const keptFiles = ['application_12092026.log', 'export_12182026.txt'];
  // On the 19th at 2:36 PM, the text of the 9th is 10.6 days old, which is rounded up to 11 and
  // passes the limit of 7. The text of the 18th counts as 2 days and stays. Names with
  // `application_` don't match the pattern in `dayOf`, so they are kept at any age.
  for (const name of ['export_12092026.txt', 'export_12182026.zip', ...keptFiles]) {
    await runtime.platform.files.write(place(name), '');
  }
  await exporter.deleteOlderFiles();
  expect(await names()).toEqual(keptFiles);
});

test('lists the missing parts of an export, and fails only if no file could be written', async () => {
  const exporter = await start();
  vi.spyOn(PerformanceLogSyncProvider.getInstance(), 'getPerformanceLogs').mockRejectedValue(new Error('Broken'));
  const { exportError, url } = await exporter.exportApplicationLog(0);
  expect(exportError).toBe(`/${VKCoreErrorCode.UNABLE_TO_EXPORT_PERFORMANCE_LOG}`);
  expect(url.devicePath).toContain('zip');

  // Without this text, `createExportZip` fails at its first step, reading it. The text can't be
  // written again either, so neither part returns a URL and the export rejects.
  await runtime.platform.files.remove(place('export_12192026.txt'));
  phone.fail('files.write', new FileError('no-room', 'The device is full'));
  await expect(exporter.exportApplicationLog(0)).rejects.toMatchObject({
    errorCode: VKCoreErrorCode.UNABLE_TO_EXPORT_ZIP,
    message: '/UNABLE_TO_EXPORT_APPLICATION_LOG/UNABLE_TO_EXPORT_METADATA_LOG/UNABLE_TO_EXPORT_ZIP',
  });
});

test("exports a browser's log from its document store, and keeps the last two days", async () => {
  const exporter = await start({ platform: 'web' });
  const logger = VKCoreLogger.getLogger();
  logger.enableDocumentStoreLogging();
  expect(logger.getWriteToTarget()).toBe('documentstore');
  logger.error('Save failed');
  // Documents are stored under the time of writing. An entry written only after the date jumps
  // would count as new and survive the trimming.
  await vi.advanceTimersByTimeAsync(1000);
  vi.setSystemTime(new Date(2026, 11, 22, 9));
  logger.error('Again', 'and again');

  const archive = await unzip(await exporter.exportApplicationLogForWeb());
  expect(archive['export_12222026.txt']?.split('\n')).toEqual([
    '12/19/2026, 2:36:17 PM ERROR Save failed',
    '12/22/2026, 9:00:00 AM ERROR Again',
    '12/22/2026, 9:00:00 AM ERROR and again',
  ]);
  expect(Object.keys(archive)).toEqual(['export_12222026.txt', 'appDef.txt', 'deviceInfo.txt']);
  // The first export trimmed the store after reading it. Two days before December 22, 9 AM is
  // December 20, 9 AM, so the entry of the 19th is gone.
  expect((await unzip(await exporter.exportApplicationLogForWeb()))['export_12222026.txt']).not.toContain('12/19');
});
