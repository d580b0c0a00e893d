import type { Model, OwningCollection } from './model.ts';

/** Models by position. If the total is known, positions that haven't been fetched are empty. */
export class ModelList {
  readonly #owner: OwningCollection;
  slots: (Model | undefined)[] = [];
  /** Models in the order in which they were last placed, most recent last. */
  readonly #byRecency = new Set<Model>();
  readonly #byCid = new Map<string, Model>();
  /** Created by the first search. */
  #byId: Map<unknown, Model> | undefined;
  /** True if a record appears more than once, because the list grew on the server while its pages were read. */
  #hasDuplicates = false;

  constructor(owner: OwningCollection) {
    this.#owner = owner;
  }

  get length(): number {
    return this.slots.length;
  }

  get loadedModels(): Model[] {
    return this.slots.filter((model) => model !== undefined);
  }

  at(index: number): Model | undefined {
    return this.slots[index];
  }

  /**
   * Returns the position of a model. If it's in several collections, its `index` is the position in the one that owns
   * it.
   */
  indexOf(model: Model): number {
    return this.slots[model.index] === model ? model.index : this.slots.indexOf(model);
  }

  find(id: unknown, cid?: unknown): Model | undefined {
    if (!this.#byId) {
      this.#byId = new Map();
      for (const model of this.loadedModels) this.#addToIdIndex(model);
    }
    return this.#byId.get(id) ?? (typeof cid === 'string' ? this.#byCid.get(cid) : undefined);
  }

  /** Call this when the id of a model in the list has changed. */
  forgetIds(): void {
    this.#byId = undefined;
    this.#hasDuplicates = false;
  }

  #addToIdIndex(model: Model): void {
    const id = model.GetId();
    if (!this.#byId || id === undefined || id === null) return;
    const firstModel = this.#byId.get(id) ?? model;
    this.#byId.set(id, firstModel);
    this.#hasDuplicates ||= firstModel !== model;
  }

  #addToIndexes(model: Model): void {
    this.markRecent([model]);
    this.#byCid.set(model.cid, model);
    this.#addToIdIndex(model);
  }

  #removeFromIndexes(model: Model): void {
    this.#byRecency.delete(model);
    this.#byCid.delete(model.cid);
    if (this.#hasDuplicates) this.forgetIds();
    else this.#byId?.delete(model.GetId());
  }

  /** Returns the models that no longer fit. */
  resize(length: number): Model[] {
    const removed = this.slots.slice(length).filter((model) => model !== undefined);
    for (const model of removed) this.#removeFromIndexes(model);
    this.slots.length = length;
    return removed;
  }

  /** Puts a model at a position, and counts it as the most recent one. */
  put(index: number, model: Model): void {
    this.slots[index] = model;
    this.#setPosition(model, index);
    this.#addToIndexes(model);
  }

  /** Removes a model, and leaves its position empty. */
  vacate(model: Model): void {
    this.#removeFromIndexes(model);
    this.slots[this.indexOf(model)] = undefined;
  }

  insert(index: number, model: Model): void {
    this.slots.splice(index, 0, undefined);
    this.put(index, model);
    this.#updatePositions(index);
  }

  remove(index: number): Model | undefined {
    const [model] = this.slots.splice(index, 1);
    if (model) this.#removeFromIndexes(model);
    this.#updatePositions(index);
    return model;
  }

  replaceAll(models: readonly Model[]): void {
    this.slots = [...models];
    this.#byRecency.clear();
    this.#byCid.clear();
    this.forgetIds();
    for (const model of models) this.#addToIndexes(model);
    this.#updatePositions(0);
  }

  #updatePositions(start: number): void {
    for (let index = start; index < this.slots.length; index++) {
      const model = this.slots[index];
      if (model) this.#setPosition(model, index);
    }
  }

  #setPosition(model: Model, index: number): void {
    if (model.GetCollection() === this.#owner) model.index = index;
  }

  /** Counts these models as the most recent ones. */
  markRecent(models: readonly Model[]): void {
    for (const model of models) {
      this.#byRecency.delete(model);
      this.#byRecency.add(model);
    }
  }

  /** Removes the oldest models until the limit is reached, except for those with unsaved changes. */
  evict(limit: number): Model[] {
    const removedItems: Model[] = [];
    for (const model of this.#byRecency) {
      if (this.#byRecency.size <= limit) break;
      if (model.isUnsaved) continue;
      this.vacate(model);
      removedItems.push(model);
    }
    return removedItems;
  }

  /** Returns the models from a position on, up to the first gap. */
  range(start: number, count: number): Model[] {
    const models: Model[] = [];
    for (let index = Math.max(0, start); index < start + count; index++) {
      const model = this.slots[index];
      if (!model) break;
      models.push(model);
    }
    return models;
  }
}
