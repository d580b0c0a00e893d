import {
  type ChangeOptions,
  type CollectionMembers,
  type CollectionOptions,
  type FetchOptions,
  listOf,
  type MaybePromise,
  type MergeOptions,
  type ModelRange,
  type Records,
} from './collectionOptions.ts';
import { compileCriteria } from './conditions.ts';
import { EventType } from './events.ts';
import type { Model, RequestOptions } from './model.ts';
import type { ModelList } from './modelList.ts';
import { OperationQueue } from './operationQueue.ts';
import type { PageOptions } from './paging.ts';
import { type Attributes, addMembers, call, type RequestHandle } from './persistence.ts';
import { RemoteCollection } from './remoteCollection.ts';
import { restSync } from './restSync.ts';

const optionNames = [
  'comparator',
  'customPagingOptions',
  'customURL',
  'fetchSize',
  'model',
  'modelLimit',
  'oauth',
  'parse',
  'sortDirection',
  'sync',
  'url',
] as const;

/** Ordered list of models. A collection with pages fetches missing models on demand, and returns promises. */
export class Collection extends RemoteCollection {
  readonly #queue = new OperationQueue(() => this.trigger(EventType.READY, this));

  /** Creates a subclass with its own members. */
  static extend<Members extends CollectionMembers>(
    members: Members & ThisType<Collection & Members>,
  ): new (
    models?: Records,
    options?: CollectionOptions,
  ) => Collection & Members {
    const Subclass = class extends Collection {};
    addMembers(Subclass.prototype, members);
    return Subclass as unknown as new (
      models?: Records,
      options?: CollectionOptions,
    ) => Collection & Members;
  }

  constructor(models?: Records, options: CollectionOptions = {}, properties?: object) {
    super();
    addMembers(this, properties);
    for (const name of optionNames) {
      const value = options[name];
      if (value !== undefined && value !== true) Object.assign(this, { [name]: value });
    }
    if (models) this._addAll(this.#toRecordList(models, { parse: options.parse === true }), { silent: true });
    this.initialize?.(models, options);
  }

  setFetchSize(size: number): void {
    this.fetchSize = size;
  }

  setModelLimit(limit: number): void {
    this.modelLimit = limit;
  }

  whenReady(): Promise<void> {
    return this.#queue.whenEmpty();
  }

  // Adding and removing

  #toRecordList(records: Records, { parse }: ChangeOptions): readonly (Model | Attributes)[] {
    return parse ? this._readRecords(records) : listOf(records);
  }

  /** Returns a model for each record, even if the model was already in the collection. */
  add(records: Records, options: ChangeOptions = {}): MaybePromise<Model[]> {
    const add = () => this._addAll(listOf(records), options);
    return options.deferred || this.IsVirtual() ? this.#queue.add(add) : add();
  }

  reset(records?: Records | null, options: ChangeOptions = {}): MaybePromise<Model[]> | undefined {
    const previousModels = this.models;
    this._dropAll();
    this.totalResults = undefined;
    const added = records ? this._addAll(this.#toRecordList(records, options), { silent: true }) : undefined;
    this.TriggerInternal(Boolean(options.silent), EventType.RESET, this, { ...options, previousModels });
    return added && options.deferred ? Promise.resolve(added) : added;
  }

  /**
   * Updates the collection to match the given records: merges known models, adds new ones and removes the rest. Options
   * can switch off each of these steps.
   */
  set(records: Records, options: MergeOptions = {}): MaybePromise<void> {
    const recordList = this.#toRecordList(records, options);
    const load = async () => {
      for (const record of recordList) await this._loadModel(record);
      this._mergeRecords(recordList, options, false);
    };
    return this.#readOrLoad(options, () => this._mergeRecords(recordList, options, false), load);
  }

  /** Returns false if the values are invalid. */
  create(record: Model | Attributes, options: RequestOptions & ChangeOptions = {}): MaybePromise<Model | false> {
    const model = this._makeModel(record);
    if (!model.GetCollection()) model.SetCollection(this);
    const isDeferred = options.deferred || this.IsVirtual();
    if (!model._checkValid({}, options, true)) return isDeferred ? Promise.resolve(false) : false;
    const add = () => this._addAll([model], { ...options, merge: true });
    if (!options.wait) add();
    const save = (succeed: () => void, fail: (error: unknown) => void) =>
      model.save(null, {
        ...options,
        forceNew: options.forceNew ?? !model.isNew(),
        success: (_target: unknown, response: unknown) => {
          if (options.wait) add();
          call(options.success, model, response, options);
          succeed();
        },
        error: (...failure: readonly unknown[]) => {
          call(options.error, ...failure);
          fail(failure[1]);
        },
      });
    if (isDeferred) return new Promise((resolve, reject) => save(() => resolve(model), reject));
    const ignore = () => {};
    save(ignore, ignore);
    return model;
  }

  // Requests

  /** Fetches missing models. An infinite count means everything up to the end. */
  setRangeLocal(start: number, count: number, options: ChangeOptions = {}): Promise<ModelRange> {
    return this.#queue.add(() => this._loadRange(start, count, options.silent));
  }

  /** Fetches the models again. Keeps them if there is no URL, or if the request of a collection without pages fails. */
  refresh(options: PageOptions & ChangeOptions = {}): Promise<unknown> {
    return this.#queue.add(async () => {
      if (this.IsVirtual()) {
        if (this.IsUrlBased()) {
          this._dropAll();
          this.totalResults = undefined;
        }
        this.trigger(EventType.REFRESH, this, options);
        return this._loadRange(options.startIndex ?? 0, this.fetchSize);
      }
      const response = this.IsUrlBased() ? await this._fetchPage({ ...options }) : undefined;
      this.trigger(EventType.REFRESH, this, options);
      return { collection: this, response, options };
    });
  }

  /** Aborts all requests. Resolves when the queue is empty. */
  async abort(): Promise<void> {
    for (const handle of [...this._requests].reverse()) handle.abort();
    await this.#queue.whenEmpty();
  }

  // Reading

  /** Returns a promise if the result may have to be fetched, or if the caller asks for one. */
  #readOrLoad<Value>(
    options: ChangeOptions | undefined,
    read: () => Value,
    load: () => Promise<Value>,
  ): MaybePromise<Value> {
    if (this.IsVirtual()) return this.#queue.add(load);
    return options?.deferred ? this.#queue.add(read) : read();
  }

  at(index: number, options?: ChangeOptions): MaybePromise<Model | undefined> {
    const read = () => this._list.at(index);
    const load = async () => read() ?? (index < 0 ? undefined : (await this._loadRange(index, 1)).models[0]);
    return this.#readOrLoad(options, read, load);
  }

  /** Finds a model by the model itself, its id, or a record with an id. */
  get(modelOrId: unknown, options?: ChangeOptions): MaybePromise<Model | undefined> {
    return this.#readOrLoad(
      options,
      () => this._findLoaded(modelOrId),
      () => this._loadModel(modelOrId),
    );
  }

  indexOf(modelOrId: unknown, options?: ChangeOptions): MaybePromise<number> {
    const indexOf = (model: Model | undefined) => (model ? this._list.indexOf(model) : -1);
    const read = () => indexOf(this._findLoaded(modelOrId));
    return this.#readOrLoad(options, read, async () => indexOf(await this._loadModel(modelOrId)));
  }

  slice(start: number, end?: number, options?: ChangeOptions): MaybePromise<readonly Model[]> {
    const endIndex = end ?? (this.IsVirtual() ? this.totalResults : this.length);
    if (endIndex === undefined) throw new Error('End must be set for virtual collections with no totalResults');
    return this.IsVirtual() || options?.deferred ? this.IterativeAt(start, endIndex) : this.#readSlice(start, endIndex);
  }

  #readSlice(start: number, end: number): readonly Model[] {
    return this._list.slots.slice(start, end).filter((model) => model !== undefined);
  }

  /**
   * Returns the models from `start` up to `end`, or fewer if the collection ends earlier. Fetches missing ones page by
   * page.
   */
  IterativeAt(start: number, end: number): Promise<readonly Model[]> {
    const load = async () => (await this._loadRange(start, end - start)).models;
    return this.#queue.add(() => (this.IsVirtual() ? load() : this.#readSlice(start, end)));
  }

  /** Returns the first model, or the first `count` models. */
  first(): MaybePromise<Model | undefined>;
  first(count: number, options?: ChangeOptions): MaybePromise<readonly Model[]>;
  first(count?: number, options?: ChangeOptions): MaybePromise<Model | undefined | readonly Model[]> {
    return count === undefined ? this.at(0) : this.slice(0, count, options);
  }

  /** Returns the last model, or the last `count` models. */
  last(): MaybePromise<Model | undefined>;
  last(count: number, options?: ChangeOptions): MaybePromise<readonly Model[]>;
  last(count?: number, options?: ChangeOptions): MaybePromise<Model | undefined | readonly Model[]> {
    if (count === undefined) return this.at(this.length - 1);
    return this.slice(Math.max(0, this.length - count), this.length || count, options);
  }

  /** Removes and returns the first model. */
  shift(options: ChangeOptions = {}): MaybePromise<Model | undefined> {
    const remove = (model: Model | undefined) => {
      if (!model) return undefined;
      this._removeLoaded(model, options);
      this.TriggerInternal(Boolean(options.silent), EventType.ALLREMOVED, this, [model], options);
      return model;
    };
    const load = async () => remove((await this._loadRange(0, 1)).models[0]);
    return this.#readOrLoad(options, () => remove(this._list.at(0)), load);
  }

  /** Fetches the page before the one that was fetched last. */
  previous(size = this.fetchSize, options: FetchOptions = {}): RequestHandle | undefined {
    if (this.offset === 0) {
      if (this.lastFetchCount !== undefined) call(options.success, this, undefined, options);
      return undefined;
    }
    const startIndex = Math.max(0, this.offset - size);
    return this.fetch({ ...options, startIndex, fetchSize: Math.min(size, this.offset) });
  }

  /** With pages, the server sorts, so the positions of all fetched models become invalid. */
  sort(options: PageOptions & ChangeOptions = {}): Promise<ModelRange> | null {
    if (!this.comparator) return null;
    const triggerSort = () => this.TriggerInternal(Boolean(options.silent), EventType.SORT, this, null);
    if (!this.IsVirtual()) {
      this._sortAll();
      triggerSort();
      return null;
    }
    const total = this.totalResults;
    this._resize(0);
    if (total !== undefined) this._resize(total);
    triggerSort();
    return options.startIndex === undefined ? null : this.setRangeLocal(options.startIndex, this.fetchSize);
  }

  /** Returns the models that match any of the criteria. With pages, the server searches. */
  where(criteria: Attributes | readonly Attributes[], options?: ChangeOptions): MaybePromise<readonly Model[]> {
    const criteriaList = Array.isArray(criteria) ? criteria : [criteria];
    const read = () => {
      const tests = criteriaList.map(compileCriteria);
      return this._list.loadedModels.filter((model) => tests.some((test) => test(model)));
    };
    return this.#readOrLoad(options, read, () => this._search(criteria));
  }

  whereToCollection(criteria: Attributes, options?: ChangeOptions): MaybePromise<Collection> {
    const toCollection = (models: readonly Model[]) => {
      const result = this.clone(false);
      result.fetchSize = -1;
      result.reset(models, { silent: true });
      return result;
    };
    const models = this.where(criteria, options);
    return models instanceof Promise ? models.then(toCollection) : toCollection(models);
  }

  clone(hasModels = true): Collection {
    const CollectionClass = this.constructor as new (models?: Records, options?: CollectionOptions) => Collection;
    const copy = new CollectionClass(undefined, Object.fromEntries(optionNames.map((name) => [name, this[name]])));
    const { totalResults, hasMore, offset } = this;
    if (this.IsVirtual()) Object.assign(copy, { totalResults, hasMore, offset });
    if (hasModels) copy.#copyModels(this._list);
    return copy;
  }

  #copyModels(list: ModelList): void {
    this._list.resize(list.length);
    for (const [index, model] of list.slots.entries()) if (model) this._list.put(index, this._attach(model.clone()));
  }
}

Object.assign(Collection.prototype, { sync: restSync, fetchSize: -1, modelLimit: -1, sortDirection: 1 });
