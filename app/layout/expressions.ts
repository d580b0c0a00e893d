import { expression as expressions, log, type model } from 'vkcore';

/**
 * Evaluates an expression of the application definition, such as "@StatusCode == 'OPEN'", for a record or one of its
 * child items. Undefined if the expression is invalid, which counts as false in conditions.
 */
export function evaluateExpression(
  expression: string,
  row: model.Row,
  childValues?: model.Row['currentValues'],
): unknown {
  try {
    return expressions.Expression.evaluate(expression, row, childValues);
  } catch (error) {
    log.VKCoreLogger.getLogger().error(`Invalid expression in the application definition: ${expression}`, error);
    return undefined;
  }
}

/** Whether a tap on a field or card opens nothing. The layout sets this for all records, or with an expression. */
export const isDrilldownDisabled = (
  rule: unknown,
  row: model.Row | undefined,
  childValues?: model.Row['currentValues'],
): boolean =>
  typeof rule === 'string' ? row !== undefined && Boolean(evaluateExpression(rule, row, childValues)) : rule === true;
