import type { Json } from 'platform';
import { toError } from '../errors/toError.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';
import { DocumentStoreRegistry } from './documentStoreRegistry.ts';
import type { JsonStore } from './keyedStore.ts';

/**
 * Stores the user's preferences and sign-in data for the next start. They have a store of their own because they are
 * read before the local database can be opened, and stay when it's deleted. Never rejects.
 */
export class UserPreferencesProvider {
  static getInstance(): UserPreferencesProvider {
    return Runtime.current.get(UserPreferencesProvider);
  }

  async setPreference(key: string, value: Json): Promise<void> {
    await this.#use('store user preference', (store) => store.upsert(key, undefined, value));
  }

  getPreference(key: string): Promise<Json | undefined> {
    return this.#use('get user preference', (store) => store.findByKey(key));
  }

  /** Returns preferences by key. Keys without a value are missing. */
  getPreferences(keys: readonly string[]): Promise<Readonly<Record<string, Json>> | undefined> {
    return this.#use('get user preferences', async (store) => {
      const values = await Promise.all(keys.map(async (key) => [key, await store.findByKey(key)] as const));
      return Object.fromEntries(values.flatMap(([key, value]) => (value === undefined ? [] : [[key, value]])));
    });
  }

  async removePreferences(keys: readonly string[]): Promise<void> {
    await this.#use('remove user preferences', async (store) => {
      for (const key of keys) await store.delete(key);
    });
  }

  async clearAllUserPreferences(): Promise<void> {
    await this.#use('clear user preferences', (store) => store.clearAll());
  }

  async #use<T>(purpose: string, work: (store: JsonStore) => Promise<T>): Promise<T | undefined> {
    const logFailure = (purpose: string, reason: string) =>
      VKCoreLogger.getLogger().error(`UserPreferenceProvider Error trying to ${purpose}: ${reason}`);
    const store = await DocumentStoreRegistry.getUserPreferencesStore();
    if (!store) {
      logFailure('get instance', 'the store failed to open');
      return undefined;
    }
    try {
      return await work(store);
    } catch (error) {
      logFailure(purpose, toError(error).message);
      return undefined;
    }
  }
}
