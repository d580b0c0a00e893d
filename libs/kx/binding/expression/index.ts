import { Config } from '../../kernel/l10n/config.ts';
import { type BindingContext, compile, compileWriter, type Evaluator, type Writer } from './evaluator.ts';
import { parseExpression } from './parser.ts';

export { type BindingContext, compile, compileWriter, type Evaluator, type Writer } from './evaluator.ts';
export { parseExpression } from './parser.ts';
export type { Expression } from './syntax.ts';

/** Views repeat the same few expressions, so each text is compiled only once. */
const evaluators = new Map<string, Evaluator>();
const writers = new Map<string, Writer | undefined>();

/**
 * Returns a function that evaluates an expression. Throws syntax errors immediately, and other errors on evaluation.
 */
export function evaluatorOf(text: string): Evaluator {
  let evaluator = evaluators.get(text);
  if (!evaluator) {
    evaluator = configuredEvaluator(text) ?? withTextInErrors(text, compile(parseExpression(text)));
    evaluators.set(text, evaluator);
  }
  return evaluator;
}

/**
 * Returns a function that assigns a value to the expression. Undefined for expressions that can't be assigned to, such
 * as a call.
 */
export function writerOf(text: string): Writer | undefined {
  if (!writers.has(text)) writers.set(text, compileWriter(parseExpression(text)));
  return writers.get(text);
}

/** Returns an evaluator that the application has configured, if any. */
function configuredEvaluator(text: string): Evaluator | undefined {
  const configured = Config.getExpressionEvaluator()?.createEvaluator(text);
  return (
    configured && ((context, element) => configured.evaluate([context.$data ?? {}, context, { $element: element }]))
  );
}

function withTextInErrors(text: string, evaluate: Evaluator): Evaluator {
  return (context: BindingContext, element?: Node) => {
    try {
      return evaluate(context, element);
    } catch (error) {
      const reason = error instanceof Error ? error.message : String(error);
      throw new Error(`${reason} in expression "${text}"`, { cause: error });
    }
  };
}
