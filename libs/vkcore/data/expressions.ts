import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { Row } from '../model/row.ts';
import { Hook } from '../runtime/hook.ts';
import type { RecordValues } from '../util/values.ts';

/**
 * Evaluates an expression of the application definition for a record, or for an item in one of its child collections.
 */
export const evaluateExpression = new Hook<(expression: string, row: Row, item?: RecordValues) => unknown>(() => true);

/**
 * Whether an attribute's `updatableExpression` lets users edit it. The given values take precedence over the record's.
 * True if the expression is invalid.
 */
export function allowsEditing(expression: string, row: Row, values?: RecordValues): boolean {
  try {
    return Boolean(evaluateExpression.current(expression, row, values));
  } catch (error) {
    VKCoreLogger.getLogger().error('RDP _evaluateAttributeExpression Exception ', error);
    return true;
  }
}
