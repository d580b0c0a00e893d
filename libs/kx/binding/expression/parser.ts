/*
 * Turns the text of an expression into a syntax tree by recursive descent. The text is first split
 * into tokens as a whole, then one parser instance reads them from left to right through a single
 * position that its methods share and that never moves back. Control descends from the conditional
 * operator through the binary operators to unary ones, and from there to a primary value with the
 * member accesses and calls behind it. A failure in either stage reaches the caller as a
 * `SyntaxError` that quotes the whole text.
 */
import { type BinaryOperator, binaryOperators, type Expression, type PropertyExpression } from './syntax.ts';
import { type Token, tokensOf } from './tokens.ts';

/**
 * Look these up with `has`, because `get` returns undefined for the constant `undefined` as well
 * as for ordinary names. Names after a dot don't come here, so `a.true` is a plain member access.
 */
const constants = new Map<string, unknown>([
  ['true', true],
  ['false', false],
  ['null', null],
  ['undefined', undefined],
]);

const unaryOperators = ['!', '-', '+', 'typeof'] as const;

/**
 * Names get here too, not just signs. `Object.hasOwn` keeps a name such as `toString` from
 * matching an inherited member of the table.
 */
const isBinaryOperator = (text: string): text is BinaryOperator => Object.hasOwn(binaryOperators, text);

/** Parses an expression. Throws a `SyntaxError` if it is invalid. */
export function parseExpression(text: string): Expression {
  try {
    return new Parser(tokensOf(text)).parse();
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error);
    throw new SyntaxError(`${reason} in expression "${text}"`, { cause: error });
  }
}

class Parser {
  #position = 0;

  constructor(private readonly tokens: readonly Token[]) {}

  parse(): Expression {
    const expression = this.#expression();
    // Without this check, `a b` would be accepted as `a`, because parsing simply stops at the
    // first token that can't continue the expression.
    if (this.#token.kind !== 'end') this.#fail();
    return expression;
  }

  get #token(): Token {
    // The `end` token has no text, so `#takeIf` can't step past it.
    return this.tokens[this.#position] ?? { kind: 'end' };
  }

  /** Text of the next token. Undefined if the token is a value. */
  get #text(): string | undefined {
    const token = this.#token;
    return token.kind === 'sign' || token.kind === 'name' ? token.text : undefined;
  }

  #takeIf(text: string): boolean {
    if (this.#text !== text) return false;
    this.#position++;
    return true;
  }

  #require(text: string): void {
    if (!this.#takeIf(text)) this.#fail();
  }

  #fail(): never {
    const token = this.#token;
    throw new Error(
      token.kind === 'end' ? 'Unexpected end' : `Unexpected "${'text' in token ? token.text : token.value}"`,
    );
  }

  #expression(): Expression {
    const test = this.#binary(0);
    if (!this.#takeIf('?')) return test;
    const whenTrue = this.#expression();
    this.#require(':');
    // Both branches are full expressions, so `a ? b : c ? d : e` groups as `a ? b : (c ? d : e)`.
    return { kind: 'condition', test, whenTrue, whenFalse: this.#expression() };
  }

  /**
   * Takes only operators that bind more tightly than `outerPrecedence`. In `a - b - c`, the inner
   * call gets 5, meets the second `-` with 5 and returns `b`, so the loop builds `(a - b) - c`. In
   * `a + b * c`, 6 exceeds 5, so the inner call takes `b * c` as the right side.
   */
  #binary(outerPrecedence: number): Expression {
    let left = this.#unary();
    for (;;) {
      const operator = this.#text;
      if (!operator || !isBinaryOperator(operator)) return left;
      const precedence = binaryOperators[operator];
      if (precedence <= outerPrecedence) return left;
      this.#position++;
      left = { kind: 'binary', operator, left, right: this.#binary(precedence) };
    }
  }

  #unary(): Expression {
    // `find` stops at the first match, so exactly one operator is consumed, and the recursion
    // handles the next, as in `!!a`.
    const operator = unaryOperators.find((text) => this.#takeIf(text));
    return operator ? { kind: 'unary', operator, operand: this.#unary() } : this.#chain(this.#primary());
  }

  /** Parses member accesses and calls. If one of them is optional, all that follow are too. */
  #chain(start: Expression): Expression {
    let expression = start;
    let isOptional = false;
    for (;;) {
      // Taken before the brackets are checked, so that `a?.[0]` and `a?.(0)` work. If no bracket
      // follows, a name has to.
      const startsOptional = this.#takeIf('?.');
      isOptional ||= startsOptional;
      if (this.#takeIf('[')) {
        const key = this.#expression();
        this.#require(']');
        expression = { kind: 'member', object: expression, key, isOptional };
      } else if (this.#takeIf('(')) {
        expression = { kind: 'call', callee: expression, parameters: this.#list(')'), isOptional };
      } else if (startsOptional || this.#takeIf('.')) {
        expression = { kind: 'member', object: expression, key: { kind: 'literal', value: this.#name() }, isOptional };
      } else {
        return expression;
      }
    }
  }

  #primary(): Expression {
    const token = this.#token;
    if (token.kind === 'value') {
      this.#position++;
      return { kind: 'literal', value: token.value };
    }
    if (token.kind === 'name') {
      this.#position++;
      return constants.has(token.text)
        ? { kind: 'literal', value: constants.get(token.text) }
        : { kind: 'name', name: token.text };
    }
    if (this.#takeIf('(')) {
      const inner = this.#expression();
      this.#require(')');
      return inner;
    }
    if (this.#takeIf('[')) return { kind: 'array', items: this.#list(']') };
    if (this.#takeIf('{')) return { kind: 'object', properties: this.#properties() };
    return this.#fail();
  }

  #name(): string {
    const token = this.#token;
    if (token.kind !== 'name') return this.#fail();
    this.#position++;
    return token.text;
  }

  #list(end: string): readonly Expression[] {
    const items: Expression[] = [];
    while (!this.#takeIf(end)) {
      if (items.length > 0) this.#require(',');
      // Allows a comma after the last item. A lone comma still fails, because the first item has
      // to be an expression.
      if (items.length > 0 && this.#takeIf(end)) break;
      items.push(this.#expression());
    }
    return items;
  }

  #properties(): readonly PropertyExpression[] {
    const properties: PropertyExpression[] = [];
    while (!this.#takeIf('}')) {
      if (properties.length > 0) this.#require(',');
      if (properties.length > 0 && this.#takeIf('}')) break;
      const token = this.#token;
      // `#name` moves past its token but reading a value doesn't, hence the separate step below.
      const key = token.kind === 'value' ? String(token.value) : this.#name();
      if (token.kind === 'value') this.#position++;
      // The position is already behind the key here. In `{a, b: 1}`, a comma follows `a`, so it
      // means `a: a`, while string and number keys need a colon.
      const isShort = token.kind === 'name' && this.#text !== ':';
      if (!isShort) this.#require(':');
      properties.push({ key, value: isShort ? { kind: 'name', name: key } : this.#expression() });
    }
    return properties;
  }
}
