import { mergeLayers, readLayers, removeMember } from './layers.ts';

/**
 * An option whose default is computed each time it is read, for example because it depends on the theme. Written values
 * take precedence. Members that were written individually no longer follow the default.
 */
export class ComputedOption {
  readonly #typeDefault: unknown;
  readonly #getDefaults: () => readonly unknown[];
  readonly #writtenPaths = new Set<string>();
  #isWritten = false;

  constructor(
    typeDefault: unknown,
    /** Returns the current defaults, in ascending order of precedence. */
    getDefaults: () => readonly unknown[],
    /** The written value, without the defaults. */
    public stored: unknown,
  ) {
    this.#typeDefault = typeDefault;
    this.#getDefaults = getDefaults;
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
    const currentDefaults = this.#getDefaults();
    // Texts have no type default. Merging all texts of a widget just to read one of them would be slow.
    const defaults =
      this.#typeDefault === undefined ? currentDefaults : [this.#typeDefault, mergeLayers(currentDefaults)];
    return [...this.#writtenPaths].reduce<readonly unknown[]>(
      (layers, path) => layers.map((layer) => removeMember(layer, path.split('.'))),
      defaults,
    );
  }
}
