import { type BinaryOperator, binaryOperators, type Expression, type PropertyExpression } from './syntax.ts';
import { type Token, tokensOf } from './tokens.ts';

const constants = new Map<string, unknown>([
  ['true', true],
  ['false', false],
  ['null', null],
  ['undefined', undefined],
]);

const unaryOperators = ['!', '-', '+', 'typeof'] as const;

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
    if (this.#token.kind !== 'end') this.#fail();
    return expression;
  }

  get #token(): Token {
    return this.tokens[this.#position] ?? { kind: 'end' };
  }

  /** Text of the next token. Undefined if the token is a value. */
  get #text(): string | undefined {
    const token = this.#token;
    return token.kind === 'sign' || token.kind === 'name' ? token.text : undefined;
  }

  #take(text: string): boolean {
    if (this.#text !== text) return false;
    this.#position++;
    return true;
  }

  #expect(text: string): void {
    if (!this.#take(text)) this.#fail();
  }

  #fail(): never {
    const token = this.#token;
    throw new Error(
      token.kind === 'end' ? 'Unexpected end' : `Unexpected "${'text' in token ? token.text : token.value}"`,
    );
  }

  #expression(): Expression {
    const test = this.#binary(0);
    if (!this.#take('?')) return test;
    const whenTrue = this.#expression();
    this.#expect(':');
    return { kind: 'condition', test, whenTrue, whenFalse: this.#expression() };
  }

  #binary(outerStrength: number): Expression {
    let left = this.#unary();
    for (;;) {
      const operator = this.#text;
      if (!operator || !isBinaryOperator(operator)) return left;
      const strength = binaryOperators[operator];
      if (strength <= outerStrength) return left;
      this.#position++;
      left = { kind: 'binary', operator, left, right: this.#binary(strength) };
    }
  }

  #unary(): Expression {
    const operator = unaryOperators.find((text) => this.#take(text));
    return operator ? { kind: 'unary', operator, operand: this.#unary() } : this.#chain(this.#primary());
  }

  /** Parses member accesses and calls. If one of them is optional, all that follow are too. */
  #chain(start: Expression): Expression {
    let expression = start;
    let isOptional = false;
    for (;;) {
      const startsOptional = this.#take('?.');
      isOptional ||= startsOptional;
      if (this.#take('[')) {
        const key = this.#expression();
        this.#expect(']');
        expression = { kind: 'member', object: expression, key, isOptional };
      } else if (this.#take('(')) {
        expression = { kind: 'call', callee: expression, parameters: this.#list(')'), isOptional };
      } else if (startsOptional || this.#take('.')) {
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
    if (this.#take('(')) {
      const inner = this.#expression();
      this.#expect(')');
      return inner;
    }
    if (this.#take('[')) return { kind: 'array', items: this.#list(']') };
    if (this.#take('{')) return { kind: 'object', properties: this.#properties() };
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
    while (!this.#take(end)) {
      if (items.length > 0) this.#expect(',');
      if (items.length > 0 && this.#take(end)) break;
      items.push(this.#expression());
    }
    return items;
  }

  #properties(): readonly PropertyExpression[] {
    const properties: PropertyExpression[] = [];
    while (!this.#take('}')) {
      if (properties.length > 0) this.#expect(',');
      if (properties.length > 0 && this.#take('}')) break;
      const token = this.#token;
      const key = token.kind === 'value' ? String(token.value) : this.#name();
      if (token.kind === 'value') this.#position++;
      const isShort = token.kind === 'name' && this.#text !== ':';
      if (!isShort) this.#expect(':');
      properties.push({ key, value: isShort ? { kind: 'name', name: key } : this.#expression() });
    }
    return properties;
  }
}
