import type { Matrix } from '../geom/matrix.ts';

type Motif = 'DiagonalLeft' | 'DiagonalRight' | 'Crosshatch' | 'Checker' | 'Triangle' | 'Diamond';

export type PatternName = `${'small' | 'large'}${Motif}`;

/** A motif in one colour, repeated over a ground in another one. The ground is transparent unless told otherwise. */
export class PatternFill {
  readonly #pattern: string;
  readonly #color: string;
  readonly #backgroundColor: string;
  readonly #matrix: Matrix | undefined;

  /** Names come from option trees, so that any text is possible: one that is no `PatternName` gives the ground alone. */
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
