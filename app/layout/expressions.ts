import { expression as expressions, log, type model } from 'vkcore';

/**
 * What an expression of the application definition ("@StatusCode == 'OPEN'") says of a record, or of one of its
 * children. Undefined when the definition has it wrong: no condition holds then.
 */
export function evaluateExpression(
  expression: string,
  row: model.Row,
  childValues?: model.Row['currentValues'],
): unknown {
  try {
    return expressions.Expression.evaluate(expression, row, childValues);
  } catch (error) {
    log.VKCoreLogger.getLogger().error(`The definition has an expression that cannot be read: ${expression}`, error);
    return undefined;
  }
}

/** Whether a field or a card opens nothing. The layout says so for all records, or by an expression. */
export const isDrilldownDisabled = (
  rule: unknown,
  row: model.Row | undefined,
  childValues?: model.Row['currentValues'],
): boolean =>
  typeof rule === 'string' ? row !== undefined && Boolean(evaluateExpression(rule, row, childValues)) : rule === true;
