import type { JsonObject } from '../../route.ts';
import { signAt, type ValueType } from '../phrases/sentence.ts';
import type { FoundWords, WordFinder, WordFinders } from '../phrases/words.ts';
import { findOwnText } from './ownText.ts';

export interface EntityMatch {
  readonly entity: string;
  readonly value: string | JsonObject;
  readonly from: number;
  readonly words: string;
}

/** Values that phrases can contain, as in "my {exactTime}". */
const signs: Readonly<Record<string, ValueType>> = { DATE: 'day', DURATION: 'day', TIME: 'time', NUMBER: 'amount' };

/** The engine ignores the intent of a reply. */
export const replyIntent = 'Reply';

/** Finds entities in a request. Replaces their words with spaces, so that nothing is found twice. */
export class EntityFinder {
  readonly matches: EntityMatch[] = [];
  /** The rest of the request. */
  text: string;
  readonly isNew: boolean;
  readonly isChange: boolean;
  /** Whether the words describe records to find. They also do in "call the buyer in Tralee". */
  readonly isQuestion: boolean;
  /** Whether the words are a reply about a new record, without a command. */
  readonly isReply: boolean;
  readonly #ownText: readonly [start: number, end: number];
  #hasSigns = false;

  /** `intent` is undefined for most questions. */
  constructor(
    readonly query: string,
    readonly intent?: string,
  ) {
    this.text = query;
    this.isNew = intent === 'Create Sales Records';
    this.isChange = intent === 'Update Sales Records';
    this.isReply = intent === replyIntent;
    this.isQuestion = !this.isNew && !this.isChange && !this.isReply;
    this.#ownText = this.isNew ? findOwnText(query) : [query.length, query.length];
  }

  has(entity: string, value?: string): boolean {
    return this.matches.some((match) => match.entity === entity && (value === undefined || match.value === value));
  }

  /** Whether a position is in the text of a new record, as in "create a task to …". */
  isOwnText(position: number): boolean {
    return position >= this.#ownText[0] && position < this.#ownText[1];
  }

  isStartOfOwnText(position: number): boolean {
    return position === this.#ownText[0];
  }

  /** Finds an entity anywhere. `toValue` gets the words in lower case, and returns undefined if they mean another. */
  take(
    entity: string,
    find: WordFinder,
    toValue: (words: string, from: number) => string | JsonObject | undefined = (words) => words,
  ): void {
    for (const { from, words: found } of find(this.text)) {
      // Also contains the words inside that were found before.
      const words = this.query.slice(from, from + found.length);
      const value = /[\p{L}\p{N}]/u.test(found) ? toValue(words.toLowerCase(), from) : undefined;
      if (value === undefined) continue;
      this.matches.push({ entity, value, from, words });
      this.#replace(from, ' '.repeat(words.length));
      if (this.#hasSigns) this.#putSign(entity, from);
    }
  }

  /** Finds the words of a table, except in the text of a new record. With `isSingle`, stops after the first value. */
  takeWords(entity: string, table: WordFinders, isSingle = false): void {
    const hidden: FoundWords[] = [];
    for (const [value, find] of table) {
      if (isSingle && this.has(entity)) break;
      if (value === 'nothing') hidden.push(...this.#hide(find));
      else
        this.take(entity, find, (words, from) => {
          if (this.isOwnText(from)) return undefined;
          return value === 'words' ? words : value;
        });
    }
    for (const { from, words } of hidden) this.#replace(from, words);
  }

  /** Finds names, which keep their capitals. */
  takeNames(find: WordFinder, isName: (name: string, from: number) => boolean = () => true): void {
    this.take('VK_RecordName', find, (words, from) => {
      const name = this.query.slice(from, from + words.length);
      return isName(name, from) ? name : undefined;
    });
  }

  change(isChanged: (match: EntityMatch) => boolean, change: Partial<EntityMatch>): void {
    for (const [index, match] of this.matches.entries())
      if (isChanged(match)) this.matches[index] = { ...match, ...change };
  }

  /** Puts signs into the places of days, times and amounts, for phrases such as "my {exactTime}". */
  markValues(): void {
    this.#hasSigns = true;
    for (const { entity, from } of this.matches) this.#putSign(entity, from);
  }

  #putSign(entity: string, from: number): void {
    const type = signs[entity];
    if (type) this.#replace(from, signAt(type, 0));
  }

  #hide(find: WordFinder): readonly FoundWords[] {
    const hidden = find(this.text);
    for (const { from, words } of hidden) this.#replace(from, ' '.repeat(words.length));
    return hidden;
  }

  #replace(from: number, words: string): void {
    this.text = this.text.slice(0, from) + words + this.text.slice(from + words.length);
  }
}
