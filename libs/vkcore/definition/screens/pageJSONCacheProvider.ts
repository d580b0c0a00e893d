import type { Json } from 'platform';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';

const report = (error: unknown) => VKCoreLogger.getLogger().error('The cache of pages failed: ', error);

/** Definitions of pages that were worked out once. It never fails. */
export class PageJSONCacheProvider {
  static getInstance(): PageJSONCacheProvider {
    return Runtime.current.get(PageJSONCacheProvider);
  }

  async savePageJSON(key: string, page: Json): Promise<boolean> {
    try {
      return (await (await DocumentStoreRegistry.getPageJSONStore())?.upsert(key, undefined, page)) ?? false;
    } catch (error) {
      report(error);
      return false;
    }
  }

  async getPageJSON(key: string): Promise<Json | undefined> {
    // The store logs its failures and returns undefined then.
    return (await DocumentStoreRegistry.getPageJSONStore())?.findByKey(key);
  }

  /** Begins to remove all pages and waits for none. */
  async flush(): Promise<void> {
    void DocumentStoreRegistry.getPageJSONStore()
      .then((store) => store?.clearAll())
      .catch(report);
  }
}
