/*
 * Clears the assistant's chat in two steps, first in the state and then in its document store, and
 * reports a failure of the second step to the state.
 */
import { toError } from '../errors/toError.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { ActionTypes } from '../state/actionTypes.ts';
import type { FunctionAction } from '../state/store.ts';
import { DocumentStoreRegistry } from '../stores/documentStoreRegistry.ts';

/** Deletes the chat with the assistant. Never rejects. */
export const deleteBotMessage = (): FunctionAction<Promise<void>> => async (dispatch) => {
  dispatch({ type: ActionTypes.DELETE_BOT_MESSAGES });
  try {
    // If there is no store, nothing is cleared and no error is reported.
    await (await DocumentStoreRegistry.getBotStore())?.clearAll();
  } catch (error) {
    VKCoreLogger.getLogger().error('Failed to delete the chat with the assistant: ', error);
    dispatch({ type: ActionTypes.BOT_MESSAGE_ERROR, error: toError(error).message });
  }
};
