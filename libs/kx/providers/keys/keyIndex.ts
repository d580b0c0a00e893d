import { equals } from '../../kernel/keyUtils.ts';
import { isPlainRecord } from '../../kernel/plainRecord.ts';

/** Maximum depth to read. It also ends the reading of keys that contain themselves. */
const maxDepth = 5;

/** Returns a text that is the same for equal keys. Different keys can have the same text too. */
function textOf(value: unknown, depth = 0): string {
  if (typeof value === 'function' || typeof value === 'symbol') return typeof value;
  if (typeof value !== 'object' || value === null) return String(value);
  if (depth === maxDepth) return '';
  if (Array.isArray(value)) return `[${value.map((entry) => textOf(entry, depth + 1)).join()}]`;
  if (isPlainRecord(value)) {
    const names = Object.keys(value).sort();
    return `{${names.map((name) => `${name}:${textOf(value[name], depth + 1)}`).join()}}`;
  }
  const plain = value.valueOf();
  return typeof plain === 'object' ? '' : String(plain);
}

/** Cached texts of stored keys. These keys don't change, and are often passed from one collection to the next. */
const textsOfStoredKeys = new WeakMap<object, string>();

function textOfStoredKey(key: object): string {
  const text = textsOfStoredKeys.get(key) ?? textOf(key);
  textsOfStoredKeys.set(key, text);
  return text;
}

/** Finds arrays and objects by their contents among the keys of a native set or map, without searching all of them. */
export class KeyIndex<Key> {
  readonly #keys: { has(key: Key): boolean };
  readonly #keysByText = new Map<string, Key[]>();

  /** The owner of the set or map has to report each added and removed key to the index. */
  constructor(keys: { has(key: Key): boolean }) {
    this.#keys = keys;
  }

  /** Returns the stored key that equals the given one, or the given one if there is none. */
  resolve(key: Key): Key {
    if (typeof key !== 'object' || key === null || this.#keysByText.size === 0 || this.#keys.has(key)) return key;
    return this.#keysByText.get(textOf(key))?.find((storedKey) => equals(storedKey, key)) ?? key;
  }

  add(key: Key): void {
    if (typeof key !== 'object' || key === null) return;
    const text = textOfStoredKey(key);
    const others = this.#keysByText.get(text);
    if (others) others.push(key);
    else this.#keysByText.set(text, [key]);
  }

  delete(key: Key): void {
    if (typeof key !== 'object' || key === null) return;
    const text = textOfStoredKey(key);
    const others = this.#keysByText.get(text)?.filter((existing) => existing !== key) ?? [];
    if (others.length > 0) this.#keysByText.set(text, others);
    else this.#keysByText.delete(text);
  }

  clear(): void {
    this.#keysByText.clear();
  }
}
