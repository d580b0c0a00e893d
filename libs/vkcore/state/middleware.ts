import { isAction, type Middleware } from 'redux';
import { thunk } from 'redux-thunk';
import { state } from '../constants/state.ts';
import { printer } from '../log/print.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { ActionUsageLogger } from '../usage/actionUsageLogger.ts';

/** An answer that comes after its run of the app ended changes nothing, and nobody hears of it. */
const untilEnded =
  (ended: AbortSignal): Middleware =>
  () =>
  (next) =>
  (action) =>
    ended.aborted ? undefined : next(action);

/** Tells the type alone: actions carry records and tokens. */
const actionPrinter: Middleware = () => (next) => (action) => {
  if (isAction(action)) printer.log(action.type);
  return next(action);
};

/** What logs the use of the app must not keep an action from its effect. */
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

/** What every action passes through on its way to the reducers. */
export function middleware(runtime: Runtime, buildLevel: string = state.BUILD_LEVEL_DEBUG): readonly Middleware[] {
  const isPrinting = hasProcessEnvironment() && buildLevel === 'production';
  return [thunk, untilEnded(runtime.ended), ...(isPrinting ? [actionPrinter] : []), usage];
}
