import type { CardFields } from './cardFields.ts';

/** A card while it is read. What one step has recognised, the later ones leave alone. */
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
