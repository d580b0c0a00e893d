import { compile, parseExpression } from '../binding/expression/index.ts';
import { Config } from '../kernel/l10n/config.ts';

export { getExpressionInfo } from '../elements/expressionInfo.ts';

/**
 * Returns a function that evaluates the expression. Names in the expression refer to members of the function's
 * argument.
 */
export function createGenericExpressionEvaluator(expression: string): (context: object) => unknown {
  const configured = Config.getExpressionEvaluator()?.createEvaluator(expression);
  if (configured) return (context) => configured.evaluate([context]);
  const evaluate = compile(parseExpression(expression));
  return (context) => evaluate({ $data: context });
}
