import type { Reading, Slots } from './notation.ts';
import type { Names } from './values/names.ts';
import type { UserTime } from './values/userTime.ts';
import { joinWords, title, type Word } from './words.ts';

/** Circumstances on which the meaning of words depends. */
export interface Context {
  readonly names: Names;
  readonly time: UserTime;
}

/** A sentence while it's being read. */
export class Sentence {
  /** Position of the last word that was reached and didn't match. */
  lastFailure = 0;
  /** Position of another request in the user's own text, if there's one. */
  secondRequest: number | undefined;
  readonly #readings = new Map<string, readonly Reading[]>();

  constructor(
    readonly text: string,
    readonly words: readonly Word[],
    readonly context: Context,
    private readonly slots: Slots,
  ) {}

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
    // Words without a value can often be read in several ways, which all mean the same.
    const ends = new Set<number>();
    const readings = reader(this, at).filter(({ end, found }) => {
      const isNew = found.length > 0 || !ends.has(end);
      if (found.length === 0) ends.add(end);
      return isNew;
    });
    this.#readings.set(key, readings);
    return readings;
  }

  /** Returns the user's own words in a range. If they open a quotation or bracket, includes its end. */
  textOf(from: number, to: number): string {
    if (from >= to) return '';
    const end = this.words[to - 1]?.to ?? 0;
    const text = this.text.slice(this.words[from]?.from, end);
    const [closing = ''] = /["“(]/.test(text) ? (/^["”)]+/.exec(this.text.slice(end)) ?? []) : [];
    return text + closing;
  }

  /** Returns the words in a range as they're compared with names: "return gerards call". */
  wordsOf(from: number, to: number): string {
    return joinWords(this.words.slice(from, to));
  }

  /** Returns the punctuation before a word, except for the period in "Mr. Hanley". */
  #signsBefore(at: number): string {
    return this.text.slice(this.words[at - 1]?.to, this.words[at]?.from).replace(title, '');
  }

  /** Whether the word before is "Mr" or the like, which isn't in `words`. */
  followsTitle(at: number): boolean {
    return title.test(this.text.slice(0, this.words[at]?.from));
  }

  followsComma(at: number): boolean {
    return /[,;.!?]/.test(this.#signsBefore(at));
  }

  startsSentence(at: number): boolean {
    return /[.!?]\s/.test(this.#signsBefore(at));
  }

  /** Whether a new sentence begins after the first word: "Met Gerard. Mr Hanley wants a quote" has two names. */
  isInterrupted(from: number, to: number): boolean {
    return this.words.some((_, at) => at > from && at < to && this.startsSentence(at));
  }

  startsClause(at: number): boolean {
    return /^(?:and|then|also|but)$/.test(this.words[at]?.text ?? '') || this.followsComma(at);
  }
}
