/*
 * Connects the hooks for expressions and scripts to the classes that do the work, for the one
 * runtime it is given.
 */
import { evaluateExpression } from '../data/expressions.ts';
import { runScripts } from '../data/scripts.ts';
import { downloadScripts, forgetScripts } from '../definition/hooks.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { ScriptProcessorFactory } from './events/scriptProcessor.ts';
import { Expression } from './expressions/expression.ts';
import { ScriptingMetaDataProvider } from './metadata/scriptingMetaDataProvider.ts';

export function registerScripting(runtime: Runtime): void {
  runtime.provide(evaluateExpression, Expression.evaluate);
  // Looks the provider up at each call rather than here, so registering doesn't create it.
  runtime.provide(downloadScripts, () => ScriptingMetaDataProvider.getInstance().loadScriptData());
  runtime.provide(forgetScripts, () => ScriptingMetaDataProvider.getInstance().forgetScriptData());
  // Turns the named members of the request into positional arguments, so their order must match
  // the parameters of getScriptProcessor. Without a child, its index and name are undefined.
  runtime.provide(runScripts, ({ key, row, event, resource, attribute, child, request }) =>
    ScriptProcessorFactory.getScriptProcessor(
      key,
      row,
      event,
      resource,
      attribute,
      child?.index,
      child?.name,
      request,
    ).process(),
  );
}
