import { equals } from '../../kernel/keyUtils.ts';
import { Logger } from '../../kernel/logger.ts';
import type { DataProvider, FetchListIterator, Item, SortCriterion } from '../../providers/contract.ts';
import { itemsOf } from '../../providers/iteration.ts';
import { setOfKeys } from '../../providers/keys/collections.ts';
import type { TableHost } from '../host.ts';
import type { DataPart } from '../parts.ts';
import type { RowRecord } from '../rows.ts';

/** Fetches the rows of a table. */
export class TableData implements DataPart {
  readonly hasMore = false;
  readonly firstIndex = 0;
  isWaiting = false;

  constructor(private readonly host: TableHost) {}

  get provider(): DataProvider | undefined {
    const data = this.host.read('data');
    return data && 'fetchFirst' in data ? data : undefined;
  }

  get isLoadMore(): boolean {
    return this.host.read('scrollPolicy') === 'loadMoreOnScroll';
  }

  async fetchFirst(
    reason: 'refresh' | 'dataRefresh' | 'dataSort',
    sortCriteria?: readonly SortCriterion[],
  ): Promise<void> {
    await this.host.queue.add(async () => {
      const { layout, status, body, scrollPosition } = this.host.parts;
      layout.notify(reason);
      const iterator = this.provider?.fetchFirst({ size: -1, sortCriteria })[Symbol.asyncIterator]();
      this.isWaiting = true;
      const hideLoading = status.showLoading();
      try {
        const key = await scrollPosition.getKeyToReach();
        const records = iterator ? await this.#read(iterator, key) : [];
        await body.draw(records);
      } catch (reason) {
        Logger.error('The rows of a table could not be loaded:', reason);
        if (this.host.rows.length === 0) status.showEmpty();
      } finally {
        this.isWaiting = false;
        hideLoading();
      }
    });
  }

  fillViewport(): void {}

  lookUp(keys: readonly unknown[]): Promise<readonly Item[]> | undefined {
    const { provider } = this;
    if (provider?.getCapability('fetchByKeys')?.implementation !== 'lookup') return undefined;
    return provider
      .fetchByKeys({ keys: setOfKeys(keys), scope: 'global' })
      .then(({ results }) => [...results.values()]);
  }

  async #read(iterator: FetchListIterator, wantedKey: unknown): Promise<readonly RowRecord[]> {
    const items: Item[] = [];
    for (let isDone = false; !isDone; ) {
      const { value, done } = await iterator.next();
      items.push(...itemsOf(value));
      isDone = done || (this.isLoadMore && items.some(({ metadata }) => equals(metadata.key, wantedKey)));
    }
    return items.map(({ data, metadata }, index) => ({ key: metadata.key, data, metadata, index }));
  }
}
