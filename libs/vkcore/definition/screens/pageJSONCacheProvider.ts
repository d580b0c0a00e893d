import type { Json } from 'platform';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';

const report = (error: unknown) => VKCoreLogger.getLogger().error('Failed to access the page cache: ', error);

/** Caches page definitions, so that they are only computed once. Never rejects. */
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
    // On failure, the store logs the error and returns undefined.
    return (await DocumentStoreRegistry.getPageJSONStore())?.findByKey(key);
  }

  /** Starts to remove all pages, without waiting for the result. */
  async flush(): Promise<void> {
    void DocumentStoreRegistry.getPageJSONStore()
      .then((store) => store?.clearAll())
      .catch(report);
  }
}
