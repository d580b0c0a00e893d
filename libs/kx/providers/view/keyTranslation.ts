import { equals } from '../../kernel/keyUtils.ts';
import { KeyMap } from '../keys/keyMap.ts';

/** Translates between the keys of a view and those of its provider, for rows whose keys differ. */
export class KeyTranslation {
  /** Provider's keys by the view's keys. */
  readonly #providerKeys = new KeyMap<unknown, unknown>();
  /** View's keys by the provider's keys. */
  readonly #viewKeys = new KeyMap<unknown, unknown>();

  get hasDifferentKeys(): boolean {
    return this.#providerKeys.size > 0;
  }

  add(providerKey: unknown, viewKey: unknown): void {
    if (equals(providerKey, viewKey)) return;
    this.#providerKeys.set(viewKey, providerKey);
    this.#viewKeys.set(providerKey, viewKey);
  }

  toProviderKey(viewKey: unknown): unknown {
    return this.#providerKeys.has(viewKey) ? this.#providerKeys.get(viewKey) : viewKey;
  }

  toViewKey(providerKey: unknown): unknown {
    return this.#viewKeys.has(providerKey) ? this.#viewKeys.get(providerKey) : providerKey;
  }

  clear(): void {
    this.#providerKeys.clear();
    this.#viewKeys.clear();
  }
}
