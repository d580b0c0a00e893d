import type { Reading, Slots } from './notation.ts';
import type { Names } from './values/names.ts';
import { toWords, type Word } from './words.ts';

/** A sentence while it's being read. */
export class Sentence {
  readonly words: readonly Word[];
  /** Position of the last word that was reached and didn't match. */
  lastFailure = 0;
  #secondRequest: number | undefined;
  readonly #readings = new Map<string, readonly Reading[]>();

  constructor(
    readonly text: string,
    readonly names: Names,
    private readonly slots: Slots,
    words = toWords(text),
  ) {
    this.words = words;
  }

  /** Position of another request in the user's own text, if there's one. */
  get secondRequest(): number | undefined {
    return this.#secondRequest;
  }

  refuse(at: number): void {
    this.#secondRequest = at;
  }

  noteFailure(at: number): void {
    this.lastFailure = Math.max(this.lastFailure, at);
  }

  /** Reads each slot only once at a position, however many phrases contain it. */
  read(slot: string, at: number): readonly Reading[] {
    const key = `${slot} ${at}`;
    const known = this.#readings.get(key);
    if (known) return known;
    const reader = this.slots[slot];
    if (!reader) throw new Error(`Unknown slot: ${slot}`);
    const readings = reader(this, at);
    this.#readings.set(key, readings);
    return readings;
  }

  /** Returns the user's own words in a range. */
  textOf(from: number, to: number): string {
    const [first, last] = [this.words[from], this.words[to - 1]];
    return first && last ? this.text.slice(first.from, last.to) : '';
  }
}
