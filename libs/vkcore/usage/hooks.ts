import { VKCoreError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import type { CollectionOfRows } from '../model/collectionOfRows.ts';
import { Hook } from '../runtime/hook.ts';
import type { UsageLogSync } from './usageInfo.ts';

export type UploadedLog = 'usage' | 'userAction' | 'performance';

/**
 * Sends a log to the server. Must fail unless the server took it: then its records leave the device. The signal tells that
 * nobody waits for it any more.
 */
export const sendLog = new Hook<(log: UploadedLog, upload: UsageLogSync, signal: AbortSignal) => Promise<void>>(
  async () => {
    throw new VKCoreError(VKCoreErrorCode.NETWORK_UNAVAILABLE, 'Nothing sends logs to the server');
  },
);

/** While it says no, the logs wait on the device. */
export const mayUploadLogs = new Hook<() => boolean>(() => true);

/** A setting of the signed-in user, such as "Territory". */
export const userSetting = new Hook<(name: string) => Promise<string | undefined>>(async () => undefined);

/** A record that the user opened. */
export interface RecentItem {
  /** The object type. */
  readonly EntityName: string;
  /** The record's key. */
  readonly ObjectId: string;
  /** Milliseconds since 1970. */
  readonly AccessDate: number;
}

/** The records behind recent items, in their order, as far as the device has them. */
export const recentRows = new Hook<(items: readonly RecentItem[]) => Promise<CollectionOfRows | undefined>>(
  async () => undefined,
);
