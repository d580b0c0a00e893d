import type { Json } from 'platform';
import { isOnDevice } from '../device/device.ts';
import type { CollectionOfRows } from '../model/collectionOfRows.ts';
import { Runtime } from '../runtime/runtime.ts';
import { type RecentItem, recentRows } from './hooks.ts';
import { RecentItemFileWriter } from './recordFiles.ts';
import { RecentItemLogStore } from './recordStores.ts';

/** Maximum number of items in a list of recent records. */
const maximumItems = 25;

/** Number of records above which the log is cut down to the newest ones. */
const maximumLogLength = 1000;
const shortenedLogLength = 200;

function isRecentItem(record: Json): record is Json & RecentItem {
  return typeof record === 'object' && record !== null && 'EntityName' in record && 'ObjectId' in record;
}

/** Returns each record once, last opened first. */
function newestItems(log: readonly Json[]): readonly RecentItem[] {
  const newest = new Map<string, RecentItem>();
  for (const item of log.filter(isRecentItem).sort((a, b) => a.AccessDate - b.AccessDate)) {
    const key = `${item.EntityName}/${item.ObjectId}`;
    newest.delete(key);
    newest.set(key, item);
  }
  return [...newest.values()].reverse();
}

/** Stores which records the user has opened. */
export class RecentItemsProvider {
  readonly #log = isOnDevice() ? new RecentItemFileWriter() : new RecentItemLogStore();

  static getInstance(): RecentItemsProvider {
    return Runtime.current.get(RecentItemsProvider);
  }

  async logRecentItem(objectType: string, primaryKey: string): Promise<void> {
    this.#add({ EntityName: objectType, ObjectId: primaryKey, AccessDate: Date.now() });
  }

  /** Returns the records that were opened last, of one object type or of all. Undefined if there are none. */
  async fetchRecentItems(resource?: string): Promise<CollectionOfRows | undefined> {
    const log = await this.#log.readRecentItemLogs();
    if (log.length > maximumLogLength) await this.#shorten();
    const items = newestItems(log).filter(({ EntityName }) => !resource || EntityName === resource);
    return items.length > 0 ? recentRows.current(items.slice(0, maximumItems)) : undefined;
  }

  async forget(): Promise<void> {
    await this.#log.readForServerSync();
    await this.#log.endSync(true);
  }

  #add(item: RecentItem): void {
    this.#log.delayedWrite(`${JSON.stringify(item)}\n`);
  }

  async #shorten(): Promise<void> {
    const log = (await this.#log.readForServerSync()) ?? [];
    for (const item of newestItems(log).slice(0, shortenedLogLength)) this.#add(item);
    // Waits until the items are written, because `endSync` deletes the old log.
    await this.#log.readRecentItemLogs();
    await this.#log.endSync(true);
  }
}
