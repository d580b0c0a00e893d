import type { AttributeValue } from '../authoring/attributes.ts';
import type { ObjectType } from '../authoring/objectType.ts';
import type { Collection } from '../authoring/resource.ts';

/** Attributes by name, and child collections as lists. */
export interface DemoRecord {
  readonly [name: string]: AttributeValue | readonly DemoRecord[];
}

const firstKey = 300_100_000_000_001;
const firstChildKey = 300_900_000_000_001;
/** Number of keys that are reserved for each resource, which is more than any demo needs. */
const keysPerResource = 1_000_000;

/** Returns the short number of a record, which users can read to each other. */
export const numberOf = (key: number): string => String(key % (100 * keysPerResource));

/** Collects the demo records, and gives them their keys. */
export class Ledger {
  readonly #records: ReadonlyMap<string, Map<number, DemoRecord>>;
  #childCount = 0;

  /** The order of the types determines the keys of their records. */
  constructor(types: readonly ObjectType[]) {
    this.#records = new Map(types.map(({ resource }) => [resource.name, new Map()]));
  }

  get records(): Readonly<Record<string, readonly DemoRecord[]>> {
    return Object.fromEntries([...this.#records].map(([name, records]) => [name, [...records.values()]]));
  }

  /** Adds a record and returns its key. `number` is the attribute for its short number. */
  add({ resource }: ObjectType, values: DemoRecord, number?: string): number {
    const records = this.#records.get(resource.name);
    if (!records) throw new Error(`objects/index.ts does not list the type of ${resource.name}`);
    const key = firstKey + [...this.#records.keys()].indexOf(resource.name) * keysPerResource + records.size;
    const childCollections = Object.entries(resource.children).map(([name, child]) => [
      name,
      this.#addKeys(child, values[name]),
    ]);
    const rights = resource.isWritable ? { UpdateFlag: true, DeleteFlag: true } : {};
    const recordSet = 'RecordSet' in resource.attributes && { RecordSet: 'RECORDS_RESOURCE' };
    const shortNumber = number && { [number]: numberOf(key) };
    records.set(key, {
      [resource.key]: key,
      ...shortNumber,
      ...rights,
      ...recordSet,
      ...values,
      ...Object.fromEntries(childCollections),
    });
    return key;
  }

  /** Adds attributes that depend on other records, once those exist. */
  complete({ resource }: ObjectType, key: number, values: DemoRecord): void {
    this.#records.get(resource.name)?.set(key, { ...this.#records.get(resource.name)?.get(key), ...values });
  }

  #addKeys({ key }: Collection, items: DemoRecord[string] | undefined): readonly DemoRecord[] {
    return Array.isArray(items) ? items.map((item) => ({ [key]: firstChildKey + this.#childCount++, ...item })) : [];
  }
}
