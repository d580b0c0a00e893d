import type { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { RecordValues } from '../../util/values.ts';
import { compileExpression, type Evaluator } from './compileExpression.ts';

/** Caches the compiled expressions, because lists evaluate the same few for each of their records. */
class Evaluators {
  readonly #compiled = new Map<string, Evaluator>();

  get(text: string): Evaluator {
    const evaluator = this.#compiled.get(text) ?? compileExpression(text);
    this.#compiled.set(text, evaluator);
    return evaluator;
  }
}

/**
 * Conditions and time spans of application definitions: "@StatusCode == 'OPEN' && @DueDate < [$sysdate]". They can
 * contain attributes with "@", "[$sysdate]" and "[$sysdatetime]" with offsets, text and numbers.
 */
export const Expression = {
  /**
   * Evaluates an expression for a record. The attributes in `childValues` take precedence over the record's. Throws if
   * the text isn't an expression.
   */
  evaluate(text: string, row: Row, childValues?: RecordValues): unknown {
    const read = (attribute: string) =>
      childValues && Object.hasOwn(childValues, attribute) ? childValues[attribute] : row.get(attribute);
    return Runtime.current.get(Evaluators).get(text)(read);
  },
} as const;
