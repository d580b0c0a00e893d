import { Deferred } from '../../kernel/deferred.ts';
import { isEmpty } from '../../kernel/equality.ts';
import { Logger } from '../../kernel/logger.ts';
import { repeatTask } from '../../kernel/repeatTask.ts';
import { createTaskQueue } from '../../kernel/taskQueue.ts';
import { changesBetween, mutationsOf, offsetAfterChange } from '../array/changes.ts';
import type {
  ContainsKeysResults,
  DataProvider,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
  Item,
} from '../contract.ts';
import {
  type DataProviderEvents,
  DataProviderMutationEvent,
  DataProviderRefreshEvent,
  GenericEvent,
  type MutationDetail,
} from '../events.ts';
import { mapOfKeys, setOfKeys } from '../keys/collections.ts';
import { KeyAwareSet } from '../keys/keyAwareSet.ts';
import { isSameQuery, type Query, queryOf } from '../query.ts';
import { ProviderWrapper } from '../wrapper.ts';
import { type Page, PageReader } from './pageReader.ts';
import type { PagingModel, SetPageOptions } from './pagingModel.ts';

/** Delay before a failed update of the page is repeated, in milliseconds. */
const retryDelay = 3000;

export interface PageChange {
  readonly page: number;
  readonly previousPage: number;
}

export interface CountChange {
  readonly previousValue: number;
  readonly value: number;
}

export interface PagingEvents<Row = unknown> extends DataProviderEvents<unknown, Row> {
  readonly beforePage: GenericEvent<PageChange>;
  readonly page: GenericEvent<PageChange>;
  /**
   * Also triggered when a requested page is empty. The values are then the numbers of that page and of the page shown
   * instead.
   */
  readonly pageCount: GenericEvent<CountChange>;
  /** Triggered when the total size changes, but not the number of pages. */
  readonly totalsize: GenericEvent<CountChange>;
}

export interface PagingDataProviderViewOptions extends SetPageOptions {
  /** True if the provider's total size is always exact, even before the last row was fetched. */
  readonly isSizeExact?: boolean | undefined;
}

/**
 * Provides one page of another provider's rows. Nothing is fetched before the first call of `setPage`, and earlier
 * reads wait for it. Each read returns the whole page, regardless of the requested size.
 */
export class PagingDataProviderView<Row = unknown>
  extends ProviderWrapper<unknown, Row, PagingEvents<Row>>
  implements PagingModel
{
  readonly #reader: PageReader<Row>;
  /** Resolves with the first call of `setPage`, for which earlier reads wait. Undefined after that call. */
  #pendingFirstPage: Deferred<void> | undefined = new Deferred();
  /** Runs page changes and reads one after another, so that no read returns an incomplete change. */
  readonly #enqueue = createTaskQueue();
  #query: Query = {};
  #page: Page<Row>;
  /**
   * True if the page is known to match the provider's rows. Always false without listeners, because changes then go
   * unnoticed.
   */
  #isCurrent = false;
  #pageCount = -1;
  #totalSize = -1;
  #isRefreshDue = false;
  /** Changes that the page may lack. */
  readonly #mutations: MutationDetail<unknown, Row>[] = [];
  /**
   * Not in the queue, or page changes and reads would wait as long as rows change faster than the provider responds.
   */
  readonly #requestUpdate = repeatTask(() => this.#updatePage());

  constructor(provider: DataProvider<unknown, Row>, options: PagingDataProviderViewOptions = {}) {
    super(provider);
    this.#reader = new PageReader(provider, options.isSizeExact);
    this.#page = { number: 0, size: options.pageSize ?? 25, query: this.#query, items: [], totalSize: -1 };
  }

  setPage(page: number | string, { pageSize }: SetPageOptions = {}): Promise<void> {
    const pendingFirstPage = this.#pendingFirstPage;
    this.#pendingFirstPage = undefined;
    pendingFirstPage?.resolve();
    const number = Math.max(0, Number.parseInt(String(page), 10) || 0);
    return this.#enqueue(() => this.#changePage(number, pageSize ?? this.#page.size, !pendingFirstPage));
  }

  getPage(): number {
    return this.#page.number;
  }

  getPageCount(): number {
    return this.#pageCount;
  }

  getStartItemIndex(): number {
    return this.#page.number * this.#page.size;
  }

  getEndItemIndex(): number {
    return Math.max(0, this.getStartItemIndex() + this.#page.items.length - 1);
  }

  totalSize(): number {
    return this.#totalSize;
  }

  totalSizeConfidence(): 'actual' | 'atLeast' | 'unknown' {
    if (this.#totalSize < 0) return 'unknown';
    return this.#reader.mayHaveMore ? 'atLeast' : 'actual';
  }

  /** Returns to the first page if the criteria have changed. */
  override fetchFirst(parameters: FetchListParameters = {}): FetchListIterable<unknown, Row> {
    if (!isSameQuery(this.#query, parameters)) this.#query = queryOf(parameters);
    return {
      [Symbol.asyncIterator]: () => {
        let previousItems: readonly Item<unknown, Row>[] | undefined;
        let offset = 0;
        const iteration = {
          catchUp: ({ items } = this.#page) => {
            if (previousItems && items !== previousItems) offset = offsetAfterChange(offset, previousItems, items);
            previousItems = items;
          },
        };
        return {
          next: async () => {
            const page = await this.#read();
            if (!previousItems) this.openIterations.begin(iteration, parameters.clientId);
            iteration.catchUp(page);
            const rows = page.items.slice(offset);
            offset = page.items.length;
            const [data, metadata] = [rows.map((item) => item.data), rows.map((item) => item.metadata)];
            const done = rows.length === 0;
            if (done) this.openIterations.end(iteration);
            return { value: { fetchParameters: { ...parameters, size: page.size }, data, metadata }, done };
          },
        };
      },
    };
  }

  override async fetchByOffset(parameters: FetchByOffsetParameters): Promise<FetchByOffsetResults<unknown, Row>> {
    const { items, size, query } = await this.#read();
    const offset = Math.max(0, parameters.offset);
    return { fetchParameters: { ...parameters, ...query, offset, size }, results: items.slice(offset), done: true };
  }

  override async fetchByKeys(parameters: FetchByKeysParameters): Promise<FetchByKeysResults<unknown, Row>> {
    if (parameters.scope === 'global') {
      if ('fetchByKeys' in this.provider) return super.fetchByKeys(parameters);
      throw new Error('Global scope not supported for this dataprovider');
    }
    const { items } = await this.#read();
    const keys = new KeyAwareSet(parameters.keys);
    const found = items.filter(({ metadata }) => keys.has(metadata.key));
    return { fetchParameters: parameters, results: mapOfKeys(found.map((item) => [item.metadata.key, item])) };
  }

  override async containsKeys(parameters: FetchByKeysParameters): Promise<ContainsKeysResults> {
    if (parameters.scope === 'global') return super.containsKeys(parameters);
    const { results } = await this.fetchByKeys(parameters);
    return { containsParameters: parameters, results: setOfKeys([...results.keys()]) };
  }

  /** Returns the number of rows on the page. */
  override async getTotalSize(): Promise<number> {
    return this.#pendingFirstPage ? -1 : (await this.#read()).items.length;
  }

  override isEmpty(): 'yes' | 'no' | 'unknown' {
    if (!this.#isCurrent) return super.isEmpty() === 'yes' ? 'yes' : 'unknown';
    return this.#page.items.length === 0 ? 'yes' : 'no';
  }

  protected override follow(): () => void {
    const end = super.follow();
    return () => {
      end();
      this.#isCurrent = false;
    };
  }

  protected override onMutation(detail: MutationDetail<unknown, Row>): void {
    if (this.#pendingFirstPage) return;
    this.#mutations.push(detail);
    this.#requestUpdate();
  }

  protected override onRefresh(): void {
    if (this.#pendingFirstPage || this.#isRefreshDue) return;
    this.#isRefreshDue = true;
    void this.#enqueue(async () => {
      this.#isRefreshDue = false;
      this.#isCurrent = false;
      try {
        await this.#changePage(0, this.#page.size, true);
      } catch (error) {
        Logger.error('Failed to refresh the first page:', error);
        this.dispatchEvent(new DataProviderRefreshEvent());
      }
    });
  }

  async #changePage(number: number, size: number, notifiesReaders: boolean): Promise<void> {
    const previousPage = this.#page;
    this.#emit('beforePage', { page: number, previousPage: previousPage.number });
    const page = await this.#reader.read(number, size, this.#query);
    if (page.items.length > 0 || number === 0) {
      this.#replacePage(page, true);
    } else {
      const keepsPage = previousPage.items.length > 0 && previousPage.size === size && previousPage.number !== number;
      if (!keepsPage) this.#replacePage(await this.#reader.readNearest(number - 1, size, this.#query));
      this.#emit('pageCount', { previousValue: number, value: this.#page.number });
      if (keepsPage) return;
    }
    if (notifiesReaders) this.dispatchEvent(new DataProviderRefreshEvent());
  }

  async #read(): Promise<Page<Row>> {
    await this.#pendingFirstPage?.promise;
    return this.#enqueue(async () => {
      const { number, size, query } = this.#page;
      const isOtherQuery = query !== this.#query;
      if (isOtherQuery || !this.#isCurrent) {
        this.#replacePage(await this.#reader.readNearest(isOtherQuery ? 0 : number, size, this.#query));
      }
      return this.#page;
    });
  }

  /**
   * Reads the page again after changes, and reports how its rows differ. If more changes arrive in the meantime,
   * another update follows.
   */
  async #updatePage(): Promise<void> {
    // Page changes go first.
    await this.#enqueue(() => {});
    const mutationCount = this.#mutations.length;
    if (mutationCount === 0 || !this.hasListeners) return;
    let previousPage = this.#page;
    let page: Page<Row>;
    try {
      // If a reader has just asked for another order, changes of the previous page would be wrong in the new one.
      if (previousPage.query !== this.#query) previousPage = await this.#read();
      page = await this.#reader.readNearest(previousPage.number, previousPage.size, previousPage.query);
    } catch (error) {
      Logger.error('Failed to update a page after its rows changed:', error);
      this.#isCurrent = false;
      setTimeout(this.#requestUpdate, retryDelay);
      return;
    }
    // The new page may be older than the changes.
    if (previousPage !== this.#page || previousPage.query !== this.#query) return this.#updatePage();
    const deleted = new KeyAwareSet<unknown>();
    for (const { remove, add } of this.#mutations) {
      if (!remove?.transient) for (const key of remove?.keys ?? []) deleted.add(key);
      for (const key of add?.keys ?? []) deleted.delete(key);
    }
    // Includes added rows, because a row that has moved is reported as added, and may have changed, too.
    const updated = new KeyAwareSet(
      this.#mutations
        .splice(0, mutationCount)
        .flatMap(({ add, update }) => [...(add?.keys ?? []), ...(update?.keys ?? [])]),
    );
    // Copies updated items, since a row that was changed in place is still the same object.
    const items = page.items.map((item) => (updated.has(item.metadata.key) ? { ...item } : item));
    const changes = changesBetween(previousPage.items, items, (_before, { metadata }) => updated.has(metadata.key));
    // Rows that have only moved to another page stay selected.
    const details = mutationsOf(changes, (key) => !deleted.has(key));
    this.#replacePage({ ...page, items });
    if (!details) this.dispatchEvent(new DataProviderRefreshEvent());
    for (const detail of details ?? []) if (!isEmpty(detail)) this.dispatchEvent(new DataProviderMutationEvent(detail));
  }

  /** Replaces the page. Triggers a "page" event if the page has another number, or was requested with `setPage`. */
  #replacePage(page: Page<Row>, isPageChange = false): void {
    const previousPage = this.#page.number;
    const [previousCount, previousSize] = [this.#pageCount, this.#totalSize];
    this.#page = page;
    this.#isCurrent = this.hasListeners;
    this.#totalSize = page.totalSize;
    this.#pageCount = page.totalSize < 0 ? -1 : Math.ceil(page.totalSize / page.size);
    if (isPageChange || page.number !== previousPage) this.#emit('page', { page: page.number, previousPage });
    if (page.totalSize < 0) return;
    if (this.#pageCount !== previousCount) {
      this.#emit('pageCount', { previousValue: previousCount, value: this.#pageCount });
    } else if (this.#totalSize !== previousSize) {
      this.#emit('totalsize', { previousValue: previousSize, value: this.#totalSize });
    }
  }

  #emit(type: keyof PagingEvents, detail: PageChange | CountChange): void {
    this.dispatchEvent(new GenericEvent(type, { detail }));
  }
}
