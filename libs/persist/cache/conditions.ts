import type { Selector } from '../store/selectors.ts';

const tokens =
  /\s*(?:(\(|\)|,|;)|(<=|>=|!=|<>|=|<|>)|'((?:[^']|'')*)'|"((?:[^"]|"")*)"|(-?\d+(?:\.\d+)?)(?![\w.])|([A-Za-z_][\w.]*))/y;

interface Token {
  readonly kind: 'mark' | 'value' | 'word';
  readonly value: string | number;
}

function tokenize(text: string): Token[] | undefined {
  const found: Token[] = [];
  const pattern = new RegExp(tokens);
  const end = text.trimEnd().length;
  while (pattern.lastIndex < end) {
    const match = pattern.exec(text);
    if (!match) return undefined;
    const [, mark, comparison, single, double, number, word] = match;
    const quoted = single?.replaceAll("''", "'") ?? double?.replaceAll('""', '"');
    if (quoted !== undefined) found.push({ kind: 'value', value: quoted });
    else if (number !== undefined) found.push({ kind: 'value', value: Number(number) });
    else if (word !== undefined) found.push({ kind: 'word', value: word });
    else found.push({ kind: 'mark', value: mark ?? comparison ?? '' });
  }
  return found;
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

const escaped = (text: string) => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');

/** Converts a LIKE pattern. "%" stands for any text, "_" for one character. */
const toPattern = (like: string) => new RegExp(`^${escaped(like).replaceAll('%', '.*').replaceAll('_', '.')}$`, 'is');

class Parser {
  #place = 0;

  constructor(readonly tokens: readonly Token[]) {}

  get isAtEnd(): boolean {
    return this.#place === this.tokens.length;
  }

  /** Returns whether the next token is one of these, and moves past it if so. */
  #takes(...texts: readonly string[]): boolean {
    const token = this.tokens[this.#place];
    const isThis = token !== undefined && token.kind !== 'value' && texts.includes(String(token.value).toUpperCase());
    if (isThis) this.#place++;
    return isThis;
  }

  #expect(text: string): void {
    if (!this.#takes(text)) throw new SyntaxError(`${text} is missing`);
  }

  #next(): Token {
    const token = this.tokens[this.#place++];
    if (!token) throw new SyntaxError('The condition ends too early');
    return token;
  }

  readAny(): Selector {
    const choices = [this.#readAll()];
    while (this.#takes('OR')) choices.push(this.#readAll());
    return choices.length === 1 && choices[0] ? choices[0] : { $or: choices };
  }

  #readAll(): Selector {
    const conditions = [this.#readOne()];
    while (this.#takes('AND', ';')) conditions.push(this.#readOne());
    return conditions.length === 1 && conditions[0] ? conditions[0] : { $and: conditions };
  }

  #readOne(): Selector {
    if (this.#takes('(')) {
      const inner = this.readAny();
      this.#expect(')');
      return inner;
    }
    const { kind, value: name } = this.#next();
    if (kind !== 'word') throw new SyntaxError('A field is missing');
    return { [`value.${name}`]: this.#readComparison() };
  }

  #readComparison(): Selector {
    if (this.#takes('IS')) {
      const isPresent = this.#takes('NOT');
      this.#expect('NULL');
      return { $exists: isPresent };
    }
    const isNot = this.#takes('NOT');
    if (this.#takes('IN')) return { [isNot ? '$nin' : '$in']: this.#readList() };
    if (!isNot && this.#takes('LIKE')) return { $regex: toPattern(String(this.#next().value)) };
    const operator = isNot ? undefined : comparisons[this.#next().value];
    if (!operator) throw new SyntaxError('A comparison is missing');
    return { [operator]: this.#next().value };
  }

  #readList(): (string | number)[] {
    this.#expect('(');
    const values = [this.#next().value];
    while (this.#takes(',')) values.push(this.#next().value);
    this.#expect(')');
    return values;
  }
}

/** Parses the condition of an SQL WHERE clause, for use with stored values. Undefined if it's invalid. */
export function parseCondition(text: string): Selector | undefined {
  const found = tokenize(text);
  if (!found) return undefined;
  try {
    const parser = new Parser(found);
    const selector = parser.readAny();
    return parser.isAtEnd ? selector : undefined;
  } catch {
    return undefined;
  }
}
