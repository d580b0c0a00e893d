import { Hook, type model } from 'vkcore';

type Values = model.Row['currentValues'];

/**
 * What an expression of the application definition ("@StatusCode == 'OPEN'") says of a record, or of one of its
 * children. Until the core's evaluator is put in here, nothing is known,
 * so no condition holds.
 */
export const evaluateExpression = new Hook<(expression: string, row: model.Row, childValues?: Values) => unknown>(
  () => undefined,
);
