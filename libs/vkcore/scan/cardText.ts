import type { CardFields } from './cardFields.ts';

/** The text of a card that is being read. Later steps ignore the lines that an earlier one has recognized. */
export class CardText {
  readonly fields: CardFields = new Map();
  readonly lines: readonly string[];
  readonly #recognizedLines = new Set<string>();

  constructor(text: string) {
    this.lines = text.split('\n');
  }

  /** Excludes the line from later steps. */
  markRecognized(line: string): void {
    this.#recognizedLines.add(line);
  }

  isRecognized(line: string): boolean {
    return this.#recognizedLines.has(line);
  }
}
