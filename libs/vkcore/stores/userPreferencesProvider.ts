import type { Json } from 'platform';
import { toError } from '../errors/toError.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';
import { DocumentStoreRegistry } from './documentStoreRegistry.ts';
import type { JsonStore } from './keyedStore.ts';

/**
 * What the user and the sign-in keep for the next start. It has a store of its own, since it is read before the local
 * database can be opened and outlives it. It never fails.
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

  /** By key. What was never set is missing. */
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
    const fail = (what: string, reason: string) =>
      VKCoreLogger.getLogger().error(`UserPreferenceProvider Error trying to ${what}: ${reason}`);
    const store = await DocumentStoreRegistry.getUserPreferencesStore();
    if (!store) {
      fail('get instance', 'the store did not open');
      return undefined;
    }
    try {
      return await work(store);
    } catch (error) {
      fail(purpose, toError(error).message);
      return undefined;
    }
  }
}
