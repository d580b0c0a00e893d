import type { Matrix } from '../geom/matrix.ts';

type Motif = 'DiagonalLeft' | 'DiagonalRight' | 'Crosshatch' | 'Checker' | 'Triangle' | 'Diamond';

export type PatternName = `${'small' | 'large'}${Motif}`;

/** A pattern in one color, repeated on a background color. The background is transparent by default. */
export class PatternFill {
  readonly #pattern: string;
  readonly #color: string;
  readonly #backgroundColor: string;
  readonly #matrix: Matrix | undefined;

  /** Names come from the application's options, so any text is possible. An unknown name draws only the background. */
  constructor(pattern: PatternName | (string & {}), color: string, backgroundColor = 'transparent', matrix?: Matrix) {
    this.#pattern = pattern;
    this.#color = color;
    this.#backgroundColor = backgroundColor;
    this.#matrix = matrix;
  }

  getPattern(): string {
    return this.#pattern;
  }

  getColor(): string {
    return this.#color;
  }

  getBackgroundColor(): string {
    return this.#backgroundColor;
  }

  getMatrix(): Matrix | undefined {
    return this.#matrix;
  }

  equals(other: unknown): boolean {
    return (
      other instanceof PatternFill &&
      this.#pattern === other.#pattern &&
      this.#color === other.#color &&
      this.#backgroundColor === other.#backgroundColor &&
      (this.#matrix?.equals(other.#matrix) ?? !other.#matrix)
    );
  }
}
