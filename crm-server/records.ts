import type { JsonObject } from './route.ts';

const firstNewKey = 300_100_000_000_001;

/** The records of one resource, in the order in which they came. */
export class Records {
  readonly #byKey = new Map<string, JsonObject>();
  #nextKey = firstNewKey;

  constructor(
    readonly keyName: string,
    records: readonly JsonObject[],
  ) {
    for (const record of records) this.#byKey.set(String(record[keyName]), record);
  }

  get size(): number {
    return this.#byKey.size;
  }

  page(offset: number, limit: number): readonly JsonObject[] {
    return [...this.#byKey.values()].slice(offset, offset + limit);
  }

  get(key: string): JsonObject | undefined {
    return this.#byKey.get(key);
  }

  /** Keys are the server's to give: one among the values is replaced. */
  create(values: JsonObject): JsonObject {
    while (this.#byKey.has(String(this.#nextKey))) this.#nextKey++;
    return this.#keep(String(this.#nextKey++), values);
  }

  update(key: string, changes: JsonObject): JsonObject {
    return this.#keep(key, { ...this.#byKey.get(key), ...changes });
  }

  delete(key: string): void {
    this.#byKey.delete(key);
  }

  #keep(key: string, values: JsonObject): JsonObject {
    const record = { ...values, [this.keyName]: key };
    this.#byKey.set(key, record);
    return record;
  }
}
