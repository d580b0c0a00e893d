import { copyInto } from '../../kernel/collectionUtils.ts';
import { isPlainRecord } from '../../kernel/plainRecord.ts';
import { ComputedOption } from './computedOption.ts';
import { memberOf, mergeLayers } from './layers.ts';

/** The options of one widget, by name. Callers that read a record get the stored one, and must not change it. */
export class OptionStore {
  readonly #options = new Map<string, unknown>();

  constructor(typeDefaults: object, given: object) {
    for (const name of new Set([...Object.keys(typeDefaults), ...Object.keys(given)])) {
      this.#options.set(name, mergeLayers([Reflect.get(typeDefaults, name), Reflect.get(given, name)]));
    }
  }

  read(name: string, path: readonly string[] = []): unknown {
    const option = this.#options.get(name);
    if (option instanceof ComputedOption) return option.read(path);
    return path.reduce(memberOf, option);
  }

  /** The value to write a member into: of a computed option, only what was written so far. */
  readStored(name: string): unknown {
    const option = this.#options.get(name);
    return option instanceof ComputedOption ? option.stored : option;
  }

  write(name: string, value: unknown, subkey?: string): void {
    const option = this.#options.get(name);
    if (option instanceof ComputedOption) option.write(value, subkey);
    else this.#options.set(name, value);
  }

  /** Gives an option another default, without counting it as written. */
  define(name: string, value: unknown): void {
    this.#options.set(name, value);
  }

  copy(): Record<string, unknown> {
    return Object.fromEntries(
      [...this.#options.keys()].map((name) => {
        const value = this.read(name);
        return [name, isPlainRecord(value) ? copyInto({}, value, null, true) : value];
      }),
    );
  }
}
