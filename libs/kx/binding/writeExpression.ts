import { isObservable, isWritable } from '../observable/index.ts';
import type { BindingContext, Evaluator, Writer } from './expression/index.ts';

interface WritableExpression {
  readonly evaluate: Evaluator;
  readonly write: Writer | undefined;
}

/** Puts a value where an expression points to. Says why not, if it can't be written. */
export function writeExpression(
  { evaluate, write }: WritableExpression,
  context: BindingContext,
  element: Node,
  value: unknown,
): string | undefined {
  const current = evaluate(context, element);
  if (isWritable(current)) {
    current.value = value;
    return undefined;
  }
  if (isObservable(current)) return 'the observable is not writeable';
  if (!write) return 'the expression is not a valid update target';
  write(context, value, element);
  return undefined;
}
