import { isPlainRecord } from '../kernel/plainRecord.ts';
import { compileCriteria } from './conditions.ts';
import { Events, EventType } from './events.ts';
import { Model, type ModelKind, type OwningCollection, type RequestOptions } from './model.ts';
import { ModelList } from './modelList.ts';
import { OperationQueue } from './operationQueue.ts';
import { getPageUrl, type PageInfo, type PageOptions, readPageInfo } from './paging.ts';
import {
  _internalSync,
  type Attributes,
  addMembers,
  type CustomUrl,
  call,
  getUrl,
  type RequestHandle,
  type SyncFunction,
  type SyncOptions,
  type SyncTarget,
  type TokenSource,
  URLError,
} from './persistence.ts';
import { restSync } from './restSync.ts';
import {
  _getSortDirStr,
  getSortNames,
  type ModelComparator,
  type SortDirection,
  SortFunc,
  sortModels,
} from './sorting.ts';

/** What a kind of collections can define, and each one when it is made. */
export interface CollectionMembers {
  /** What the records become. */
  readonly model?: ModelKind | undefined;
  readonly url?: SyncTarget['url'];
  readonly customURL?: CustomUrl | undefined;
  readonly comparator?: ModelComparator | null | undefined;
  readonly sortDirection?: SortDirection | undefined;
  /** -1 fetches everything at once, any other number a page of that size. */
  readonly fetchSize?: number | undefined;
  /** How many models a collection with pages keeps. */
  readonly modelLimit?: number | undefined;
  /** Reads the paging values of a server that names them otherwise. */
  readonly customPagingOptions?: ((response: unknown) => PageInfo) | undefined;
  readonly oauth?: TokenSource | undefined;
  readonly sync?: SyncFunction | undefined;
  /** Reads the records out of a response. */
  parse?(response: never): unknown;
  initialize?(models: unknown, options: CollectionOptions): void;
}

export interface CollectionOptions extends Omit<CollectionMembers, 'parse'> {
  /** How responses are read. True for a collection that is made of one, which its kind can read. */
  readonly parse?: CollectionMembers['parse'] | true;
}

export interface ChangeOptions {
  readonly silent?: boolean | undefined;
  /** Asks for a promise also where the answer is here. */
  readonly deferred?: boolean | undefined;
  readonly at?: number | undefined;
  /** A model that is there takes over what another one with its id has. */
  readonly merge?: boolean | undefined;
  /** What is given is a response of the server. */
  readonly parse?: boolean | undefined;
}

interface TakeOverOptions extends ChangeOptions {
  readonly add?: boolean | undefined;
  readonly remove?: boolean | undefined;
}

export interface FetchOptions extends PageOptions, Omit<RequestOptions, 'patch' | 'wait'> {
  /** Keeps what is there. */
  readonly add?: boolean | undefined;
  /** Changes what differs instead of beginning anew. */
  readonly set?: boolean | undefined;
}

export interface ModelRange {
  readonly start: number;
  readonly count: number;
  readonly models: readonly Model[];
}

type RangeOfPlaces = Pick<ModelRange, 'start' | 'count'>;
type Found<Value> = Value | Promise<Value>;
type Records = Model | Attributes | readonly (Model | Attributes)[];

const settings = [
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

const isList = (records: Records): records is readonly (Model | Attributes)[] => Array.isArray(records);
const listOf = (records: Records) => (isList(records) ? records : [records]);

const notVirtual = (operation: string) => new Error(`Not supported for virtual collections: ${operation}`);

/** Models in order. One with pages fetches what it is asked for and answers by promises. */
export class Collection extends Events implements OwningCollection {
  declare model: ModelKind | undefined;
  declare url: SyncTarget['url'];
  declare customURL: CustomUrl | undefined;
  declare oauth: TokenSource | undefined;
  declare comparator: ModelComparator | null | undefined;
  declare sortDirection: SortDirection;
  declare fetchSize: number;
  declare modelLimit: number;
  declare customPagingOptions: CollectionMembers['customPagingOptions'];
  declare parse: ((response: never) => unknown) | undefined;
  declare sync: SyncFunction;
  declare initialize: CollectionMembers['initialize'];

  totalResults: number | undefined;
  hasMore = false;
  offset = 0;
  lastFetchSize: number | undefined;
  lastFetchCount: number | undefined;
  readonly #list = new ModelList(this);
  /** Models that have changes and lost their place, until a page says where they stand now. */
  readonly #edited = new Map<unknown, Model>();
  readonly #queue = new OperationQueue(() => this.trigger(EventType.READY, this));
  readonly #requests = new Set<RequestHandle>();
  #isFetched = false;

  /** A kind of collections with members of its own. */
  static extend<Members extends CollectionMembers>(
    members: Members & ThisType<Collection & Members>,
  ): new (
    models?: Records,
    options?: CollectionOptions,
  ) => Collection & Members {
    const Kind = class extends Collection {};
    addMembers(Kind.prototype, members);
    return Kind as unknown as new (
      models?: Records,
      options?: CollectionOptions,
    ) => Collection & Members;
  }

  constructor(models?: Records, options: CollectionOptions = {}, properties?: object) {
    super();
    addMembers(this, properties);
    for (const name of settings) {
      const value = options[name];
      if (value !== undefined && value !== true) Object.assign(this, { [name]: value });
    }
    if (models) this.#addAll(this.#readGiven(models, { parse: options.parse === true }), { silent: true });
    this.initialize?.(models, options);
  }

  get models(): readonly (Model | undefined)[] {
    return this.#list.slots;
  }

  get length(): number {
    return this.#list.length;
  }

  IsVirtual(): boolean {
    return this.fetchSize !== -1;
  }

  IsUrlBased(): boolean {
    return this.url !== undefined || this.customURL !== undefined;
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

  // What models tell goes on to whoever listens to the collection.
  readonly #forward = (name: string, ...payload: readonly unknown[]): void => {
    const [model, owner] = payload;
    // A model can be in several collections, which come and go without each other.
    if ((name === EventType.ADD || name === EventType.REMOVE) && owner !== this) return;
    if (name === EventType.DESTROY && model instanceof Model) this.remove(model);
    this.trigger(name, ...payload);
  };

  readonly #forgetIds = () => this.#list.forgetIds();

  #make(record: Model | Attributes): Model {
    const Kind = this.model ?? Model;
    return record instanceof Model ? record : new Kind(record, { collection: this });
  }

  #attach(model: Model): Model {
    if (!model.GetCollection()) model.SetCollection(this);
    model.OnInternal(EventType.ALL, this.#forward, this, this);
    model.OnInternal(`${EventType.CHANGE}:${this.getIdAttribute()}`, this.#forgetIds, this, this, true);
    return model;
  }

  #detach(model: Model): void {
    model.off(undefined, undefined, undefined, this);
    if (model.GetCollection() !== this) return;
    model.SetCollection(null);
    model.index = -1;
  }

  /** For a model that the server has elsewhere now, or no more. */
  #displace(model: Model): void {
    if (model.isUnsaved && !model.isNew()) this.#edited.set(model.GetId(), model);
    this.#detach(model);
  }

  // Adding and removing

  #readId(what: unknown): readonly [id: unknown, cid: unknown] {
    if (what instanceof Model) return [what.GetId(), what.cid];
    return isPlainRecord(what) ? [what[this.getIdAttribute()] ?? what.id, undefined] : [what, what];
  }

  #findLocal(what: unknown): Model | undefined {
    return this.#list.find(...this.#readId(what));
  }

  #readGiven(records: Records, { parse }: ChangeOptions): readonly (Model | Attributes)[] {
    return parse ? this.#readRecords(records) : listOf(records);
  }

  getIdAttribute(): string {
    return this.model?.prototype.idAttribute ?? 'id';
  }

  #addAll(records: readonly (Model | Attributes)[], options: ChangeOptions, isSaved = false): Model[] {
    const isSorted = Boolean(this.comparator) && !this.IsVirtual() && options.at === undefined;
    // Nobody hears where each one stands, so that all can be sorted at once.
    const isSortedLater = isSorted && options.silent === true && records.length > 1;
    let place = options.at;
    const models = records.map((record) => {
      const known = this.#findLocal(record);
      if (known) {
        if (options.merge && known !== record) this.#merge(known, record, options, isSaved);
        return known;
      }
      const model = this.#attach(this.#make(record));
      const index = place ?? (isSorted && !isSortedLater ? this.sortedIndex(model) : this.length);
      this.#list.insert(Math.min(index, this.length), model);
      if (place !== undefined) place++;
      if (this.totalResults !== undefined) this.totalResults++;
      const added = { ...options, index: this.#list.indexOf(model) };
      model.TriggerInternal(Boolean(options.silent), EventType.ADD, model, this, added);
      return model;
    });
    if (isSortedLater) this.#sortAll();
    return models;
  }

  #sortAll(): void {
    this.#list.replaceAll(sortModels(this.#list.held, this.comparator, this.sortDirection, this));
  }

  #merge(known: Model, record: Model | Attributes, { silent }: ChangeOptions, isSaved: boolean): void {
    const Kind = this.model ?? Model;
    const other = record instanceof Model ? record : new Kind(record, { ignoreDefaults: true });
    if (isSaved) known.TakeSaved(other.attributes, { silent });
    else known.Merge(other, null, silent);
  }

  /** Gives the models, new or known. */
  add(records: Records, options: ChangeOptions = {}): Found<Model[]> {
    const add = () => this.#addAll(listOf(records), options);
    return options.deferred || this.IsVirtual() ? this.#queue.add(add) : add();
  }

  remove(models: Records, options: ChangeOptions = {}): Model[] {
    return listOf(models).flatMap((what) => {
      const model = this.#findLocal(what);
      return model ? [this.#removeAt(model, options)] : [];
    });
  }

  #removeAt(model: Model, options: ChangeOptions): Model {
    const index = this.#list.indexOf(model);
    this.#list.remove(index);
    if (this.totalResults !== undefined) this.totalResults--;
    model.TriggerInternal(Boolean(options.silent), EventType.REMOVE, model, this, { ...options, index });
    this.#detach(model);
    return model;
  }

  #dropAll(): void {
    for (const model of this.#list.held) this.#detach(model);
    this.#list.replaceAll([]);
    this.#edited.clear();
  }

  reset(records?: Records | null, options: ChangeOptions = {}): Found<Model[]> | undefined {
    const previousModels = this.models;
    this.#dropAll();
    this.totalResults = undefined;
    const added = records ? this.#addAll(this.#readGiven(records, options), { silent: true }) : undefined;
    this.TriggerInternal(Boolean(options.silent), EventType.RESET, this, { ...options, previousModels });
    return added && options.deferred ? Promise.resolve(added) : added;
  }

  /** Takes over what is given: changes what is known, adds what is new and removes the rest, each unless told not to. */
  set(records: Records, options: TakeOverOptions = {}): Found<void> {
    const given = this.#readGiven(records, options);
    const load = async () => {
      for (const record of given) await this.#load(record);
      this.#takeOver(given, options, false);
    };
    return this.#answer(options, () => this.#takeOver(given, options, false), load);
  }

  #takeOver(records: readonly (Model | Attributes)[], options: TakeOverOptions, isSaved: boolean): void {
    const { add = true, remove = true, merge = true, silent } = options;
    const named = records.flatMap((record) => {
      const known = this.#findLocal(record);
      if (!known && !add) return [];
      return this.#addAll([record], { silent, merge: known !== undefined && merge }, isSaved);
    });
    if (!remove) return;
    const kept = new Set(named);
    for (const model of this.#list.held) if (!kept.has(model)) this.#removeAt(model, { silent });
    const isMoved = named.some((model, index) => this.#list.at(index) !== model);
    if (!isMoved || this.IsVirtual()) return;
    this.#list.replaceAll(named);
    this.TriggerInternal(Boolean(silent || options.deferred), EventType.SORT, this, options.add ? { add: true } : null);
  }

  /** False when the values are not valid. */
  create(record: Model | Attributes, options: RequestOptions & ChangeOptions = {}): Found<Model | false> {
    const model = this.#make(record);
    if (!model.GetCollection()) model.SetCollection(this);
    const isDeferred = options.deferred || this.IsVirtual();
    if (!model._checkValid({}, options, true)) return isDeferred ? Promise.resolve(false) : false;
    const add = () => this.#addAll([model], { ...options, merge: true });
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

  #request(options: FetchOptions, succeed: (response: unknown) => void): RequestHandle | undefined {
    if (!this.IsUrlBased()) throw new URLError('A "url" property or function must be specified');
    const end = () => {
      if (asked.xhr) this.#requests.delete(asked.xhr);
    };
    const fail = (handle: unknown, status: string, error: unknown) => {
      this.trigger(EventType.ERROR, this, error, options, handle, status);
      call(options.error, this, error, options, handle, status);
    };
    const asked: SyncOptions = {
      ...options,
      url: undefined,
      success: (response) => {
        end();
        try {
          succeed(response);
        } catch (error) {
          fail(asked.xhr, 'parsererror', error);
          return;
        }
        this.TriggerInternal(Boolean(options.silent), EventType.SYNC, this, response, options);
        call(options.success, this, response, options);
      },
      error: (handle, status, error) => {
        end();
        fail(handle, status, error);
      },
    };
    const handle = _internalSync('read', this, asked);
    if (handle && handle.readyState !== XMLHttpRequest.DONE) this.#requests.add(handle);
    return handle;
  }

  #readRecords(response: unknown): readonly Attributes[] {
    const parsed = this.parse ? Reflect.apply(this.parse, this, [response]) : response;
    const list = isPlainRecord(parsed) && Array.isArray(parsed.items) ? parsed.items : parsed;
    if (list === null || list === undefined) return [];
    const records = (Array.isArray(list) ? list : [list]).filter(isPlainRecord);
    const { model: Kind = Model } = this;
    if (!Kind.prototype.parse) return records;
    const options = { collection: this, ignoreDefaults: true, parse: true };
    return records.map((record) => new Kind(record, options).attributes);
  }

  fetch(options: FetchOptions = {}): RequestHandle | undefined {
    return this.#fetch(options);
  }

  #fetch(options: FetchOptions, wanted?: RangeOfPlaces): RequestHandle | undefined {
    return this.#request(options, (response) => {
      const records = this.#readRecords(response);
      const isVirtual = this.IsVirtual();
      this._setPagingReturnValues(response, options, false, records.length);
      this.#isFetched = true;
      const { totalResults } = this;
      if (isVirtual) this.#place(records, wanted);
      else if (options.set) this.#takeOver(records, { silent: true }, true);
      else {
        if (!options.add) this.#dropAll();
        this.#addAll(records, { silent: true });
      }
      // The server has counted them.
      this.totalResults = totalResults;
      if (!isVirtual && this.IsVirtual()) this.#resize(totalResults ?? this.length);
    });
  }

  #resize(length: number): void {
    for (const model of this.#list.resize(length)) this.#displace(model);
  }

  /** A page takes its place. A model with unsaved changes keeps them. What is wanted stays, also if it was here before. */
  #place(records: readonly Attributes[], wanted?: RangeOfPlaces): void {
    if (this.totalResults !== undefined) this.#resize(this.totalResults);
    const idAttribute = this.getIdAttribute();
    for (const [index, record] of records.entries()) {
      const present = this.#list.at(this.offset + index);
      if (!present || present.Match(record[idAttribute])) continue;
      this.#list.vacate(present);
      this.#displace(present);
    }
    for (const [index, record] of records.entries()) {
      const place = this.offset + index;
      const id = record[idAttribute];
      const present = this.#list.at(place);
      const known = present ?? this.#edited.get(id);
      if (known) this.#merge(known, record, { silent: true }, true);
      const model = known ?? this.#make(record);
      if (!present) this.#attach(model);
      this.#list.put(place, model);
      this.#edited.delete(id);
    }
    if (this.modelLimit === -1) return;
    if (wanted) this.#list.renew(this.#list.range(wanted.start, wanted.count));
    for (const model of this.#list.evict(Math.max(this.modelLimit, records.length))) this.#detach(model);
  }

  /** A list that came in part makes the collection fetch the rest by pages. */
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
  #fetchPage(options: FetchOptions, wanted?: RangeOfPlaces): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const success = (_: unknown, response: unknown) => resolve(response);
      this.#fetch({ ...options, success, error: (_: unknown, error: unknown) => reject(error) }, wanted);
    });
  }

  #getLocalRange(start: number, count: number): ModelRange {
    const models = this.#list.range(start, count);
    return { start, count: models.length, models };
  }

  #isWhole({ start, count }: ModelRange, wanted: number): boolean {
    if (count >= wanted) return true;
    if (this.IsVirtual()) return this.totalResults !== undefined && start + count >= this.totalResults;
    return this.#isFetched || this.length > 0;
  }

  async #loadRange(start: number, count: number, silent?: boolean): Promise<ModelRange> {
    let range = this.#getLocalRange(start, count);
    if (this.modelLimit !== -1) this.modelLimit = Math.max(this.modelLimit, count);
    try {
      while (!this.#isWhole(range, count)) {
        const startIndex = start + range.count;
        const { totalResults = startIndex } = this;
        const missing = (Number.isFinite(count) ? start + count : totalResults) - startIndex;
        const page = { startIndex, fetchSize: Math.max(missing, this.fetchSize) };
        await this.#fetchPage({ ...(this.IsVirtual() && page), silent }, { start, count });
        const next = this.#getLocalRange(start, count);
        // A page that brings nothing new is the last one.
        if (next.count <= range.count) return next;
        range = next;
      }
    } catch (error) {
      if (!(error instanceof URLError)) throw error;
    }
    return range;
  }

  /** Fetches what is missing. An infinite count is all to the end. */
  setRangeLocal(start: number, count: number, options: ChangeOptions = {}): Promise<ModelRange> {
    return this.#queue.add(() => this.#loadRange(start, count, options.silent));
  }

  /** Fetches anew. Records that come from nowhere else stay, and so do those of a plain collection when that fails. */
  refresh(options: PageOptions & ChangeOptions = {}): Promise<unknown> {
    return this.#queue.add(async () => {
      if (this.IsVirtual()) {
        if (this.IsUrlBased()) {
          this.#dropAll();
          this.totalResults = undefined;
        }
        this.trigger(EventType.REFRESH, this, options);
        return this.#loadRange(options.startIndex ?? 0, this.fetchSize);
      }
      const response = this.IsUrlBased() ? await this.#fetchPage({ ...options }) : undefined;
      this.trigger(EventType.REFRESH, this, options);
      return { collection: this, response, options };
    });
  }

  /** Settles when every request has ended. */
  async abort(): Promise<void> {
    for (const handle of [...this.#requests].reverse()) handle.abort();
    await this.#queue.whenEmpty();
  }

  // Reading

  /** A promise when the answer may have to be fetched. */
  #answer<Value>(options: ChangeOptions | undefined, read: () => Value, load: () => Promise<Value>): Found<Value> {
    if (this.IsVirtual()) return this.#queue.add(load);
    return options?.deferred ? this.#queue.add(read) : read();
  }

  at(index: number, options?: ChangeOptions): Found<Model | undefined> {
    const read = () => this.#list.at(index);
    const load = async () => read() ?? (index < 0 ? undefined : (await this.#loadRange(index, 1)).models[0]);
    return this.#answer(options, read, load);
  }

  async #load(what: unknown): Promise<Model | undefined> {
    const known = this.#findLocal(what);
    const [id] = this.#readId(what);
    if (known || id === undefined || id === null || !this.IsUrlBased()) return known;
    await this.#fetchPage({ startID: id });
    return this.#findLocal(id);
  }

  /** By a model, its id, or a record with an id. */
  get(what: unknown, options?: ChangeOptions): Found<Model | undefined> {
    return this.#answer(
      options,
      () => this.#findLocal(what),
      () => this.#load(what),
    );
  }

  indexOf(what: unknown, options?: ChangeOptions): Found<number> {
    const indexOf = (model: Model | undefined) => (model ? this.#list.indexOf(model) : -1);
    const read = () => indexOf(this.#findLocal(what));
    return this.#answer(options, read, async () => indexOf(await this.#load(what)));
  }

  slice(start: number, end?: number, options?: ChangeOptions): Found<readonly Model[]> {
    const to = end ?? (this.IsVirtual() ? this.totalResults : this.length);
    if (to === undefined) throw new Error('End must be set for virtual collections with no totalResults');
    return this.IsVirtual() || options?.deferred ? this.IterativeAt(start, to) : this.#readSlice(start, to);
  }

  #readSlice(start: number, end: number): readonly Model[] {
    return this.#list.slots.slice(start, end).filter((model) => model !== undefined);
  }

  /** The models in order, up to the last one that there is. Those that are missing are fetched, page after page. */
  IterativeAt(start: number, end: number): Promise<readonly Model[]> {
    const load = async () => (await this.#loadRange(start, end - start)).models;
    return this.#queue.add(() => (this.IsVirtual() ? load() : this.#readSlice(start, end)));
  }

  /** The first model, or as many as asked for. */
  first(): Found<Model | undefined>;
  first(count: number, options?: ChangeOptions): Found<readonly Model[]>;
  first(count?: number, options?: ChangeOptions): Found<Model | undefined | readonly Model[]> {
    return count === undefined ? this.at(0) : this.slice(0, count, options);
  }

  /** The last model, or as many as asked for. */
  last(): Found<Model | undefined>;
  last(count: number, options?: ChangeOptions): Found<readonly Model[]>;
  last(count?: number, options?: ChangeOptions): Found<Model | undefined | readonly Model[]> {
    if (count === undefined) return this.at(this.length - 1);
    return this.slice(Math.max(0, this.length - count), this.length || count, options);
  }

  /** Removes the first model. */
  shift(options: ChangeOptions = {}): Found<Model | undefined> {
    const remove = (model: Model | undefined) => {
      if (!model) return undefined;
      this.#removeAt(model, options);
      this.TriggerInternal(Boolean(options.silent), EventType.ALLREMOVED, this, [model], options);
      return model;
    };
    const load = async () => remove((await this.#loadRange(0, 1)).models[0]);
    return this.#answer(options, () => remove(this.#list.at(0)), load);
  }

  /** Fetches the page before the last one. */
  previous(size = this.fetchSize, options: FetchOptions = {}): RequestHandle | undefined {
    if (this.offset === 0) {
      if (this.lastFetchCount !== undefined) call(options.success, this, undefined, options);
      return undefined;
    }
    const startIndex = Math.max(0, this.offset - size);
    return this.fetch({ ...options, startIndex, fetchSize: Math.min(size, this.offset) });
  }

  /** Where the model would stand. */
  sortedIndex(model: Model, comparator = this.comparator): number {
    if (this.IsVirtual()) throw notVirtual('sortedIndex');
    if (!comparator) return -1;
    let [start, end] = [0, this.length];
    while (start < end) {
      const middle = Math.floor((start + end) / 2);
      const other = this.#list.at(middle);
      if (other && SortFunc(model, other, comparator, this.sortDirection, this) < 0) end = middle;
      else start = middle + 1;
    }
    return start;
  }

  /** With pages the server sorts, so all that is here is out of place. */
  sort(options: PageOptions & ChangeOptions = {}): Promise<ModelRange> | null {
    if (!this.comparator) return null;
    const tell = () => this.TriggerInternal(Boolean(options.silent), EventType.SORT, this, null);
    if (!this.IsVirtual()) {
      this.#sortAll();
      tell();
      return null;
    }
    const total = this.totalResults;
    this.#resize(0);
    if (total !== undefined) this.#resize(total);
    tell();
    return options.startIndex === undefined ? null : this.setRangeLocal(options.startIndex, this.fetchSize);
  }

  /** With pages the server searches. */
  where(criteria: Attributes | readonly Attributes[], options?: ChangeOptions): Found<readonly Model[]> {
    const list = Array.isArray(criteria) ? criteria : [criteria];
    const read = () => {
      const tests = list.map(compileCriteria);
      return this.#list.held.filter((model) => tests.some((test) => test(model)));
    };
    return this.#answer(options, read, () => this.#search(criteria));
  }

  #search(query: Attributes | readonly Attributes[]): Promise<readonly Model[]> {
    const Kind = this.model ?? Model;
    return new Promise((resolve, reject) => {
      let found: readonly Model[] = [];
      const options = {
        query,
        all: true,
        success: () => resolve(found),
        error: (_: unknown, error: unknown) => reject(error),
      };
      this.#request(options, (response) => {
        found = this.#readRecords(response).map((record) => new Kind(record, { collection: this }));
      });
    });
  }

  whereToCollection(criteria: Attributes, options?: ChangeOptions): Found<Collection> {
    const make = (models: readonly Model[]) => {
      const found = this.clone(false);
      found.fetchSize = -1;
      found.reset(models, { silent: true });
      return found;
    };
    const models = this.where(criteria, options);
    return models instanceof Promise ? models.then(make) : make(models);
  }

  /** The models that are in none of the lists. */
  difference(...lists: readonly (readonly Model[])[]): Model[] {
    if (this.IsVirtual()) throw notVirtual('difference');
    const others = lists.flat();
    return this.#list.held.filter((model) => !others.some((other) => model.Match(other.GetId(), other.cid)));
  }

  clone(hasModels = true): Collection {
    const Kind = this.constructor as new (models?: Records, options?: CollectionOptions) => Collection;
    const copy = new Kind(undefined, Object.fromEntries(settings.map((name) => [name, this[name]])));
    const { totalResults, hasMore, offset } = this;
    if (this.IsVirtual()) Object.assign(copy, { totalResults, hasMore, offset });
    if (hasModels) copy.#copyModels(this.#list);
    return copy;
  }

  #copyModels(list: ModelList): void {
    this.#list.resize(list.length);
    for (const [index, model] of list.slots.entries()) if (model) this.#list.put(index, this.#attach(model.clone()));
  }
}

Object.assign(Collection.prototype, { sync: restSync, fetchSize: -1, modelLimit: -1, sortDirection: 1 });
