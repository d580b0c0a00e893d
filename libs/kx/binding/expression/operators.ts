/*
 * Provides the functions behind the operators, which the evaluator picks by operator when it
 * compiles an expression. They receive values that are already evaluated and of unknown type, so
 * arithmetic converts them with `Number`: null counts as 0, and undefined gives NaN.
 */
import type { BinaryOperator, UnaryOperator } from './syntax.ts';

type Operation = (left: unknown, right: unknown) => unknown;

/**
 * Decides whether `+` joins or adds. `1 + "1"` gives "11", while `1 + null` gives 1, because null
 * is excluded here. Arrays and other objects are joined as text.
 */
const isTextual = (value: unknown) => typeof value === 'string' || (typeof value === 'object' && value !== null);

/** Compares two strings as text, and other values as numbers. */
const comparison =
  (compare: (left: string | number, right: string | number) => boolean): Operation =>
  (left, right) =>
    typeof left === 'string' && typeof right === 'string' ? compare(left, right) : compare(Number(left), Number(right));

/** All binary operators except `&&`, `||` and `??`, which don't always evaluate their right side. */
export const binary: Readonly<Record<Exclude<BinaryOperator, '&&' | '||' | '??'>, Operation>> = {
  // biome-ignore lint/suspicious/noDoubleEquals: this implements the operator
  '==': (left, right) => left == right,
  // biome-ignore lint/suspicious/noDoubleEquals: this implements the operator
  '!=': (left, right) => left != right,
  '===': (left, right) => left === right,
  '!==': (left, right) => left !== right,
  '<': comparison((left, right) => left < right),
  '>': comparison((left, right) => left > right),
  '<=': comparison((left, right) => left <= right),
  '>=': comparison((left, right) => left >= right),
  // `in` throws on a primitive right side, so `Object` wraps it first. Null and undefined become
  // an empty object.
  in: (left, right) => String(left) in Object(right),
  '+': (left, right) => (isTextual(left) || isTextual(right) ? `${left}${right}` : Number(left) + Number(right)),
  '-': (left, right) => Number(left) - Number(right),
  '*': (left, right) => Number(left) * Number(right),
  '/': (left, right) => Number(left) / Number(right),
  '%': (left, right) => Number(left) % Number(right),
};

export const unary: Readonly<Record<UnaryOperator, (operand: unknown) => unknown>> = {
  '!': (operand) => !operand,
  '-': (operand) => -Number(operand),
  '+': (operand) => Number(operand),
  // The operand is evaluated before this runs, so an undefined name throws instead of giving
  // "undefined".
  typeof: (operand) => typeof operand,
};
