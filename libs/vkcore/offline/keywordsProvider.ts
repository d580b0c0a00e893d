import { isOfflineReadEnabled } from '../definition/offlineSwitches.ts';
import { Hook } from '../runtime/hook.ts';
import { Runtime } from '../runtime/runtime.ts';
import { PersistenceManager } from './persistenceManager.ts';

/** Texts by which others are recognised, such as job titles: those of the app, and those of the records on the device. */
export class KeywordsProvider {
  /** What the app brings along, by field. */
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

  /** Undefined where the device keeps no records, or no database. */
  async #openStore(): Promise<PersistenceManager | undefined> {
    if (!(await isOfflineReadEnabled())) return undefined;
    const manager = await PersistenceManager.getInstance();
    return manager.isDBCreated() && !manager.isNonSQL() ? manager : undefined;
  }
}
