/** A single color, written as in CSS. */
export class SolidFill {
  static readonly #invisible = new SolidFill('rgba(0,0,0,0)');

  readonly #color: string;
  readonly #alpha: number;

  constructor(color: string, alpha = 1) {
    this.#color = color;
    this.#alpha = alpha;
  }

  /** Returns a fill that can't be seen, but lets the shape receive pointer events. */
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
