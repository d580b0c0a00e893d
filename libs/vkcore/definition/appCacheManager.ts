import { Constants } from '../constants/index.ts';
import type { TypeLibraryJson } from '../model/definitionJson.ts';
import { isObject } from '../runtime/isObject.ts';
import { Runtime } from '../runtime/runtime.ts';
import { DocumentStoreRegistry } from '../stores/documentStoreRegistry.ts';
import { undefinedIfMissing } from '../stores/fileStore.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import type { ApplicationDefinition } from './applicationDefinition.ts';
import { finishWrites, forgetScripts, localRecords, stopPriming } from './hooks.ts';
import { forgetMissingSearchService } from './searchAvailability.ts';
import { identityOf } from './user/identity.ts';

/** By resource name: a hash of the parts of a type's definition that affect its stored records. */
type TypeHashes = Readonly<Record<string, string>>;

async function hashTypes(library: TypeLibraryJson): Promise<TypeHashes> {
  // Imported only here, because the login screen doesn't need it.
  const { sha1Hex } = await import('../util/hashes.ts');
  return Object.fromEntries(
    library.types.map(({ type }) => {
      const { label, labelSingular, displayAttributes, ...hashedParts } = type;
      return [type.resourceName, sha1Hex(JSON.stringify(hashedParts))];
    }),
  );
}

interface TypeChanges {
  /** Includes new types. */
  readonly changed: readonly string[];
  readonly removed: readonly string[];
}

function compareTypes(before: TypeHashes, now: TypeHashes): TypeChanges {
  return {
    changed: Object.keys(now).filter((name) => now[name] !== before[name]),
    removed: Object.keys(before).filter((name) => !(name in now)),
  };
}

/**
 * All document stores except two: preferences stay when the user changes, and files to upload belong to pending writes.
 */
const cachingStores = [
  DocumentStoreRegistry.getAppDefinitionStore,
  DocumentStoreRegistry.getAppSettingsStore,
  DocumentStoreRegistry.getAttachmentStore,
  DocumentStoreRegistry.getBotStore,
  DocumentStoreRegistry.getDescibeStore,
  DocumentStoreRegistry.getGQLFileStore,
  DocumentStoreRegistry.getPageJSONStore,
  DocumentStoreRegistry.getRecommendationStore,
  DocumentStoreRegistry.getScriptingStore,
  DocumentStoreRegistry.getStopwordsStore,
  DocumentStoreRegistry.getTranslationBotStore,
  DocumentStoreRegistry.getTranslationStore,
  DocumentStoreRegistry.getUrlDownloadStore,
];

const keysOfStores = [
  Constants.APP_DEF_VERSION,
  Constants.APP_DEF_COMPATIBILITY,
  Constants.APP_DEF_ID,
  Constants.APP_DEF_SANDBOX_NAME,
  Constants.STORED_SCRIPT_VERSION,
  Constants.LAST_REFRESHED_ELASTIC_ENTITIES,
];

/** Whether a key belongs to a period of the company's accounting calendar. There are such keys for each period. */
const isKeyOfCalendar = (key: string) =>
  [Constants.DATE_BUCKETS_DATA, Constants.LAST_REFRESHED_DATE_BUCKETS].some((start) => key.startsWith(`${start}_`));

const keysOfUser = [
  Constants.USER_SETTINGS_KEY,
  Constants.USER_SETTINGS_LOGIN_KEY,
  Constants.USER_ACCESS_KEY,
  Constants.USER_INFO_KEY,
  Constants.NAMED_ROUTES_KEY,
  Constants.SAVED_SEARCH_USE_KEY,
  Constants.TRAVERSAL_TIMES_KEY,
];

function isTypeHashes(value: unknown): value is TypeHashes {
  return isObject(value);
}

/** Stores whose data is cached on the device, and removes the cached data. */
export class AppCacheManager {
  static getInstance(): AppCacheManager {
    return Runtime.current.get(AppCacheManager);
  }

  /** Also true when no user's data is cached. */
  isCacheOwerChanged(userName: string): boolean {
    return this.getCacheOwner() !== this.getCurrentCacheOwner(userName);
  }

  getCurrentCacheOwner(userName: string): string {
    return identityOf(userName);
  }

  /** Empty when no user's data is cached. */
  getCacheOwner(): string {
    return String(this.#store.get(Constants.CACHE_OWNER_KEY));
  }

  updateCacheOwner(owner: string): void {
    this.#store.set(Constants.CACHE_OWNER_KEY, owner);
  }

  /**
   * Removes all data that was read from the server. Preferences and pending writes stay. If it fails, the data still
   * belongs to its owner, so that no other user can see it.
   */
  async flushAll(): Promise<void> {
    // Must come first, since it rejects if the owner is using the data in another tab.
    await localRecords.current.claim();
    await stopPriming.current();
    // A write whose answer gets lost must be in the queue before the queue is parked for its owner.
    await finishWrites.current();
    // Also needed before the stores are cleared: a response in flight must not reach a store that was just cleared.
    Runtime.current.forgetUser();
    // Must be deleted before the stores are cleared. If the server received the version of a deleted definition, it
    // wouldn't send a new one.
    this.#store.delete([...keysOfStores, ...keysOfUser, ...this.#store.keys().filter(isKeyOfCalendar)]);
    const results = await Promise.allSettled([
      ...cachingStores.map(async (getStore) => (await getStore())?.clearAll()),
      localRecords.current.flush(this.getCacheOwner()),
    ]);
    forgetScripts.current();
    forgetMissingSearchService();
    Runtime.current.forgetUser();
    for (const result of results) if (result.status === 'rejected') throw result.reason;
    this.#store.delete([Constants.CACHE_OWNER_KEY, Constants.TYPE_HASHES_KEY, Constants.TYPE_HASHES_EDITION_KEY]);
  }

  /**
   * Makes the app fetch data again that depends on the user's language. Offline lists need that data, so it's also
   * forgotten when records were last read. Otherwise, they wouldn't be read again for a while.
   */
  async flushLocaleCache(): Promise<void> {
    this.#store.delete(Constants.TRAVERSAL_TIMES_KEY);
    await Promise.all([this.flushOfflineTypeCache(), localRecords.current.flushTexts()]);
  }

  /** Removes the server's descriptions of its object types. */
  async flushOfflineTypeCache(): Promise<void> {
    await (await DocumentStoreRegistry.getDescibeStore())?.clearAll();
  }

  /** Stores the hashes of the types that the cached records belong to. */
  async updateTypeCacheHash(library: TypeLibraryJson): Promise<void> {
    this.#store.delete(Constants.TYPE_HASHES_EDITION_KEY);
    this.#store.set(Constants.TYPE_HASHES_KEY, await hashTypes(library));
  }

  /** Returns the types whose records must be read again. Until then, users continue with the cached ones. */
  async refreshCache(factory: { getAppDefinition(): ApplicationDefinition }): Promise<readonly string[]> {
    const { applicationVersion, typeLib } = factory.getAppDefinition();
    // Hashing takes time, and most starts use the same definition as the last one.
    const edition = `${applicationVersion} ${this.#store.get(Constants.APP_DEF_SANDBOX_NAME)}`;
    if (this.#store.get(Constants.TYPE_HASHES_EDITION_KEY) === edition) return [];
    const before = this.#store.get(Constants.TYPE_HASHES_KEY);
    const now = await hashTypes(typeLib);
    const { changed, removed } = compareTypes(isTypeHashes(before) ? before : now, now);
    if (removed.length > 0) await localRecords.current.clearTypes(removed);
    this.#store.set(Constants.TYPE_HASHES_KEY, now);
    this.#store.set(Constants.TYPE_HASHES_EDITION_KEY, edition);
    return changed;
  }

  async flushLogs(): Promise<void> {
    const { files } = Runtime.current.platform;
    await Promise.all(['logs', 'usage'].map((path) => undefinedIfMissing(files.remove({ root: 'data', path }))));
  }

  get #store() {
    return WebStoreFactory.getLocalStore();
  }
}
