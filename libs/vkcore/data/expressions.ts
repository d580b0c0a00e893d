import type { Row } from '../model/row.ts';
import { Hook } from '../runtime/hook.ts';
import type { RecordValues } from '../util/values.ts';

/**
 * Evaluates an expression of the application definition for a record, or for an item in one of its child collections.
 */
export const evaluateExpression = new Hook<(expression: string, row: Row, item?: RecordValues) => unknown>(() => true);
