import { ConflictError, DeletionConflictError } from '../../data/updaters/conflictError.ts';
import { UnsureWriteError } from '../../data/writes/sentBefore.ts';
import { findServerText } from '../../errors/serverErrorText.ts';
import { toError } from '../../errors/toError.ts';
import { ScriptError, VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { FunctionAction } from '../../state/store.ts';
import { commitError } from './rowActions.ts';

/** Failures with words of their own for the user. */
const speaking = [ScriptError, ConflictError, DeletionConflictError, UnsureWriteError];

/**
 * What the server or a script says to the user, and the code by which screens know failures of which they tell nothing. The
 * text is empty where neither has said a word: screens then have a better one than "Internal Server Error".
 */
export function describeFailure(error: unknown): readonly [message: string, errorCode?: string] {
  if (!(error instanceof VKCoreError)) return [toError(error).message];
  const isForUser = speaking.some((type) => error instanceof type);
  return [isForUser ? error.message : findServerText(error), error.errorCode];
}

/** Logs why a write failed, and shows it where the screen follows the write. */
export const showFailure =
  (key: string, message: string, error: unknown): FunctionAction<void> =>
  (dispatch) => {
    VKCoreLogger.getLogger().error(message, error);
    dispatch(commitError(key, ...describeFailure(error)));
  };

/** For an action whose failure the state shows: most callers drop the promise, and its failure is then no stray one. */
export const mayBeDropped =
  <T>(action: FunctionAction<Promise<T>>): FunctionAction<Promise<T>> =>
  (dispatch, getState) => {
    const answer = action(dispatch, getState);
    answer.catch(() => {});
    return answer;
  };
