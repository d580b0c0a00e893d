import type { FetchOptions, IndexRange, ModelRange } from './collectionOptions.ts';
import { EventType } from './events.ts';
import { LocalCollection } from './localCollection.ts';
import { Model } from './model.ts';
import { getPageUrl, type PageOptions, readPageInfo } from './paging.ts';
import {
  _internalSync,
  type Attributes,
  call,
  getUrl,
  type RequestHandle,
  type SyncOptions,
  URLError,
} from './persistence.ts';
import { _getSortDirStr, getSortNames } from './sorting.ts';

/** Loads the models of a collection from a server, either all at once or page by page. */
export abstract class RemoteCollection extends LocalCollection {
  hasMore = false;
  offset = 0;
  lastFetchSize: number | undefined;
  lastFetchCount: number | undefined;
  protected readonly _requests = new Set<RequestHandle>();
  #isFetched = false;

  GetCollectionFetchUrl(options: PageOptions): string {
    const base = getUrl(this, this) ?? '';
    return this.IsVirtual() ? getPageUrl(base, options, this) : base;
  }

  ModifyOptionsForCustomURL(options: PageOptions): Readonly<Record<string, unknown>> {
    const names = getSortNames(this.comparator);
    return {
      ...options,
      ...(names.length > 0 && { sort: names.join(','), sortDir: _getSortDirStr(this.sortDirection) }),
      ...(this.IsVirtual() && { fetchSize: options.fetchSize ?? this.fetchSize }),
    };
  }

  protected _request(options: FetchOptions, succeed: (response: unknown) => void): RequestHandle | undefined {
    if (!this.IsUrlBased()) throw new URLError('A "url" property or function must be specified');
    const forgetRequest = () => {
      if (syncOptions.xhr) this._requests.delete(syncOptions.xhr);
    };
    const reportError = (handle: unknown, status: string, error: unknown) => {
      this.trigger(EventType.ERROR, this, error, options, handle, status);
      call(options.error, this, error, options, handle, status);
    };
    const syncOptions: SyncOptions = {
      ...options,
      url: undefined,
      success: (response) => {
        forgetRequest();
        try {
          succeed(response);
        } catch (error) {
          reportError(syncOptions.xhr, 'parsererror', error);
          return;
        }
        this.TriggerInternal(Boolean(options.silent), EventType.SYNC, this, response, options);
        call(options.success, this, response, options);
      },
      error: (handle, status, error) => {
        forgetRequest();
        reportError(handle, status, error);
      },
    };
    const handle = _internalSync('read', this, syncOptions);
    if (handle && handle.readyState !== XMLHttpRequest.DONE) this._requests.add(handle);
    return handle;
  }

  fetch(options: FetchOptions = {}): RequestHandle | undefined {
    return this.#fetch(options);
  }

  #fetch(options: FetchOptions, neededRange?: IndexRange): RequestHandle | undefined {
    return this._request(options, (response) => {
      const records = this._readRecords(response);
      const isVirtual = this.IsVirtual();
      this._setPagingReturnValues(response, options, false, records.length);
      this.#isFetched = true;
      const { totalResults } = this;
      if (isVirtual) this._placePage(records, this.offset, neededRange);
      else if (options.set) this._mergeRecords(records, { silent: true }, true);
      else {
        if (!options.add) this._dropAll();
        this._addAll(records, { silent: true });
      }
      // Restores the server's total, which adding the models may have changed.
      this.totalResults = totalResults;
      if (!isVirtual && this.IsVirtual()) this._resize(totalResults ?? this.length);
    });
  }

  /**
   * Reads the paging values of a response. If the response is only a part of the list, the collection fetches page by
   * page from then on.
   */
  _setPagingReturnValues(response: unknown, options: PageOptions, keepsTotal: boolean, recordCount = 0): void {
    const info = readPageInfo(this.customPagingOptions?.(response), response);
    if (keepsTotal) {
      this.lastFetchSize = info.limit ?? this.lastFetchSize;
      this.offset = info.offset ?? this.offset;
      return;
    }
    const count = info.count ?? recordCount;
    this.lastFetchSize = info.limit ?? options.fetchSize ?? this.fetchSize;
    this.offset = info.offset ?? options.startIndex ?? 0;
    this.lastFetchCount = count;
    const end = this.offset + count;
    const isFull = this.lastFetchSize !== -1 && count >= this.lastFetchSize;
    this.hasMore = info.hasMore ?? (info.totalResults === undefined ? isFull : end < info.totalResults);
    this.totalResults = info.totalResults ?? (this.hasMore ? this.totalResults : end);
    const isPart = this.hasMore || (info.totalResults ?? count) > end;
    if (!this.IsVirtual() && isPart && this.lastFetchSize > 0) this.fetchSize = this.lastFetchSize;
  }

  /** Resolves with the response. */
  protected _fetchPage(options: FetchOptions, neededRange?: IndexRange): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const success = (_: unknown, response: unknown) => resolve(response);
      this.#fetch({ ...options, success, error: (_: unknown, error: unknown) => reject(error) }, neededRange);
    });
  }

  #getLocalRange(start: number, count: number): ModelRange {
    const models = this._list.range(start, count);
    return { start, count: models.length, models };
  }

  #isComplete({ start, count }: ModelRange, expectedCount: number): boolean {
    if (count >= expectedCount) return true;
    if (this.IsVirtual()) return this.totalResults !== undefined && start + count >= this.totalResults;
    return this.#isFetched || this.length > 0;
  }

  protected async _loadRange(start: number, count: number, silent?: boolean): Promise<ModelRange> {
    let range = this.#getLocalRange(start, count);
    if (this.modelLimit !== -1) this.modelLimit = Math.max(this.modelLimit, count);
    try {
      while (!this.#isComplete(range, count)) {
        const startIndex = start + range.count;
        const { totalResults = startIndex } = this;
        const missingCount = (Number.isFinite(count) ? start + count : totalResults) - startIndex;
        const page = { startIndex, fetchSize: Math.max(missingCount, this.fetchSize) };
        await this._fetchPage({ ...(this.IsVirtual() && page), silent }, { start, count });
        const next = this.#getLocalRange(start, count);
        // A page without new models is the last one.
        if (next.count <= range.count) return next;
        range = next;
      }
    } catch (error) {
      if (!(error instanceof URLError)) throw error;
    }
    return range;
  }

  protected async _loadModel(modelOrId: unknown): Promise<Model | undefined> {
    const loadedModel = this._findLoaded(modelOrId);
    const [id] = this._readId(modelOrId);
    if (loadedModel || id === undefined || id === null || !this.IsUrlBased()) return loadedModel;
    await this._fetchPage({ startID: id });
    return this._findLoaded(id);
  }

  protected _search(query: Attributes | readonly Attributes[]): Promise<readonly Model[]> {
    const Constructor = this.model ?? Model;
    return new Promise((resolve, reject) => {
      let results: readonly Model[] = [];
      const options = {
        query,
        all: true,
        success: () => resolve(results),
        error: (_: unknown, error: unknown) => reject(error),
      };
      this._request(options, (response) => {
        results = this._readRecords(response).map((record) => new Constructor(record, { collection: this }));
      });
    });
  }
}
