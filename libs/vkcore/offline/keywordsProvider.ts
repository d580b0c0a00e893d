import { isOfflineReadEnabled } from '../definition/offlineSwitches.ts';
import { Hook } from '../runtime/hook.ts';
import { Runtime } from '../runtime/runtime.ts';
import { PersistenceManager } from './persistenceManager.ts';

/**
 * Known texts that help to recognize others, such as job titles. They come from the app and from records on the device.
 */
export class KeywordsProvider {
  /** Texts that are part of the app, by field. */
  static readonly packaged = new Hook<() => Promise<Readonly<Record<string, readonly string[]>>>>(async () => ({}));

  static async getInstance(): Promise<KeywordsProvider> {
    return Runtime.current.get(KeywordsProvider);
  }

  async getKeywordsForTitle(field: string): Promise<readonly string[]> {
    const [packaged, store] = await Promise.all([KeywordsProvider.packaged.current(), this.#openStore()]);
    return [...new Set([...((await store?.getKeywords(field)) ?? []), ...(packaged[field] ?? [])])];
  }

  async updateKeywordsStore(field: string, values: readonly string[]): Promise<void> {
    await (await this.#openStore())?.updateKeyword(field, values);
  }

  async deleteItemKeywordsStore(field: string, values: readonly string[]): Promise<void> {
    await (await this.#openStore())?.deleteKeywords(field, values);
  }

  /** Undefined if the device stores no records, or has no SQL database. */
  async #openStore(): Promise<PersistenceManager | undefined> {
    if (!(await isOfflineReadEnabled())) return undefined;
    const manager = await PersistenceManager.getInstance();
    return manager.isDBCreated() && !manager.isNonSQL() ? manager : undefined;
  }
}
