/*
 * Translates the text of an SQL-like condition into a selector for stored records. The text is
 * first cut into tokens, which a recursive parser then reads from left to right without going
 * back. Errors inside the parser are thrown as SyntaxError and turned into undefined at the end,
 * so callers get either a complete selector or none.
 */
import type { Selector } from '../store/selectors.ts';

/**
 * The y flag makes a match start exactly where the last one ended, so unknown characters can't be
 * skipped. The lookahead after a number rejects text such as "7a" instead of splitting it.
 */
const tokenPattern =
  /\s*(?:(\(|\)|,|;)|(<=|>=|!=|<>|=|<|>)|'((?:[^']|'')*)'|"((?:[^"]|"")*)"|(-?\d+(?:\.\d+)?)(?![\w.])|([A-Za-z_][\w.]*))/y;

interface Token {
  readonly kind: 'mark' | 'value' | 'word';
  readonly value: string | number;
}

function tokenize(text: string): Token[] | undefined {
  const tokens: Token[] = [];
  // A copy has its own lastIndex, starting at 0, so a call that stopped halfway can't affect the
  // next one.
  const pattern = new RegExp(tokenPattern);
  // Spaces at the end are left out, because the pattern would look for another token after them
  // and fail.
  const end = text.trimEnd().length;
  while (pattern.lastIndex < end) {
    const match = pattern.exec(text);
    // No token fits here, as at "**" or at a quote that is never closed.
    if (!match) return undefined;
    const [, mark, comparison, single, double, number, word] = match;
    // Doubled quotes stand for one: 'Ann O''Hara' becomes Ann O'Hara. Empty quotes give an empty
    // text, which the check against undefined still accepts as a value.
    const quoted = single?.replaceAll("''", "'") ?? double?.replaceAll('""', '"');
    if (quoted !== undefined) tokens.push({ kind: 'value', value: quoted });
    else if (number !== undefined) tokens.push({ kind: 'value', value: Number(number) });
    else if (word !== undefined) tokens.push({ kind: 'word', value: word });
    else tokens.push({ kind: 'mark', value: mark ?? comparison ?? '' });
  }
  return tokens;
}

const comparisons: Readonly<Record<string, string>> = {
  '=': '$eq',
  '!=': '$ne',
  '<>': '$ne',
  '<': '$lt',
  '>': '$gt',
  '<=': '$lte',
  '>=': '$gte',
};

/**
 * Leaves "%" and "_" alone, so that toPattern can replace them afterwards: "k%(west)" becomes
 * ^k.*\(west\)$.
 */
const escaped = (text: string) => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');

/** Converts a LIKE pattern. "%" stands for any text, "_" for one character. */
const toPattern = (like: string) => new RegExp(`^${escaped(like).replaceAll('%', '.*').replaceAll('_', '.')}$`, 'is');

/**
 * Reads alternatives in readAny, which calls #readAll for conditions joined by AND, which calls
 * #readOne for a single comparison or a group in parentheses. This nesting gives AND its
 * precedence over OR. The position only moves forward, so an instance can be used for one pass.
 */
class Parser {
  #position = 0;

  constructor(readonly tokens: readonly Token[]) {}

  get isAtEnd(): boolean {
    return this.#position === this.tokens.length;
  }

  /** Returns whether the next token is one of these, and moves past it if so. */
  #accept(...texts: readonly string[]): boolean {
    const token = this.tokens[this.#position];
    // Quoted values are never taken for keywords or marks, so a name 'OR' stays a value. Keywords
    // match in any case.
    const isAccepted =
      token !== undefined && token.kind !== 'value' && texts.includes(String(token.value).toUpperCase());
    if (isAccepted) this.#position++;
    return isAccepted;
  }

  #require(text: string): void {
    if (!this.#accept(text)) throw new SyntaxError(`${text} is missing`);
  }

  #next(): Token {
    const token = this.tokens[this.#position++];
    if (!token) throw new SyntaxError('The condition ends too early');
    return token;
  }

  readAny(): Selector {
    const choices = [this.#readAll()];
    while (this.#accept('OR')) choices.push(this.#readAll());
    // A single choice is returned as it is, without a needless $or around it.
    return choices.length === 1 && choices[0] ? choices[0] : { $or: choices };
  }

  #readAll(): Selector {
    const conditions = [this.#readOne()];
    while (this.#accept('AND', ';')) conditions.push(this.#readOne());
    return conditions.length === 1 && conditions[0] ? conditions[0] : { $and: conditions };
  }

  #readOne(): Selector {
    if (this.#accept('(')) {
      const inner = this.readAny();
      this.#require(')');
      return inner;
    }
    const { kind, value: name } = this.#next();
    if (kind !== 'word') throw new SyntaxError('A field is missing');
    // Records keep their content under "value", so the field age is addressed as value.age.
    return { [`value.${name}`]: this.#readComparison() };
  }

  #readComparison(): Selector {
    if (this.#accept('IS')) {
      const isPresent = this.#accept('NOT');
      this.#require('NULL');
      // IS NOT NULL gives $exists true, IS NULL gives $exists false.
      return { $exists: isPresent };
    }
    const isNot = this.#accept('NOT');
    if (this.#accept('IN')) return { [isNot ? '$nin' : '$in']: this.#readList() };
    if (!isNot && this.#accept('LIKE')) return { $regex: toPattern(String(this.#next().value)) };
    // After NOT only IN is supported. Anything else, such as NOT LIKE, leaves the operator
    // undefined and makes the condition invalid.
    const operator = isNot ? undefined : comparisons[this.#next().value];
    if (!operator) throw new SyntaxError('A comparison is missing');
    return { [operator]: this.#next().value };
  }

  #readList(): (string | number)[] {
    this.#require('(');
    const values = [this.#next().value];
    while (this.#accept(',')) values.push(this.#next().value);
    this.#require(')');
    return values;
  }
}

/** Parses the condition of an SQL WHERE clause, for use with stored values. Undefined if it's invalid. */
export function parseCondition(text: string): Selector | undefined {
  const tokens = tokenize(text);
  if (!tokens) return undefined;
  try {
    const parser = new Parser(tokens);
    const selector = parser.readAny();
    // Remaining tokens make the condition invalid: in "age = 7 8" the parser stops before the 8.
    return parser.isAtEnd ? selector : undefined;
  } catch {
    return undefined;
  }
}
