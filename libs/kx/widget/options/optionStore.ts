import { copyInto } from '../../kernel/collectionUtils.ts';
import { isPlainRecord, type PlainRecord } from '../../kernel/plainRecord.ts';
import { ComputedOption } from './computedOption.ts';
import { memberOf, mergeLayers } from './layers.ts';

/** Options of one widget, by name. Callers receive the stored records, and must not modify them. */
export class OptionStore {
  /** Shared by all widgets of a class. */
  readonly #typeDefaults: Readonly<PlainRecord>;
  /** Options that differ from the defaults of the class. */
  readonly #options = new Map<string, unknown>();

  constructor(typeDefaults: Readonly<PlainRecord>, initialOptions: object) {
    this.#typeDefaults = typeDefaults;
    for (const [name, value] of Object.entries(initialOptions)) {
      this.#options.set(name, mergeLayers([this.#find(name), value]));
    }
  }

  read(name: string, path: readonly string[] = []): unknown {
    const option = this.#find(name);
    if (option instanceof ComputedOption) return option.read(path);
    return path.reduce(memberOf, option);
  }

  /** Returns the value to write a member into. For computed options, this contains only written values. */
  readStored(name: string): unknown {
    const option = this.#find(name);
    return option instanceof ComputedOption ? option.stored : option;
  }

  write(name: string, value: unknown, subkey?: string): void {
    const option = this.#options.get(name);
    if (option instanceof ComputedOption) option.write(value, subkey);
    else this.#options.set(name, value);
  }

  /** Sets a new default for an option. It doesn't count as written. */
  define(name: string, value: unknown): void {
    this.#options.set(name, value);
  }

  /** Returns all options with their current values. They must not be modified. */
  readAll(): PlainRecord {
    const all: PlainRecord = { ...this.#typeDefaults };
    for (const name of this.#options.keys()) all[name] = this.read(name);
    return all;
  }

  copy(): PlainRecord {
    const all = this.readAll();
    for (const [name, value] of Object.entries(all)) {
      if (isPlainRecord(value)) all[name] = copyInto({}, value, null, true);
    }
    return all;
  }

  #find(name: string): unknown {
    if (this.#options.has(name)) return this.#options.get(name);
    return Object.hasOwn(this.#typeDefaults, name) ? this.#typeDefaults[name] : undefined;
  }
}
