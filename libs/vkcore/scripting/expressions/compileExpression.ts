import { calculateDateReplacement } from '../../util/dates.ts';
import { type Operator, operations, precedence } from './operators.ts';

/** Evaluates an expression. `read` returns the value of an attribute. */
export type Evaluator = (read: (attribute: string) => unknown) => unknown;

const token =
  /\s*(?:(?<number>\d+(?:\.\d+)?)|@(?<attribute>[\w$]+)|(?<date>\[\$[^\]]*\])|"(?<double>[^"]*)"|'(?<single>[^']*)'|(?<sign>&&|\|\||[=!]==?|[<>]=?|[-!()])|(?<word>\w+))/y;

const words = new Map<string, unknown>([
  ['true', true],
  ['false', false],
  ['null', null],
]);

const isOperator = (text: string | undefined): text is Operator =>
  text !== undefined && Object.hasOwn(precedence, text);

/** Compiles an expression such as "@DueDate && @DueDate < [$sysdate]". Throws a `SyntaxError` if it's invalid. */
export function compileExpression(text: string): Evaluator {
  const tokens = tokensOf(text);
  let position = 0;

  const fail = (): never => {
    throw new SyntaxError(`Unexpected ${tokens[position]?.[0]?.trim() ?? 'end'} in the expression "${text}"`);
  };

  const take = (sign: string): boolean => {
    const isNext = tokens[position]?.groups?.sign === sign;
    if (isNext) position++;
    return isNext;
  };

  const operand = (): Evaluator => {
    if (take('!')) return negated(operand());
    if (take('-')) return minus(() => 0, operand());
    if (take('(')) {
      const inner = binary(0);
      return take(')') ? inner : fail();
    }
    const { number, attribute, date, double, single, word } = tokens[position]?.groups ?? {};
    const quoted = double ?? single;
    let found: Evaluator;
    if (number !== undefined) found = () => Number(number);
    else if (quoted !== undefined) found = () => quoted;
    else if (attribute !== undefined) found = (read) => read(attribute);
    else if (date !== undefined && calculateDateReplacement(date)) found = () => calculateDateReplacement(date);
    else if (word !== undefined && words.has(word)) found = () => words.get(word);
    else return fail();
    position++;
    return found;
  };

  const binary = (outerStrength: number): Evaluator => {
    let left = operand();
    for (;;) {
      const sign = tokens[position]?.groups?.sign;
      if (!isOperator(sign) || precedence[sign] <= outerStrength) return left;
      position++;
      left = joined(sign, left, binary(precedence[sign]));
    }
  };

  const whole = binary(0);
  return position === tokens.length ? whole : fail();
}

function tokensOf(text: string): readonly RegExpExecArray[] {
  const tokens: RegExpExecArray[] = [];
  const end = text.trimEnd().length;
  token.lastIndex = 0;
  while (token.lastIndex < end) {
    const at = token.lastIndex;
    const found = token.exec(text);
    if (!found) throw new SyntaxError(`Unexpected ${text.slice(at).trim().charAt(0)} in the expression "${text}"`);
    tokens.push(found);
  }
  return tokens;
}

const negated =
  (inner: Evaluator): Evaluator =>
  (read) =>
    !inner(read);

const minus = (left: Evaluator, right: Evaluator) => joined('-', left, right);

function joined(operator: Operator, left: Evaluator, right: Evaluator): Evaluator {
  if (operator === '&&') return (read) => left(read) && right(read);
  if (operator === '||') return (read) => left(read) || right(read);
  const operation = operations[operator];
  return (read) => operation(left(read), right(read));
}
