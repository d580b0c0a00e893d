/**
 * Resolves custom properties to the colors that they have on an element. Caches each color until `clear`, since reading
 * it can cause a layout.
 */
export class ThemeColors {
  readonly #colorsByName = new Map<string, string>();

  constructor(private readonly element: Element) {}

  /** Resolves colors such as "var(--accent)". Returns other colors unchanged. */
  resolve(color: string): string {
    const [, name] = /^var\((--[\w-]+)/.exec(color) ?? [];
    if (!name) return color;
    let resolved = this.#colorsByName.get(name);
    if (resolved === undefined) {
      resolved = getComputedStyle(this.element).getPropertyValue(name).trim();
      this.#colorsByName.set(name, resolved);
    }
    return resolved || color;
  }

  clear(): void {
    this.#colorsByName.clear();
  }
}
