import { memberOf } from '../memberOf.ts';
import { type JsonObject, Refusal } from '../route.ts';
import { compare } from './compare.ts';

/**
 * Whether a text matches a pattern in which "%" stands for any text and "_" for one character. Ignores case. Backtracks
 * only to the last "%", so that no pattern takes long.
 */
function isLike(text: string, pattern: string): boolean {
  const [given, wanted] = [[...text.toLowerCase()], [...pattern.toLowerCase()]];
  let at = 0;
  let next = 0;
  let retry: { readonly next: number; readonly at: number } | undefined;
  while (at < given.length) {
    if (wanted[next] === '%') {
      next++;
      retry = { next, at };
    } else if (wanted[next] === '_' || wanted[next] === given[at]) {
      next++;
      at++;
    } else if (retry) {
      retry = { next: retry.next, at: retry.at + 1 };
      ({ next, at } = retry);
    } else {
      return false;
    }
  }
  return wanted.slice(next).every((character) => character === '%');
}

export type Condition = (record: JsonObject) => boolean;

type Literal = string | number;

const token = /\s*(?:'((?:[^']|'')*)'|(-?\d+(?:\.\d+)?)(?![\w.])|([A-Za-z_]\w*)|(!=|<>|>=|<=|[=<>(),]))/y;

type Token =
  { readonly kind: 'literal'; readonly value: Literal } | { readonly kind: 'word' | 'sign'; readonly value: string };

const refuse = (text: string) => new Refusal(400, `The query cannot be read: ${text}`);

function toTokens(text: string): readonly Token[] {
  const tokens: Token[] = [];
  token.lastIndex = 0;
  const end = text.trimEnd().length;
  while (token.lastIndex < end) {
    const at = token.lastIndex;
    const [all, quoted, number, word, sign] = token.exec(text) ?? [];
    if (all === undefined) throw refuse(text.slice(at));
    if (quoted !== undefined) tokens.push({ kind: 'literal', value: quoted.replaceAll("''", "'") });
    else if (number !== undefined) tokens.push({ kind: 'literal', value: Number(number) });
    else if (word !== undefined) tokens.push({ kind: 'word', value: word });
    else tokens.push({ kind: 'sign', value: sign ?? '' });
  }
  return tokens;
}

const comparisons: Readonly<Record<string, (order: number) => boolean>> = {
  '=': (order) => order === 0,
  '!=': (order) => order !== 0,
  '<>': (order) => order !== 0,
  '>': (order) => order > 0,
  '<': (order) => order < 0,
  '>=': (order) => order >= 0,
  '<=': (order) => order <= 0,
};

/** Missing values meet no condition but "IS NULL". */
const onValue =
  (name: string, isMet: (value: NonNullable<JsonObject[string]>) => boolean): Condition =>
  (record) => {
    const value = memberOf(record, name) ?? null;
    return value !== null && isMet(value);
  };

class Parser {
  readonly #tokens: readonly Token[];
  #at = 0;

  constructor(text: string) {
    this.#tokens = toTokens(text);
  }

  parse(): Condition {
    const condition = this.#either();
    if (this.#at < this.#tokens.length) throw this.#unexpected();
    return condition;
  }

  #either(): Condition {
    const parts = [this.#both()];
    while (this.#skip('or')) parts.push(this.#both());
    return (record) => parts.some((isMet) => isMet(record));
  }

  #both(): Condition {
    const parts = [this.#single()];
    while (this.#skip('and')) parts.push(this.#single());
    return (record) => parts.every((isMet) => isMet(record));
  }

  #single(): Condition {
    if (this.#skip('(')) {
      const condition = this.#either();
      this.#expect(')');
      return condition;
    }
    const name = this.#tokens[this.#at++];
    if (name?.kind !== 'word') throw this.#unexpected();
    return this.#about(name.value);
  }

  #about(name: string): Condition {
    if (this.#skip('is')) {
      const isWanted = this.#skip('not');
      this.#expect('null');
      return (record) => ((memberOf(record, name) ?? null) === null) !== isWanted;
    }
    if (this.#skip('like')) {
      const pattern = String(this.#literal());
      return onValue(name, (value) => isLike(String(value), pattern));
    }
    if (this.#skip('between')) {
      const from = this.#literal();
      this.#expect('and');
      const to = this.#literal();
      return onValue(name, (value) => compare(value, from) >= 0 && compare(value, to) <= 0);
    }
    if (this.#skip('in')) {
      const wanted = this.#literals();
      return onValue(name, (value) => wanted.some((literal) => compare(value, literal) === 0));
    }
    const isMet = memberOf(comparisons, String(this.#tokens[this.#at++]?.value));
    if (!isMet) throw this.#unexpected();
    const wanted = this.#literal();
    return onValue(name, (value) => isMet(compare(value, wanted)));
  }

  #literals(): readonly Literal[] {
    this.#expect('(');
    const literals = [this.#literal()];
    while (this.#skip(',')) literals.push(this.#literal());
    this.#expect(')');
    return literals;
  }

  #literal(): Literal {
    const next = this.#tokens[this.#at++];
    if (next?.kind !== 'literal') throw this.#unexpected();
    return next.value;
  }

  #skip(word: string): boolean {
    const next = this.#tokens[this.#at];
    if (next === undefined || next.kind === 'literal' || next.value.toLowerCase() !== word) return false;
    this.#at++;
    return true;
  }

  #expect(word: string): void {
    if (!this.#skip(word)) throw refuse(`"${word}" is missing`);
  }

  #unexpected(): Refusal {
    return refuse(`"${this.#tokens[this.#at - 1]?.value ?? ''}" has no meaning there`);
  }
}

/** Reads conditions such as "Name LIKE 'Ac%' and (Status='OPEN' or Amount>=100)". */
export const parseCondition = (text: string): Condition => new Parser(text).parse();
