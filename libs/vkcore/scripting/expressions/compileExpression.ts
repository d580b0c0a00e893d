/*
 * Turns the text of an expression into a function that can be evaluated for many records. tokenize
 * splits the whole text first; readOperand and readBinary then walk through the tokens with a
 * shared position and build nested closures. Syntax errors appear while compiling, before any
 * attribute is read. Attribute values come only through the `read` function that is passed at
 * evaluation, so a compiled expression holds no data of a record and can be cached.
 */
import { calculateDateReplacement } from '../../util/dates.ts';
import { type Operator, operations, precedence } from './operators.ts';

/** Evaluates an expression. `read` returns the value of an attribute. */
export type Evaluator = (read: (attribute: string) => unknown) => unknown;

/**
 * The sticky flag makes each match start exactly where the last one ended, so unknown characters
 * can't be skipped. Numbers come before words, since \w would match digits too. A single "="
 * matches nothing and is rejected.
 */
const tokenPattern =
  /\s*(?:(?<number>\d+(?:\.\d+)?)|@(?<attribute>[\w$]+)|(?<date>\[\$[^\]]*\])|"(?<double>[^"]*)"|'(?<single>[^']*)'|(?<sign>&&|\|\||[=!]==?|[<>]=?|[-!()])|(?<word>\w+))/y;

const literals = new Map<string, unknown>([
  ['true', true],
  ['false', false],
  ['null', null],
]);

/**
 * Signs such as "!" and "(" are tokens but have no precedence, so they end a chain of operands.
 */
const isOperator = (text: string | undefined): text is Operator =>
  text !== undefined && Object.hasOwn(precedence, text);

/** Compiles an expression such as "@DueDate && @DueDate < [$sysdate]". Throws a `SyntaxError` if it's invalid. */
export function compileExpression(text: string): Evaluator {
  const tokens = tokenize(text);
  let position = 0;

  const fail = (): never => {
    throw new SyntaxError(`Unexpected ${tokens[position]?.[0]?.trim() ?? 'end'} in the expression "${text}"`);
  };

  const skipSign = (sign: string): boolean => {
    const isNext = tokens[position]?.groups?.sign === sign;
    if (isNext) position++;
    return isNext;
  };

  const readOperand = (): Evaluator => {
    if (skipSign('!')) return negate(readOperand());
    // A leading minus takes just the next operand: "-2 - 3" becomes (0 - 2) - 3, which is -5.
    if (skipSign('-')) return subtract(() => 0, readOperand());
    if (skipSign('(')) {
      const inner = readBinary(0);
      return skipSign(')') ? inner : fail();
    }
    const { number, attribute, date, double, single, word } = tokens[position]?.groups ?? {};
    const quoted = double ?? single;
    // Dates are checked now but calculated again at each evaluation, so a cached expression
    // follows the clock.
    let evaluator: Evaluator;
    if (number !== undefined) evaluator = () => Number(number);
    else if (quoted !== undefined) evaluator = () => quoted;
    else if (attribute !== undefined) evaluator = (read) => read(attribute);
    else if (date !== undefined && calculateDateReplacement(date)) evaluator = () => calculateDateReplacement(date);
    else if (word !== undefined && literals.has(word)) evaluator = () => literals.get(word);
    else return fail();
    position++;
    return evaluator;
  };

  /** Reads operands that are joined by operators with a higher precedence than the given one. */
  const readBinary = (outerPrecedence: number): Evaluator => {
    let left = readOperand();
    for (;;) {
      const sign = tokens[position]?.groups?.sign;
      // Stopping at equal precedence groups from the left. In "10 - 3 - 2" the inner call reads 3
      // and returns at the second minus, which gives 7 - 2 = 5 and not 10 - 1 = 9.
      if (!isOperator(sign) || precedence[sign] <= outerPrecedence) return left;
      position++;
      left = combine(sign, left, readBinary(precedence[sign]));
    }
  };

  const evaluator = readBinary(0);
  // Leftover tokens, as in "1 2", are an error and not ignored.
  return position === tokens.length ? evaluator : fail();
}

function tokenize(text: string): readonly RegExpExecArray[] {
  const tokens: RegExpExecArray[] = [];
  // Trailing spaces are left out, because the pattern needs a token after any space.
  const end = text.trimEnd().length;
  tokenPattern.lastIndex = 0;
  while (tokenPattern.lastIndex < end) {
    // Kept for the error message, since a failed match sets lastIndex back to 0.
    const position = tokenPattern.lastIndex;
    const match = tokenPattern.exec(text);
    if (!match)
      throw new SyntaxError(`Unexpected ${text.slice(position).trim().charAt(0)} in the expression "${text}"`);
    tokens.push(match);
  }
  return tokens;
}

const negate =
  (inner: Evaluator): Evaluator =>
  (read) =>
    !inner(read);

const subtract = (left: Evaluator, right: Evaluator) => combine('-', left, right);

function combine(operator: Operator, left: Evaluator, right: Evaluator): Evaluator {
  // Returns the value of an operand, not always a boolean: null && x gives null. The right side is
  // read only if needed.
  if (operator === '&&') return (read) => left(read) && right(read);
  if (operator === '||') return (read) => left(read) || right(read);
  const operation = operations[operator];
  return (read) => operation(left(read), right(read));
}
