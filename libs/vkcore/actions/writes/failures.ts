import { extractServerErrorTextFromError } from '../../errors/serverErrorText.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { FunctionAction } from '../../state/store.ts';
import { commitError } from './rowActions.ts';

/** What to tell the user, and the code by which screens know failures of which they tell nothing. */
export const describeFailure = (error: unknown): readonly [message: string, errorCode?: string] =>
  error instanceof VKCoreError ? [extractServerErrorTextFromError(error), error.errorCode] : [toError(error).message];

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
