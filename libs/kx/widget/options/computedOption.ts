import { mergeLayers, readLayers, without } from './layers.ts';

/**
 * An option whose default is computed again at each read, such as one that follows the theme. What was written stands
 * above it; a member that was written no longer follows.
 */
export class ComputedOption {
  readonly #typeDefault: unknown;
  readonly #follow: () => readonly unknown[];
  readonly #writtenPaths = new Set<string>();
  #isWritten = false;

  constructor(
    typeDefault: unknown,
    /** Returns the defaults of this moment, the weakest first. */
    follow: () => readonly unknown[],
    /** What was written, without the defaults. */
    public stored: unknown,
  ) {
    this.#typeDefault = typeDefault;
    this.#follow = follow;
  }

  read(path: readonly string[] = []): unknown {
    return readLayers(this.#isWritten ? [this.stored] : [...this.#defaults(), this.stored], path);
  }

  write(value: unknown, subkey?: string): void {
    this.stored = value;
    if (subkey === undefined) this.#isWritten = true;
    else this.#writtenPaths.add(subkey);
  }

  #defaults(): readonly unknown[] {
    const followed = this.#follow();
    // Texts have no other default, and merging all of a widget's to read one would cost more than the reading.
    const defaults = this.#typeDefault === undefined ? followed : [this.#typeDefault, mergeLayers(followed)];
    return [...this.#writtenPaths].reduce<readonly unknown[]>(
      (layers, path) => layers.map((layer) => without(layer, path.split('.'))),
      defaults,
    );
  }
}
