import type { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { RecordValues } from '../../util/values.ts';
import { compileExpression, type Evaluator } from './compileExpression.ts';

/** Lists evaluate the same few expressions for each of their records. */
class Evaluators {
  readonly #known = new Map<string, Evaluator>();

  get(text: string): Evaluator {
    const evaluator = this.#known.get(text) ?? compileExpression(text);
    this.#known.set(text, evaluator);
    return evaluator;
  }
}

/**
 * The conditions and time spans of application definitions: "@StatusCode == 'OPEN' && @DueDate < [$sysdate]". They know
 * attributes by "@", "[$sysdate]" and "[$sysdatetime]" with their offsets, texts and numbers.
 */
export const Expression = {
  /**
   * What the expression says of a record. With the values of a child item, its attributes come before the record's.
   * Throws when the text is no expression.
   */
  evaluate(text: string, row: Row, childValues?: RecordValues): unknown {
    const read = (attribute: string) =>
      childValues && Object.hasOwn(childValues, attribute) ? childValues[attribute] : row.get(attribute);
    return Runtime.current.get(Evaluators).get(text)(read);
  },
} as const;
