/** One colour, as styles hold it. */
export class SolidFill {
  static readonly #invisible = new SolidFill('rgba(0,0,0,0)');

  readonly #color: string;
  readonly #alpha: number;

  constructor(color: string, alpha = 1) {
    this.#color = color;
    this.#alpha = alpha;
  }

  /** Nobody sees it, but a shape that has it still meets the pointer. */
  static invisibleFill(): SolidFill {
    return SolidFill.#invisible;
  }

  getColor(): string {
    return this.#color;
  }

  getAlpha(): number {
    return this.#alpha;
  }

  equals(other: unknown): boolean {
    return other instanceof SolidFill && this.#color === other.#color && this.#alpha === other.#alpha;
  }
}
