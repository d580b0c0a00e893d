import { VKCoreError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import type { CollectionOfRows } from '../model/collectionOfRows.ts';
import { Hook } from '../runtime/hook.ts';
import type { UsageLogSync } from './usageInfo.ts';

export type UploadedLog = 'usage' | 'userAction' | 'performance';

/**
 * Sends a log to the server. Must reject unless the server has accepted the log, because its records are then deleted
 * from the device. The signal is aborted when the upload is no longer needed.
 */
export const sendLog = new Hook<(log: UploadedLog, upload: UsageLogSync, signal: AbortSignal) => Promise<void>>(
  async () => {
    throw new VKCoreError(
      VKCoreErrorCode.NETWORK_UNAVAILABLE,
      'No function for sending logs to the server is registered',
    );
  },
);

/** While this returns false, the logs stay on the device. */
export const mayUploadLogs = new Hook<() => boolean>(() => true);

/** Returns a setting of the signed-in user, such as "Territory". */
export const userSetting = new Hook<(name: string) => Promise<string | undefined>>(async () => undefined);

/** A record that the user has opened. */
export interface RecentItem {
  /** Type of the record. */
  readonly EntityName: string;
  /** Key of the record. */
  readonly ObjectId: string;
  /** Milliseconds since 1970. */
  readonly AccessDate: number;
}

/** Returns the records of recent items, in the same order. Leaves out those that the device doesn't have. */
export const recentRows = new Hook<(items: readonly RecentItem[]) => Promise<CollectionOfRows | undefined>>(
  async () => undefined,
);
