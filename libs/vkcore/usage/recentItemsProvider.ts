import type { Json } from 'platform';
import { isOnDevice } from '../device/device.ts';
import type { CollectionOfRows } from '../model/collectionOfRows.ts';
import { Runtime } from '../runtime/runtime.ts';
import { type RecentItem, recentRows } from './hooks.ts';
import { RecentItemFileWriter } from './recordFiles.ts';
import { RecentItemLogStore } from './recordStores.ts';

/** Items that a list of recent records shows at most. */
const shown = 25;

/** Records in the log from which on it is cut down to the newest ones. */
const crowded = 1000;
const keptWhenCrowded = 200;

function isRecentItem(record: Json): record is Json & RecentItem {
  return typeof record === 'object' && record !== null && 'EntityName' in record && 'ObjectId' in record;
}

/** Each record once, the last opened first. */
function newestItems(log: readonly Json[]): readonly RecentItem[] {
  const newest = new Map<string, RecentItem>();
  for (const item of log.filter(isRecentItem).sort((a, b) => a.AccessDate - b.AccessDate)) {
    const key = `${item.EntityName}/${item.ObjectId}`;
    newest.delete(key);
    newest.set(key, item);
  }
  return [...newest.values()].reverse();
}

/** Remembers which records the user opened. */
export class RecentItemsProvider {
  readonly #log = isOnDevice() ? new RecentItemFileWriter() : new RecentItemLogStore();

  static getInstance(): RecentItemsProvider {
    return Runtime.current.get(RecentItemsProvider);
  }

  async logRecentItem(objectType: string, primaryKey: string): Promise<void> {
    this.#add({ EntityName: objectType, ObjectId: primaryKey, AccessDate: Date.now() });
  }

  /** The records opened last, of one object type or of all. Undefined when there are none. */
  async fetchRecentItems(resource?: string): Promise<CollectionOfRows | undefined> {
    const log = await this.#log.readRecentItemLogs();
    if (log.length > crowded) await this.#shorten();
    const items = newestItems(log).filter(({ EntityName }) => !resource || EntityName === resource);
    return items.length > 0 ? recentRows.current(items.slice(0, shown)) : undefined;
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
    for (const item of newestItems(log).slice(0, keptWhenCrowded)) this.#add(item);
    // Reading waits until they are written. Without it, a phone that ends the app now would lose them all.
    await this.#log.readRecentItemLogs();
    await this.#log.endSync(true);
  }
}
