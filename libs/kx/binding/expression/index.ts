import { Config } from '../../kernel/l10n/config.ts';
import { type BindingContext, compile, compileWriter, type Evaluator, type Writer } from './evaluator.ts';
import { parseExpression } from './parser.ts';

export { type BindingContext, compile, compileWriter, type Evaluator, type Writer } from './evaluator.ts';
export { parseExpression } from './parser.ts';
export type { Expression } from './syntax.ts';

/** Views name the same few things again and again, so each text is compiled once. */
const evaluators = new Map<string, Evaluator>();
const writers = new Map<string, Writer | undefined>();

/** The function that evaluates an expression's text. A fault in the text is thrown now, one in the values later. */
export function evaluatorOf(text: string): Evaluator {
  let evaluator = evaluators.get(text);
  if (!evaluator) {
    evaluator = configuredEvaluator(text) ?? namingText(text, compile(parseExpression(text)));
    evaluators.set(text, evaluator);
  }
  return evaluator;
}

/** Writes a value where the expression points to. Undefined for one that is only a result, such as a call. */
export function writerOf(text: string): Writer | undefined {
  if (!writers.has(text)) writers.set(text, compileWriter(parseExpression(text)));
  return writers.get(text);
}

/** An app may bring an evaluator of its own. */
function configuredEvaluator(text: string): Evaluator | undefined {
  const configured = Config.getExpressionEvaluator()?.createEvaluator(text);
  return (
    configured && ((context, element) => configured.evaluate([context.$data ?? {}, context, { $element: element }]))
  );
}

function namingText(text: string, evaluate: Evaluator): Evaluator {
  return (context: BindingContext, element?: Node) => {
    try {
      return evaluate(context, element);
    } catch (error) {
      const reason = error instanceof Error ? error.message : String(error);
      throw new Error(`${reason} in expression "${text}"`, { cause: error });
    }
  };
}
