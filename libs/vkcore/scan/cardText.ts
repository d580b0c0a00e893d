import type { CardFields } from './cardFields.ts';

/** The text of a card that is being read. Later steps ignore the lines that an earlier one has recognized. */
export class CardText {
  readonly fields: CardFields = new Map();
  readonly lines: readonly string[];
  readonly #used = new Set<string>();

  constructor(text: string) {
    this.lines = text.split('\n');
  }

  use(line: string): void {
    this.#used.add(line);
  }

  isUsed(line: string): boolean {
    return this.#used.has(line);
  }
}
