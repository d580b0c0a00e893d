import { isAction, type Middleware } from 'redux';
import { thunk } from 'redux-thunk';
import { state } from '../constants/state.ts';
import { printer } from '../log/print.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { ActionUsageLogger } from '../usage/actionUsageLogger.ts';

/** Drops actions that arrive after the runtime has ended. */
const untilEnded =
  (ended: AbortSignal): Middleware =>
  () =>
  (next) =>
  (action) =>
    ended.aborted ? undefined : next(action);

/** Prints only the type, because actions contain records and tokens. */
const actionPrinter: Middleware = () => (next) => (action) => {
  if (isAction(action)) printer.log(action.type);
  return next(action);
};

/** A failure to log the usage must not stop the action. */
const usage: Middleware = () => (next) => (action) => {
  try {
    if (isAction(action)) ActionUsageLogger.getInstance().logAction(action);
  } catch (error) {
    VKCoreLogger.getLogger().error('Error while logging the use of an action: ', error);
  }
  next(action);
};

const hasProcessEnvironment = () => {
  const { process } = globalThis as { process?: { env?: unknown } };
  return process?.env !== undefined;
};

/** Middleware that every action passes before it reaches the reducers. */
export function middleware(runtime: Runtime, buildLevel: string = state.BUILD_LEVEL_DEBUG): readonly Middleware[] {
  const isPrinting = hasProcessEnvironment() && buildLevel === 'production';
  return [thunk, untilEnded(runtime.ended), ...(isPrinting ? [actionPrinter] : []), usage];
}
