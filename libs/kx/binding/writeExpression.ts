import { isObservable, isWritable } from '../observable/index.ts';
import type { BindingContext, Evaluator, Writer } from './expression/index.ts';

interface WritableExpression {
  readonly evaluate: Evaluator;
  readonly write: Writer | undefined;
}

/** Assigns a value to the property that an expression refers to. Returns the reason if that isn't possible. */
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
