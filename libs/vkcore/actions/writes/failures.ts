import { ConflictError, DeletionConflictError } from '../../data/updaters/conflictError.ts';
import { UnsureWriteError } from '../../data/writes/serverLookup.ts';
import { findServerText } from '../../errors/serverErrorText.ts';
import { toError } from '../../errors/toError.ts';
import { ScriptError, VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { FunctionAction } from '../../state/store.ts';
import { commitError } from './rowActions.ts';

/** Errors whose messages are written for users. */
const errorsForUsers = [ScriptError, ConflictError, DeletionConflictError, UnsureWriteError];

/**
 * Returns the server's or a script's message for the user, and the code by which screens recognize failures that they
 * don't report. The message is empty if there is none: screens then show a better one than "Internal Server Error".
 */
export function describeFailure(error: unknown): readonly [message: string, errorCode?: string] {
  if (!(error instanceof VKCoreError)) return [toError(error).message];
  const isForUser = errorsForUsers.some((type) => error instanceof type);
  return [isForUser ? error.message : findServerText(error), error.errorCode];
}

/** Logs why a write failed, and reports the failure to the screen. */
export const showFailure =
  (key: string, message: string, error: unknown): FunctionAction<void> =>
  (dispatch) => {
    VKCoreLogger.getLogger().error(message, error);
    dispatch(commitError(key, ...describeFailure(error)));
  };

/**
 * For actions whose failure is shown in the state. Most callers ignore the promise, so its rejection must not count as
 * unhandled.
 */
export const withHandledRejection =
  <T>(action: FunctionAction<Promise<T>>): FunctionAction<Promise<T>> =>
  (dispatch, getState) => {
    const answer = action(dispatch, getState);
    answer.catch(() => {});
    return answer;
  };
