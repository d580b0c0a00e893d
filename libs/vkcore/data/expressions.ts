import type { Row } from '../model/row.ts';
import { Hook } from '../runtime/hook.ts';
import type { RecordValues } from '../util/values.ts';

/** What an expression of the definition says of a record, or of an item in one of its child collections. */
export const evaluateExpression = new Hook<(expression: string, row: Row, item?: RecordValues) => unknown>(() => true);
