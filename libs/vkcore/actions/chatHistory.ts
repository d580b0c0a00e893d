import { toError } from '../errors/toError.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { ActionTypes } from '../state/actionTypes.ts';
import type { FunctionAction } from '../state/store.ts';
import { DocumentStoreRegistry } from '../stores/documentStoreRegistry.ts';

/** Forgets what the user and the assistant said to each other. Never rejects. */
export const deleteBotMessage = (): FunctionAction<Promise<void>> => async (dispatch) => {
  dispatch({ type: ActionTypes.DELETE_BOT_MESSAGES });
  try {
    await (await DocumentStoreRegistry.getBotStore())?.clearAll();
  } catch (error) {
    VKCoreLogger.getLogger().error('The chat with the assistant could not be removed: ', error);
    dispatch({ type: ActionTypes.BOT_MESSAGE_ERROR, error: toError(error).message });
  }
};
