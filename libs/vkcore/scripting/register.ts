import { evaluateExpression } from '../data/expressions.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { Expression } from './expressions/expression.ts';

export function registerScripting(runtime: Runtime): void {
  runtime.fill(evaluateExpression, Expression.evaluate);
}
