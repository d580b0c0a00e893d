/** The colours behind custom properties, as an element has them. Each is read once until `clear`, since that can cost a layout. */
export class ThemeColors {
  readonly #known = new Map<string, string>();

  constructor(private readonly element: Element) {}

  /** Any other colour stays as it is. */
  resolve(color: string): string {
    const [, name] = /^var\((--[\w-]+)/.exec(color) ?? [];
    if (!name) return color;
    let resolved = this.#known.get(name);
    if (resolved === undefined) {
      resolved = getComputedStyle(this.element).getPropertyValue(name).trim();
      this.#known.set(name, resolved);
    }
    return resolved || color;
  }

  clear(): void {
    this.#known.clear();
  }
}
