/*
 * Keeps a collection's loaded models in a `ModelList` and adds, merges, removes, sorts and finds
 * them without contacting the server. Records come in through `_addAll` and `_mergeRecords`, or
 * through `_placePage` for collections with pages. New models pass through `_attach`, which lets
 * their events reach the collection's listeners, and leave through `#detach`, which undoes that.
 * Adding and removing adjust `totalResults` once it's known, and `_placePage` uses it as the
 * length of the list, so a new total has to be set before a page is placed.
 */
import { isPlainRecord } from '../kernel/plainRecord.ts';
import {
  type ChangeOptions,
  type CollectionMembers,
  type IndexRange,
  listOf,
  type MergeOptions,
  type Records,
} from './collectionOptions.ts';
import { Events, EventType } from './events.ts';
import { Model, type ModelClass, type OwningCollection } from './model.ts';
import { ModelList } from './modelList.ts';
import type { Attributes, CustomUrl, SyncFunction, SyncTarget, TokenSource } from './persistence.ts';
import { type ModelComparator, type SortDirection, SortFunc, sortModels } from './sorting.ts';

const notVirtual = (operation: string) => new Error(`Not supported for virtual collections: ${operation}`);

/**
 * Loaded models of a collection in order, and all operations that don't need the server. Applications can add members
 * to their collections, so members that only subclasses need begin with an underscore.
 */
export abstract class LocalCollection extends Events implements OwningCollection {
  /**
   * `declare` creates no field at run time. A plain field would set `undefined` on each instance
   * and hide the value that a subclass has put on its prototype.
   */
  declare model: ModelClass | undefined;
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

  /**
   * Undefined until a total is known. `_addAll` and `_removeLoaded` only adjust an existing
   * number.
   */
  totalResults: number | undefined;
  protected readonly _list = new ModelList(this);
  /** Models with unsaved changes that have lost their position, until a page contains their new position. */
  readonly #displacedModels = new Map<unknown, Model>();

  abstract _setPagingReturnValues(response: unknown, options: object, keepsTotal: boolean): void;

  /**
   * Contains `undefined` at positions without a loaded model, so indexes match positions in the
   * whole collection.
   */
  get models(): readonly (Model | undefined)[] {
    return this._list.slots;
  }

  get length(): number {
    return this._list.length;
  }

  /** Whether the collection fetches its models page by page. */
  IsVirtual(): boolean {
    return this.fetchSize !== -1;
  }

  IsUrlBased(): boolean {
    return this.url !== undefined || this.customURL !== undefined;
  }

  getIdAttribute(): string {
    return this.model?.prototype.idAttribute ?? 'id';
  }

  // Passes events of models on to listeners of the collection.
  readonly #forward = (name: string, ...payload: readonly unknown[]): void => {
    const [model, owner] = payload;
    // A model can be in several collections. Ignores when it's added to or removed from other collections.
    if ((name === EventType.ADD || name === EventType.REMOVE) && owner !== this) return;
    // Removes the model before passing the event on, so listeners of the collection get "remove"
    // first, and then "destroy" when the model is already gone.
    if (name === EventType.DESTROY && model instanceof Model) this.remove(model);
    this.trigger(name, ...payload);
  };

  readonly #forgetIds = () => this._list.forgetIds();

  protected _makeModel(record: Model | Attributes): Model {
    const Constructor = this.model ?? Model;
    return record instanceof Model ? record : new Constructor(record, { collection: this });
  }

  protected _attach(model: Model): Model {
    // The first collection that attaches a model becomes its owner. Later ones only listen to it.
    if (!model.GetCollection()) model.SetCollection(this);
    model.OnInternal(EventType.ALL, this.#forward, this, this);
    // Runs for silent changes too, since a lookup by id would otherwise rely on the old id.
    model.OnInternal(`${EventType.CHANGE}:${this.getIdAttribute()}`, this.#forgetIds, this, this, true);
    return model;
  }

  #detach(model: Model): void {
    // Removes only the handlers that this collection registered as listener. Those of the
    // application and of other collections stay.
    model.off(undefined, undefined, undefined, this);
    // The owner and the index belong to another collection if the model was only shared with this
    // one.
    if (model.GetCollection() !== this) return;
    model.SetCollection(null);
    model.index = -1;
  }

  /** Called for models that the server has moved or deleted. */
  #displace(model: Model): void {
    // A model without an id isn't kept, because no record of a later page could be matched with
    // it.
    if (model.isUnsaved && !model.isNew()) this.#displacedModels.set(model.GetId(), model);
    this.#detach(model);
  }

  /**
   * A value that is neither a model nor a record may be an id or a cid, so it's returned as both.
   */
  protected _readId(modelOrId: unknown): readonly [id: unknown, cid: unknown] {
    if (modelOrId instanceof Model) return [modelOrId.GetId(), modelOrId.cid];
    return isPlainRecord(modelOrId)
      ? [modelOrId[this.getIdAttribute()] ?? modelOrId.id, undefined]
      : [modelOrId, modelOrId];
  }

  protected _findLoaded(modelOrId: unknown): Model | undefined {
    return this._list.find(...this._readId(modelOrId));
  }

  /**
   * Accepts a list, a single record or an object with the list in `items`. Null gives an empty
   * list, and entries that aren't plain records are dropped. If the model class has its own
   * `parse`, a temporary model is built from each record just to obtain its attributes.
   */
  protected _readRecords(response: unknown): readonly Attributes[] {
    const parsed = this.parse ? Reflect.apply(this.parse, this, [response]) : response;
    const list = isPlainRecord(parsed) && Array.isArray(parsed.items) ? parsed.items : parsed;
    if (list === null || list === undefined) return [];
    const records = (Array.isArray(list) ? list : [list]).filter(isPlainRecord);
    const { model: Constructor = Model } = this;
    if (!Constructor.prototype.parse) return records;
    const options = { collection: this, ignoreDefaults: true, parse: true };
    return records.map((record) => new Constructor(record, options).attributes);
  }

  /**
   * Returns a model for each record, including those that were already loaded. Only new models
   * trigger "add", after their insertion, so listeners find them in the list.
   */
  protected _addAll(records: readonly (Model | Attributes)[], options: ChangeOptions, isSaved = false): Model[] {
    const isSorted = Boolean(this.comparator) && !this.IsVirtual() && options.at === undefined;
    // Without an event for each position, all models can be sorted together at the end.
    const isSortedLater = isSorted && options.silent === true && records.length > 1;
    // Advances only for new models. With `at` 2 and the records new A, loaded B and new C, A goes
    // to 2 and C to 3, while B stays where it is. An index past the end is lowered to the length.
    let nextIndex = options.at;
    const models = records.map((record) => {
      const existing = this._findLoaded(record);
      if (existing) {
        if (options.merge && existing !== record) this.#merge(existing, record, options, isSaved);
        return existing;
      }
      const model = this._attach(this._makeModel(record));
      const index = nextIndex ?? (isSorted && !isSortedLater ? this.sortedIndex(model) : this.length);
      this._list.insert(Math.min(index, this.length), model);
      if (nextIndex !== undefined) nextIndex++;
      if (this.totalResults !== undefined) this.totalResults++;
      const added = { ...options, index: this._list.indexOf(model) };
      model.TriggerInternal(Boolean(options.silent), EventType.ADD, model, this, added);
      return model;
    });
    if (isSortedLater) this._sortAll();
    return models;
  }

  protected _sortAll(): void {
    this._list.replaceAll(sortModels(this._list.loadedModels, this.comparator, this.sortDirection, this));
  }

  #merge(existing: Model, record: Model | Attributes, { silent }: ChangeOptions, isSaved: boolean): void {
    const Constructor = this.model ?? Model;
    const source = record instanceof Model ? record : new Constructor(record, { ignoreDefaults: true });
    if (isSaved) existing.TakeSaved(source.attributes, { silent });
    else existing.Merge(source, null, silent);
  }

  remove(models: Records, options: ChangeOptions = {}): Model[] {
    return listOf(models).flatMap((modelOrId) => {
      const model = this._findLoaded(modelOrId);
      return model ? [this._removeLoaded(model, options)] : [];
    });
  }

  protected _removeLoaded(model: Model, options: ChangeOptions): Model {
    const index = this._list.indexOf(model);
    this._list.remove(index);
    if (this.totalResults !== undefined) this.totalResults--;
    // Has to come before `#detach`, which removes the handler that passes this event on to the
    // collection. The index is the one from before the removal.
    model.TriggerInternal(Boolean(options.silent), EventType.REMOVE, model, this, { ...options, index });
    this.#detach(model);
    return model;
  }

  /**
   * Triggers no "remove" events and leaves `totalResults` as it is.
   */
  protected _dropAll(): void {
    for (const model of this._list.loadedModels) this.#detach(model);
    this._list.replaceAll([]);
    this.#displacedModels.clear();
  }

  protected _mergeRecords(records: readonly (Model | Attributes)[], options: MergeOptions, isSaved: boolean): void {
    const { add = true, remove = true, merge = true, silent } = options;
    const updatedModels = records.flatMap((record) => {
      const existing = this._findLoaded(record);
      if (!existing && !add) return [];
      return this._addAll([record], { silent, merge: existing !== undefined && merge }, isSaved);
    });
    if (!remove) return;
    const modelsToKeep = new Set(updatedModels);
    for (const model of this._list.loadedModels) if (!modelsToKeep.has(model)) this._removeLoaded(model, { silent });
    // Compares positions after the removals. If A, B, C are loaded and the records are C, A, then
    // B is removed, and position 0 holds A instead of C, so the list takes the order of the
    // records.
    const isReordered = updatedModels.some((model, index) => this._list.at(index) !== model);
    if (!isReordered || this.IsVirtual()) return;
    this._list.replaceAll(updatedModels);
    this.TriggerInternal(Boolean(silent || options.deferred), EventType.SORT, this, options.add ? { add: true } : null);
  }

  protected _resize(length: number): void {
    for (const model of this._list.resize(length)) this.#displace(model);
  }

  /**
   * Inserts a page at its position, and keeps unsaved changes. Never evicts models in `neededRange`, even if they were
   * loaded long ago.
   */
  protected _placePage(records: readonly Attributes[], offset: number, neededRange?: IndexRange): void {
    if (this.totalResults !== undefined) this._resize(this.totalResults);
    const idAttribute = this.getIdAttribute();
    // Clears all mismatched positions before anything is placed, since models can move within a
    // page. If 20 and 21 hold A and an unsaved B, and the page brings B, A, both are taken out
    // first. B is then found in `#displacedModels` and returns at 20 with its changes, while A is
    // created anew from its record.
    for (const [index, record] of records.entries()) {
      const currentModel = this._list.at(offset + index);
      if (!currentModel || currentModel.Match(record[idAttribute])) continue;
      this._list.vacate(currentModel);
      this.#displace(currentModel);
    }
    for (const [index, record] of records.entries()) {
      const position = offset + index;
      const id = record[idAttribute];
      const currentModel = this._list.at(position);
      const existing = currentModel ?? this.#displacedModels.get(id);
      if (existing) this.#merge(existing, record, { silent: true }, true);
      const model = existing ?? this._makeModel(record);
      // A displaced model was detached, so it has to be attached again like a new one.
      if (!currentModel) this._attach(model);
      this._list.put(position, model);
      this.#displacedModels.delete(id);
    }
    if (this.modelLimit === -1) return;
    if (neededRange) this._list.markRecent(this._list.range(neededRange.start, neededRange.count));
    // The limit is never lower than the size of the page. With a limit of 50 and a page of 100
    // records, 100 models may stay.
    for (const model of this._list.evict(Math.max(this.modelLimit, records.length))) this.#detach(model);
  }

  /** Returns the position at which the model would be inserted. */
  sortedIndex(model: Model, comparator = this.comparator): number {
    if (this.IsVirtual()) throw notVirtual('sortedIndex');
    if (!comparator) return -1;
    // Binary search, which requires a list already sorted by the same comparator. Equal models
    // count as smaller, so the new one goes behind them: inserting 3 into 1, 3, 3, 5 gives 3. An
    // empty list gives 0.
    let [start, end] = [0, this.length];
    while (start < end) {
      const middle = Math.floor((start + end) / 2);
      const other = this._list.at(middle);
      if (other && SortFunc(model, other, comparator, this.sortDirection, this) < 0) end = middle;
      else start = middle + 1;
    }
    return start;
  }

  /** Returns the models that are in none of the lists. */
  difference(...lists: readonly (readonly Model[])[]): Model[] {
    if (this.IsVirtual()) throw notVirtual('difference');
    const others = lists.flat();
    // Compares ids and cids instead of instances, so another instance of the same model also
    // excludes it.
    return this._list.loadedModels.filter((model) => !others.some((other) => model.Match(other.GetId(), other.cid)));
  }
}
