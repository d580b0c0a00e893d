import type { Finders } from './query/finder.ts';
import { isJsonObject, type Json, type JsonObject } from './route.ts';

const firstNewKey = 300_100_000_000_001;
const firstNewChildKey = 301_000_000_000_001;

/** Finds the record of a resource that has this value in an attribute. */
export type FindRecord = (resource: string, attribute: string, value: Json) => JsonObject | undefined;

/** A record before and after a write. `before` is missing if the write created it, `after` if the write deleted it. */
export interface Write {
  readonly before?: JsonObject;
  readonly after?: JsonObject;
  /** Name of the user who changed the record, if known. */
  readonly author?: Json | undefined;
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
  /** Throws a `Refusal` if these values can't be written. `child` is the list if they belong to a new item. */
  check?(changes: JsonObject, find: FindRecord, child?: string): void;
  /** Returns the values that the server calculates from other values of the record, and from other records. */
  derive?(record: JsonObject, find: FindRecord): JsonObject;
  /** Attribute for the author of a record. */
  readonly author?: string;
  /** Attribute for the author of an item, by child collection. */
  readonly authors?: Readonly<Record<string, string>>;
  readonly updateOthers?: UpdateOthers;
}

export type FindRecords = (resource: string) => Records | undefined;

/** Makes the changes that a write causes in other records. */
export type UpdateOthers = (write: Write, find: FindRecords) => void;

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
  readonly #check: ResourceSeed['check'];
  readonly #derive: ResourceSeed['derive'];
  readonly #updateOthers: ResourceSeed['updateOthers'];
  readonly #author: string | undefined;
  readonly #authors: Readonly<Record<string, string>>;
  #recordsByKey = new Map<string, JsonObject>();
  #nextKey = firstNewKey;
  #nextChildKey = firstNewChildKey;

  constructor(
    {
      key,
      records,
      children = {},
      finders = {},
      defaults = {},
      check,
      derive,
      updateOthers,
      author,
      authors = {},
    }: ResourceSeed,
    private readonly findOther: FindRecords = () => undefined,
  ) {
    this.keyName = key;
    this.children = children;
    this.finders = { PrimaryKey: [key], ...finders };
    this.#defaults = defaults;
    this.#check = check;
    this.#derive = derive;
    this.#updateOthers = updateOthers;
    this.#author = author;
    this.#authors = authors;
    for (const record of records) {
      this.#recordsByKey.set(String(record[key]), record);
      // No key may be used twice, not even that of a deleted record.
      this.#nextKey = Math.max(this.#nextKey, Number(record[key]) + 1 || 0);
    }
  }

  get all(): readonly JsonObject[] {
    return [...this.#recordsByKey.values()];
  }

  get(key: string): JsonObject | undefined {
    return this.#recordsByKey.get(key);
  }

  /** Returns a function that undoes all writes since this call. */
  createSnapshot(): () => void {
    const snapshot = new Map(this.#recordsByKey);
    return () => {
      this.#recordsByKey = snapshot;
    };
  }

  /** The server assigns the key, even if the values contain one. */
  create(values: JsonObject, author?: Json): JsonObject {
    this.#check?.(values, this.#find);
    const key = this.#nextKey++;
    const written = { CreationDate: now(), ...(this.#author && author && { [this.#author]: author }) };
    const after = this.#storeWithItems({ ...written, ...this.#defaults, ...values, [this.keyName]: key }, {}, author);
    return this.#finishWrite({ after }) ?? after;
  }

  /** Child items in the changes update the existing items with the same key. All others are added. */
  update(record: JsonObject, changes: JsonObject, author?: Json): JsonObject {
    this.#check?.(changes, this.#find);
    const after = this.#storeWithItems(
      { ...record, ...changes, [this.keyName]: record[this.keyName] ?? null },
      record,
      author,
    );
    return this.#finishWrite({ before: record, after, author }) ?? after;
  }

  /**
   * Stores values that follow from other records, and calculates all derived values again. This doesn't count as a
   * change of the record.
   */
  storeDerived(record: JsonObject, values: JsonObject): void {
    const changed = { ...record, ...values };
    this.#recordsByKey.set(String(record[this.keyName]), { ...changed, ...this.#derive?.(changed, this.#find) });
  }

  delete(record: JsonObject): void {
    this.#recordsByKey.delete(String(record[this.keyName]));
    this.#finishWrite({ before: record });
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
    return this.#finishWrite({ before: record, after }) ?? after;
  }

  #makeItem(child: string, values: JsonObject, author: Json | undefined): JsonObject {
    this.#check?.(values, this.#find, child);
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
  #finishWrite(write: Write): JsonObject | undefined {
    this.#updateOthers?.(write, this.findOther);
    return write.after && this.#recordsByKey.get(String(write.after[this.keyName]));
  }

  #storeWithItems(values: JsonObject, existing: JsonObject, author?: Json): JsonObject {
    const children = Object.entries(this.children)
      .filter(([name]) => name in values)
      .map(([name, keyName]) => {
        const make = (item: JsonObject) => this.#makeItem(name, item, author);
        return [name, this.#merge(itemsOf(existing[name]), itemsOf(values[name]), keyName, make)];
      });
    return this.#store({ ...values, ...Object.fromEntries(children) });
  }

  #store(values: JsonObject): JsonObject {
    const record: JsonObject = { ...values, ...this.#derive?.(values, this.#find), LastUpdateDate: now() };
    this.#recordsByKey.set(String(record[this.keyName]), record);
    return record;
  }

  readonly #find: FindRecord = (resource, attribute, value) => {
    const others = this.findOther(resource);
    if (others?.keyName === attribute) return others.get(String(value));
    return others?.all.find((record) => record[attribute] === value);
  };

  #merge(
    existing: readonly JsonObject[],
    written: readonly JsonObject[],
    keyName: string,
    makeItem: (values: JsonObject) => JsonObject,
  ): readonly JsonObject[] {
    const items = [...existing];
    for (const values of written) {
      const at = existing.findIndex((item) => String(item[keyName]) === String(values[keyName]));
      const item = existing[at];
      if (item === values) continue;
      if (item) items[at] = { ...item, ...values, [keyName]: item[keyName] ?? null };
      else items.push(makeItem(values));
    }
    return items;
  }
}
