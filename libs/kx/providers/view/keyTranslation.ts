import { equals } from '../../kernel/keyUtils.ts';
import { KeyMap } from '../keys/keyMap.ts';

/** Translates between the keys of a view and those of its provider, for rows whose keys differ. */
export class KeyTranslation {
  readonly #ownByShown = new KeyMap<unknown, unknown>();
  readonly #shownByOwn = new KeyMap<unknown, unknown>();

  get isNeeded(): boolean {
    return this.#ownByShown.size > 0;
  }

  learn(own: unknown, shown: unknown): void {
    if (equals(own, shown)) return;
    this.#ownByShown.set(shown, own);
    this.#shownByOwn.set(own, shown);
  }

  toOwn(shown: unknown): unknown {
    return this.#ownByShown.has(shown) ? this.#ownByShown.get(shown) : shown;
  }

  toShown(own: unknown): unknown {
    return this.#shownByOwn.has(own) ? this.#shownByOwn.get(own) : own;
  }

  clear(): void {
    this.#ownByShown.clear();
    this.#shownByOwn.clear();
  }
}
