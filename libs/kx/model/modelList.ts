import type { Model, OwningCollection } from './model.ts';

/** Models at their positions. One that knows its total has gaps where nothing was fetched. */
export class ModelList {
  readonly #owner: OwningCollection;
  slots: (Model | undefined)[] = [];
  /** The one that was placed last stands last. */
  readonly #recent = new Set<Model>();
  readonly #byCid = new Map<string, Model>();
  /** Made when a model is looked for. */
  #byId: Map<unknown, Model> | undefined;
  /** A list that grew on the server while its pages were read can have a record twice. */
  #hasTwins = false;

  constructor(owner: OwningCollection) {
    this.#owner = owner;
  }

  get length(): number {
    return this.slots.length;
  }

  get held(): Model[] {
    return this.slots.filter((model) => model !== undefined);
  }

  at(index: number): Model | undefined {
    return this.slots[index];
  }

  /** A model that is in several collections has the index of the one that owns it. */
  indexOf(model: Model): number {
    return this.slots[model.index] === model ? model.index : this.slots.indexOf(model);
  }

  find(id: unknown, cid?: unknown): Model | undefined {
    if (!this.#byId) {
      this.#byId = new Map();
      for (const model of this.held) this.#noteId(model);
    }
    return this.#byId.get(id) ?? (typeof cid === 'string' ? this.#byCid.get(cid) : undefined);
  }

  /** To be called when a model in here got another id. */
  forgetIds(): void {
    this.#byId = undefined;
    this.#hasTwins = false;
  }

  #noteId(model: Model): void {
    const id = model.GetId();
    if (!this.#byId || id === undefined || id === null) return;
    const known = this.#byId.get(id) ?? model;
    this.#byId.set(id, known);
    this.#hasTwins ||= known !== model;
  }

  #take(model: Model): void {
    this.renew([model]);
    this.#byCid.set(model.cid, model);
    this.#noteId(model);
  }

  #drop(model: Model): void {
    this.#recent.delete(model);
    this.#byCid.delete(model.cid);
    if (this.#hasTwins) this.forgetIds();
    else this.#byId?.delete(model.GetId());
  }

  /** Returns the models for which there is no room any more. */
  resize(length: number): Model[] {
    const gone = this.slots.slice(length).filter((model) => model !== undefined);
    for (const model of gone) this.#drop(model);
    this.slots.length = length;
    return gone;
  }

  /** Fills a gap, or counts the model that stands there as placed last. */
  put(index: number, model: Model): void {
    this.slots[index] = model;
    this.#number(model, index);
    this.#take(model);
  }

  /** Leaves a gap. */
  vacate(model: Model): void {
    this.#drop(model);
    this.slots[this.indexOf(model)] = undefined;
  }

  insert(index: number, model: Model): void {
    this.slots.splice(index, 0, undefined);
    this.put(index, model);
    this.#renumber(index);
  }

  remove(index: number): Model | undefined {
    const [model] = this.slots.splice(index, 1);
    if (model) this.#drop(model);
    this.#renumber(index);
    return model;
  }

  replaceAll(models: readonly Model[]): void {
    this.slots = [...models];
    this.#recent.clear();
    this.#byCid.clear();
    this.forgetIds();
    for (const model of models) this.#take(model);
    this.#renumber(0);
  }

  #renumber(start: number): void {
    for (let index = start; index < this.slots.length; index++) {
      const model = this.slots[index];
      if (model) this.#number(model, index);
    }
  }

  #number(model: Model, index: number): void {
    if (model.GetCollection() === this.#owner) model.index = index;
  }

  /** Counts models as placed last. */
  renew(models: readonly Model[]): void {
    for (const model of models) {
      this.#recent.delete(model);
      this.#recent.add(model);
    }
  }

  /** Takes out models until no more than the limit are left: the oldest first, and none that has unsaved changes. */
  evict(limit: number): Model[] {
    const gone: Model[] = [];
    for (const model of this.#recent) {
      if (this.#recent.size <= limit) break;
      if (model.isUnsaved) continue;
      this.vacate(model);
      gone.push(model);
    }
    return gone;
  }

  /** Those from a position on that stand there without a gap. */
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
