/*
 * Turns each reported server call into a record and passes it to `UsageInfoProvider`, which
 * handles the upload. The constructor picks one log, file-based on devices and a store elsewhere,
 * and shares it with the base class, so `getPerformanceLogs` reads from the same log that the base
 * class was given.
 */
import { isOnDevice } from '../device/device.ts';
import type { RestResponse } from '../errors/restResponse.ts';
import { Runtime } from '../runtime/runtime.ts';
import { developerSetting } from './developerSettings.ts';
import { networkRecord } from './networkRecord.ts';
import { PerformanceArchiveFileWriter, PerformanceLogFileWriter } from './recordFiles.ts';
import { PerformanceLogStore } from './recordStores.ts';
import { UsageInfoProvider } from './usageInfoProvider.ts';

/** The log of server calls and their durations. */
export class PerformanceLogSyncProvider extends UsageInfoProvider {
  readonly #log: PerformanceLogFileWriter | PerformanceLogStore;

  constructor(runtime: Runtime) {
    // Held in a local variable because `this` can't be used before `super` returns. `#log` doesn't
    // exist until then, so nothing that the base constructor calls may read it.
    const log = isOnDevice() ? runtime.get(PerformanceLogFileWriter) : runtime.get(PerformanceLogStore);
    super(runtime, {
      name: 'performance',
      lastSyncKey: 'last_perf_sync',
      log,
      archive: () => new PerformanceArchiveFileWriter(),
    });
    this.#log = log;
  }

  static getInstance(): PerformanceLogSyncProvider {
    return Runtime.current.get(PerformanceLogSyncProvider);
  }

  /** Never throws. `response` is undefined if no answer arrived. `elapsed` is in milliseconds. */
  logNetworkRequest(
    url: string,
    response: RestResponse | undefined,
    elapsed: number,
    method: string,
    body?: string | Blob,
  ): void {
    this.add(() => {
      // Any value but the boolean `true` leaves the request body out.
      const withBody = developerSetting('enableUrlPayloadLogging') === true;
      return networkRecord(url, response, elapsed, method, body, withBody);
    });
  }

  getPerformanceLogs(): Promise<readonly string[]> {
    return this.#log.readPerformanceLogs();
  }

  checkPerformanceLogSync(): Promise<void> {
    return this.syncWhenDue();
  }
}
