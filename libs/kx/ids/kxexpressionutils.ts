import { compile, parseExpression } from '../binding/expression/index.ts';
import { Config } from '../kernel/l10n/config.ts';

export { getExpressionInfo } from '../elements/expressionInfo.ts';

/** The function that evaluates an expression whose names are members of the record that it gets. */
export function createGenericExpressionEvaluator(expression: string): (context: object) => unknown {
  const configured = Config.getExpressionEvaluator()?.createEvaluator(expression);
  if (configured) return (context) => configured.evaluate([context]);
  const evaluate = compile(parseExpression(expression));
  return (context) => evaluate({ $data: context });
}
