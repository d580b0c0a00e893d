/*
 * Turns the text of a filter into a predicate that can be called for one record after another.
 * toTokens cuts up the whole text first. A Parser then walks the tokens by recursive descent: its
 * methods move one shared position forward and return closures, which are nested into the final
 * condition. Text that can't be read therefore throws a Refusal with status 400 during parsing,
 * before a record is looked at.
 */
import { memberOf } from '../memberOf.ts';
import { type Json, type JsonObject, Refusal } from '../route.ts';
import { foldText } from '../toPlainMarks.ts';
import { compare } from './compare.ts';

/**
 * Whether a text matches a pattern in which "%" stands for any text and "_" for one character. Backtracks only to the
 * last "%", so that no pattern takes long.
 */
function isLike(text: string, pattern: string): boolean {
  // Spreading splits by code points, so "_" also stands for a character that takes two UTF-16
  // units.
  const [characters, patternCharacters] = [[...text], [...pattern]];
  let at = 0;
  let next = 0;
  let retry: { readonly next: number; readonly at: number } | undefined;
  while (at < characters.length) {
    if (patternCharacters[next] === '%') {
      next++;
      // Tries "%" as an empty text first, and remembers where the rest of the pattern began to be
      // matched.
      retry = { next, at };
    } else if (patternCharacters[next] === '_' || patternCharacters[next] === characters[at]) {
      next++;
      at++;
    } else if (retry) {
      // Lets the last "%" take one more character and matches the rest again from there.
      retry = { next: retry.next, at: retry.at + 1 };
      ({ next, at } = retry);
    } else {
      return false;
    }
  }
  // The text is used up, so what is left of the pattern must match nothing: "ab" fits "ab%", but
  // not "abc".
  return patternCharacters.slice(next).every((character) => character === '%');
}

export type Condition = (record: JsonObject) => boolean;

type Literal = string | number;

/**
 * Two-character signs stand before single ones, or ">=" would be read as ">" and "=". The
 * lookahead refuses "12a" and "1.5.2" instead of cutting them into several tokens.
 */
const tokenPattern = /\s*(?:'((?:[^']|'')*)'|(-?\d+(?:\.\d+)?)(?![\w.])|([A-Za-z_]\w*)|(!=|<>|>=|<=|[=<>(),]))/y;

type Token =
  { readonly kind: 'literal'; readonly value: Literal } | { readonly kind: 'word' | 'sign'; readonly value: string };

const refuse = (text: string) => new Refusal(400, `The query cannot be read: ${text}`);

function toTokens(text: string): readonly Token[] {
  const tokens: Token[] = [];
  // The sticky pattern is shared by all calls and keeps its position from the previous text.
  tokenPattern.lastIndex = 0;
  // The pattern skips white space before a token but not after it, so trailing blanks would be
  // refused.
  const end = text.trimEnd().length;
  while (tokenPattern.lastIndex < end) {
    // Kept for the error message, because a failed match sets lastIndex back to 0.
    const at = tokenPattern.lastIndex;
    const [all, quoted, number, word, sign] = tokenPattern.exec(text) ?? [];
    if (all === undefined) throw refuse(text.slice(at));
    if (quoted !== undefined) tokens.push({ kind: 'literal', value: quoted.replaceAll("''", "'") });
    else if (number !== undefined) tokens.push({ kind: 'literal', value: Number(number) });
    else if (word !== undefined) tokens.push({ kind: 'word', value: word });
    else tokens.push({ kind: 'sign', value: sign ?? '' });
  }
  return tokens;
}

/**
 * Each function gets the result of `compare`. That is NaN if a number meets a text that isn't one,
 * and then only "!=" and "<>" are met.
 */
const comparisons: Readonly<Record<string, (order: number) => boolean>> = {
  '=': (order) => order === 0,
  '!=': (order) => order !== 0,
  '<>': (order) => order !== 0,
  '>': (order) => order > 0,
  '<': (order) => order < 0,
  '>=': (order) => order >= 0,
  '<=': (order) => order <= 0,
};

/** Functions that can be applied to an attribute, as in "lower(Name)='acme'". */
const textFunctions: Readonly<Record<string, (text: string) => string>> = {
  lower: (text) => text.toLowerCase(),
  upper: (text) => text.toUpperCase(),
};

/** Reads the value that a condition is about. */
type ValueReader = (record: JsonObject) => Json;

/** Missing values meet no condition but "IS NULL". */
const onValue =
  (getValue: ValueReader, isMet: (value: NonNullable<Json>) => boolean): Condition =>
  (record) => {
    const value = getValue(record);
    // Without this check, a null Amount would meet "Amount=0", because Number(null) is 0.
    return value !== null && isMet(value);
  };

class Parser {
  readonly #tokens: readonly Token[];
  #position = 0;

  constructor(text: string) {
    this.#tokens = toTokens(text);
  }

  parse(): Condition {
    const condition = this.#parseOr();
    // Refuses leftover tokens, such as the bracket in "Id=1)".
    if (this.#position < this.#tokens.length) throw this.#createError();
    return condition;
  }

  #parseOr(): Condition {
    // "or" is read outside "and", so that "and" binds tighter: "A=1 or B=2 and C=3" means "A=1 or
    // (B=2 and C=3)".
    const parts = [this.#parseAnd()];
    while (this.#skip('or')) parts.push(this.#parseAnd());
    return (record) => parts.some((isMet) => isMet(record));
  }

  #parseAnd(): Condition {
    const parts = [this.#parseGroupOrComparison()];
    while (this.#skip('and')) parts.push(this.#parseGroupOrComparison());
    return (record) => parts.every((isMet) => isMet(record));
  }

  #parseGroupOrComparison(): Condition {
    if (this.#skip('(')) {
      const condition = this.#parseOr();
      this.#require(')');
      return condition;
    }
    return this.#parseComparison(this.#parseAttribute());
  }

  #parseAttribute(): ValueReader {
    const name = this.#readName();
    const attributeOf =
      (attribute: string): ValueReader =>
      (record) =>
        memberOf(record, attribute) ?? null;
    if (!this.#skip('(')) return attributeOf(name);
    const convert = memberOf(textFunctions, name.toLowerCase());
    if (!convert) throw this.#createError();
    const getValue = attributeOf(this.#readName());
    this.#require(')');
    return (record) => {
      const value = getValue(record);
      // Null stays null, so that "lower(Name) IS NULL" works and no text "null" is compared.
      return value === null ? null : convert(String(value));
    };
  }

  #readName(): string {
    const name = this.#tokens[this.#position++];
    if (name?.kind !== 'word') throw this.#createError();
    return name.value;
  }

  #parseComparison(getValue: ValueReader): Condition {
    if (this.#skip('is')) {
      const isNegated = this.#skip('not');
      this.#require('null');
      // Doesn't use onValue, which would reject the very records that "IS NULL" looks for.
      return (record) => (getValue(record) === null) !== isNegated;
    }
    if (this.#skip('like')) {
      const convert = this.#skip('binary') ? (text: string) => text : foldText;
      // The pattern is converted once, in the same way as the values, so that both sides stay
      // comparable.
      const pattern = convert(String(this.#readLiteral()));
      return onValue(getValue, (value) => isLike(convert(String(value)), pattern));
    }
    if (this.#skip('between')) {
      const from = this.#readLiteral();
      // Takes the "and" of the range here, before #parseAnd could read it as the start of another
      // condition. Both limits belong to the range.
      this.#require('and');
      const to = this.#readLiteral();
      return onValue(getValue, (value) => compare(value, from) >= 0 && compare(value, to) <= 0);
    }
    if (this.#skip('in')) {
      const allowedValues = this.#readLiterals();
      return onValue(getValue, (value) => allowedValues.some((literal) => compare(value, literal) === 0));
    }
    const isMet = memberOf(comparisons, String(this.#tokens[this.#position++]?.value));
    if (!isMet) throw this.#createError();
    const expected = this.#readLiteral();
    return onValue(getValue, (value) => isMet(compare(value, expected)));
  }

  #readLiterals(): readonly Literal[] {
    this.#require('(');
    const literals = [this.#readLiteral()];
    while (this.#skip(',')) literals.push(this.#readLiteral());
    this.#require(')');
    return literals;
  }

  #readLiteral(): Literal {
    const next = this.#tokens[this.#position++];
    // Becomes a text because `compare` turns a boolean into text too, so IsClosed=true and
    // IsClosed='true' find the same records. Other bare words are refused.
    if (next?.kind === 'word' && /^(?:true|false)$/i.test(next.value)) return next.value.toLowerCase();
    if (next?.kind !== 'literal') throw this.#createError();
    return next.value;
  }

  #skip(word: string): boolean {
    const next = this.#tokens[this.#position];
    // Literals never count as keywords, so a quoted 'and' stays a value. The given word must be in
    // lower case. Without a match, the position doesn't move.
    if (next === undefined || next.kind === 'literal' || next.value.toLowerCase() !== word) return false;
    this.#position++;
    return true;
  }

  #require(word: string): void {
    if (!this.#skip(word)) throw refuse(`"${word}" is missing`);
  }

  #createError(): Refusal {
    // The methods that read a name, literal or comparison sign advance before they refuse it, so
    // the token in question is the previous one.
    return refuse(`"${this.#tokens[this.#position - 1]?.value ?? ''}" has no meaning there`);
  }
}

/** Reads conditions such as "Name LIKE 'Ac%' and (Status='OPEN' or Amount>=100)". */
export const parseCondition = (text: string): Condition => new Parser(text).parse();
