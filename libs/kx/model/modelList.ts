import type { Model } from './model.ts';

/** Models at their positions. One that knows its total has gaps where nothing was fetched. */
export class ModelList {
  slots: (Model | undefined)[] = [];
  /** The one that was placed last stands last. */
  readonly #recent = new Set<Model>();

  get length(): number {
    return this.slots.length;
  }

  get held(): Model[] {
    return this.slots.filter((model) => model !== undefined);
  }

  at(index: number): Model | undefined {
    return this.slots[index];
  }

  find(id: unknown, cid?: unknown): Model | undefined {
    return this.slots.find((model) => model?.Match(id, cid));
  }

  resize(length: number): void {
    if (this.slots.length !== length) this.slots.length = length;
  }

  /** Takes the place of what was there, which is returned. */
  put(index: number, model: Model): Model | undefined {
    const before = this.slots[index];
    if (before && before !== model) this.#recent.delete(before);
    this.slots[index] = model;
    model.index = index;
    this.#recent.delete(model);
    this.#recent.add(model);
    return before === model ? undefined : before;
  }

  insert(index: number, model: Model): void {
    this.slots.splice(index, 0, undefined);
    this.put(index, model);
    this.#renumber(index);
  }

  remove(index: number): Model | undefined {
    const [model] = this.slots.splice(index, 1);
    if (model) this.#recent.delete(model);
    this.#renumber(index);
    return model;
  }

  replaceAll(models: readonly Model[]): void {
    this.slots = [...models];
    this.#recent.clear();
    for (const model of models) this.#recent.add(model);
    this.#renumber(0);
  }

  #renumber(start: number): void {
    for (let index = start; index < this.slots.length; index++) {
      const model = this.slots[index];
      if (model) model.index = index;
    }
  }

  /** Takes out models until no more than the limit are left: the oldest first, and none that has unsaved changes. */
  evict(limit: number): Model[] {
    const gone: Model[] = [];
    for (const model of this.#recent) {
      if (this.#recent.size <= limit) break;
      if (model.isUnsaved) continue;
      this.#recent.delete(model);
      this.slots[model.index] = undefined;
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
