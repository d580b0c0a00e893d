import type { Finders } from './query/finder.ts';
import { isJsonObject, type Json, type JsonObject } from './route.ts';

const firstNewKey = 300_100_000_000_001;
const firstNewChildKey = 301_000_000_000_001;

/** Finds the record of a resource that has this value in an attribute. */
type FindRecord = (resource: string, attribute: string, value: Json) => JsonObject | undefined;

/** A record before and after a write. `before` is missing if the write created it, `after` if the write deleted it. */
export interface Write {
  readonly before?: JsonObject;
  readonly after?: JsonObject;
}

/** Data of one resource when a server starts. The records contain their child collections as lists. */
export interface ResourceSeed {
  /** Attribute that contains a record's key. */
  readonly key: string;
  readonly records: readonly JsonObject[];
  /** Key attribute of each child collection. */
  readonly children?: Readonly<Record<string, string>>;
  readonly finders?: Finders;
  /** Initial values of new records. */
  readonly defaults?: JsonObject;
  /** Returns the values that the server calculates from other values of the record, and from other records. */
  derive?(record: JsonObject, find: FindRecord): JsonObject;
  /** Attribute for the author of a record. */
  readonly author?: string;
  /** Attribute for the author of an item, by child collection. */
  readonly authors?: Readonly<Record<string, string>>;
  /** Makes the changes that a write causes in other records. */
  follow?(write: Write, find: (resource: string) => Records | undefined): void;
}

/**
 * Returns the current time in the server's format. Includes milliseconds, so that two writes never leave a record in
 * the same state.
 */
const now = () => new Date().toISOString().replace('Z', '+00:00');

const itemsOf = (value: Json | undefined): readonly JsonObject[] =>
  Array.isArray(value) ? value.filter(isJsonObject) : [];

/** The records of one resource, in the order in which they were added. */
export class Records {
  readonly keyName: string;
  readonly children: Readonly<Record<string, string>>;
  readonly finders: Finders;
  readonly #defaults: JsonObject;
  readonly #derive: ResourceSeed['derive'];
  readonly #follow: ResourceSeed['follow'];
  readonly #author: string | undefined;
  readonly #authors: Readonly<Record<string, string>>;
  #byKey = new Map<string, JsonObject>();
  #nextKey = firstNewKey;
  #nextChildKey = firstNewChildKey;

  constructor(
    { key, records, children = {}, finders = {}, defaults = {}, derive, follow, author, authors = {} }: ResourceSeed,
    private readonly findOther: (resource: string) => Records | undefined = () => undefined,
  ) {
    this.keyName = key;
    this.children = children;
    this.finders = { PrimaryKey: [key], ...finders };
    this.#defaults = defaults;
    this.#derive = derive;
    this.#follow = follow;
    this.#author = author;
    this.#authors = authors;
    for (const record of records) {
      this.#byKey.set(String(record[key]), record);
      // No key may be used twice, not even that of a deleted record.
      this.#nextKey = Math.max(this.#nextKey, Number(record[key]) + 1 || 0);
    }
  }

  get all(): readonly JsonObject[] {
    return [...this.#byKey.values()];
  }

  get(key: string): JsonObject | undefined {
    return this.#byKey.get(key);
  }

  /** Returns a function that undoes all writes since this call. */
  createSnapshot(): () => void {
    const known = new Map(this.#byKey);
    return () => {
      this.#byKey = known;
    };
  }

  /** The server assigns the key, even if the values contain one. */
  create(values: JsonObject, author?: Json): JsonObject {
    const key = this.#nextKey++;
    const written = { CreationDate: now(), ...(this.#author && author && { [this.#author]: author }) };
    const after = this.#keep({ ...written, ...this.#defaults, ...values, [this.keyName]: key }, {}, author);
    return this.#settle({ after }) ?? after;
  }

  /** Child items in the changes update the existing items with the same key. All others are added. */
  update(record: JsonObject, changes: JsonObject, author?: Json): JsonObject {
    const after = this.#keep({ ...record, ...changes, [this.keyName]: record[this.keyName] ?? null }, record, author);
    return this.#settle({ before: record, after }) ?? after;
  }

  /** Stores values that follow from other records. This doesn't count as a change of the record. */
  storeDerived(record: JsonObject, facts: JsonObject): void {
    this.#byKey.set(String(record[this.keyName]), { ...record, ...facts });
  }

  delete(record: JsonObject): void {
    this.#byKey.delete(String(record[this.keyName]));
    this.#settle({ before: record });
  }

  getItems(record: JsonObject, child: string): readonly JsonObject[] {
    return itemsOf(record[child]);
  }

  /** Returns the new item with its key. */
  addItem(record: JsonObject, child: string, values: JsonObject, author?: Json): JsonObject {
    const item = this.#makeItem(child, values, author);
    const stored = this.#changeItems(record, child, [...this.getItems(record, child), item]);
    return this.getItems(stored, child).at(-1) ?? item;
  }

  /** Returns the changed item. */
  changeItem(record: JsonObject, child: string, item: JsonObject, changes: JsonObject): JsonObject {
    const keyName = this.children[child] ?? '';
    const changed = { ...item, ...changes, [keyName]: item[keyName] ?? null };
    const items = this.getItems(record, child);
    const changedItems = items.map((other) => (other === item ? changed : other));
    const stored = this.#changeItems(record, child, changedItems);
    return this.getItems(stored, child)[items.indexOf(item)] ?? changed;
  }

  deleteItem(record: JsonObject, child: string, item: JsonObject): void {
    const others = this.getItems(record, child).filter((other) => other !== item);
    this.#changeItems(record, child, others);
  }

  #changeItems(record: JsonObject, child: string, items: readonly JsonObject[]): JsonObject {
    const after = this.#store({ ...record, [child]: items });
    return this.#settle({ before: record, after }) ?? after;
  }

  #makeItem(child: string, values: JsonObject, author: Json | undefined): JsonObject {
    const name = this.#authors[child];
    return {
      CreationDate: now(),
      ...values,
      ...(name && author && { [name]: author }),
      [this.children[child] ?? '']: this.#nextChildKey++,
    };
  }

  /**
   * Makes the changes that a write causes in other records. Returns the written record, which may have changed as well.
   */
  #settle(write: Write): JsonObject | undefined {
    this.#follow?.(write, this.findOther);
    return write.after && this.#byKey.get(String(write.after[this.keyName]));
  }

  #keep(values: JsonObject, known: JsonObject, author?: Json): JsonObject {
    const children = Object.entries(this.children)
      .filter(([name]) => name in values)
      .map(([name, keyName]) => {
        const make = (item: JsonObject) => this.#makeItem(name, item, author);
        return [name, this.#merge(itemsOf(known[name]), itemsOf(values[name]), keyName, make)];
      });
    return this.#store({ ...values, ...Object.fromEntries(children) });
  }

  #store(values: JsonObject): JsonObject {
    const record: JsonObject = { ...values, ...this.#derive?.(values, this.#find), LastUpdateDate: now() };
    this.#byKey.set(String(record[this.keyName]), record);
    return record;
  }

  readonly #find: FindRecord = (resource, attribute, value) => {
    const others = this.findOther(resource);
    if (others?.keyName === attribute) return others.get(String(value));
    return others?.all.find((record) => record[attribute] === value);
  };

  #merge(
    known: readonly JsonObject[],
    given: readonly JsonObject[],
    keyName: string,
    make: (values: JsonObject) => JsonObject,
  ): readonly JsonObject[] {
    const items = [...known];
    for (const values of given) {
      const at = known.findIndex((item) => String(item[keyName]) === String(values[keyName]));
      const item = known[at];
      if (item === values) continue;
      if (item) items[at] = { ...item, ...values, [keyName]: item[keyName] ?? null };
      else items.push(make(values));
    }
    return items;
  }
}
