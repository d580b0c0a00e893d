import { equals } from '../../kernel/keyUtils.ts';
import { isPlainRecord } from '../../kernel/plainRecord.ts';

/** Deep enough to tell keys apart, and an end for those that hold themselves. */
const mostDepth = 5;

/** A text that is the same for equal keys. Others may share it too. */
function textOf(value: unknown, depth = 0): string {
  if (typeof value === 'function' || typeof value === 'symbol') return typeof value;
  if (typeof value !== 'object' || value === null) return String(value);
  if (depth === mostDepth) return '';
  if (Array.isArray(value)) return `[${value.map((entry) => textOf(entry, depth + 1)).join()}]`;
  if (isPlainRecord(value)) {
    const names = Object.keys(value).sort();
    return `{${names.map((name) => `${name}:${textOf(value[name], depth + 1)}`).join()}}`;
  }
  const plain = value.valueOf();
  return typeof plain === 'object' ? '' : String(plain);
}

/** Of keys that are held, which do not change, and go from one collection to the next. */
const textsOfHeldKeys = new WeakMap<object, string>();

function textOfHeld(key: object): string {
  const text = textsOfHeldKeys.get(key) ?? textOf(key);
  textsOfHeldKeys.set(key, text);
  return text;
}

/** Finds lists and records that a native set or map holds as keys by what they hold, without a walk over all of them. */
export class KeyIndex<Key> {
  readonly #keys: { has(key: Key): boolean };
  readonly #structured = new Map<string, Key[]>();

  /** Of that set or map. Its owner tells the index of each key that comes and goes. */
  constructor(keys: { has(key: Key): boolean }) {
    this.#keys = keys;
  }

  /** The very key that is held and equals this one; without such a one, this one. */
  resolve(key: Key): Key {
    if (typeof key !== 'object' || key === null || this.#structured.size === 0 || this.#keys.has(key)) return key;
    return this.#structured.get(textOf(key))?.find((held) => equals(held, key)) ?? key;
  }

  add(key: Key): void {
    if (typeof key !== 'object' || key === null) return;
    const text = textOfHeld(key);
    const others = this.#structured.get(text);
    if (others) others.push(key);
    else this.#structured.set(text, [key]);
  }

  delete(key: Key): void {
    if (typeof key !== 'object' || key === null) return;
    const text = textOfHeld(key);
    const others = this.#structured.get(text)?.filter((held) => held !== key) ?? [];
    if (others.length > 0) this.#structured.set(text, others);
    else this.#structured.delete(text);
  }

  clear(): void {
    this.#structured.clear();
  }
}
